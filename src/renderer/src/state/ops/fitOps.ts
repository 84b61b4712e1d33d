import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';
import { squeezeClip } from './squeeze';

export type FitResult =
  | { status: 'empty' }
  | { status: 'alreadyFits'; lengthSec: number }
  | { status: 'fitted'; factor: number; oldLengthSec: number; newLengthSec: number };

export function timelineLengthSec(project: Project): number {
  return project.clips.reduce((latest, clip) => Math.max(latest, clipEndSec(clip)), 0);
}

/** Speeds every clip up until the timeline ends at the target, however fast that makes them. */
export function fitTimelineTo(project: Project, targetSec: number): FitResult {
  const lengthSec = timelineLengthSec(project);
  if (lengthSec <= 0 || targetSec <= 0) return { status: 'empty' };
  if (lengthSec <= targetSec + 1e-6) return { status: 'alreadyFits', lengthSec };
  const factor = lengthSec / targetSec;
  for (const clip of project.clips) squeezeClip(clip, 0, factor);
  return { status: 'fitted', factor, oldLengthSec: lengthSec, newLengthSec: timelineLengthSec(project) };
}
