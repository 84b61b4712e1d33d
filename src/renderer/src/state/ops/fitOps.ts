/*
 * Shortens a timeline that runs past a target length by one pace change over its whole span. The
 * length is the latest clip end, measured before the change and again after it, so the result
 * reports what the clips really came to. An empty timeline, a target of zero or less, or one that
 * already fits returns an empty time change.
 */
import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';
import { changeTime } from './time/changeTime';
import { type Retimed, TimeChange } from './time/timeChange';

export type FitResult =
  | { status: 'empty' }
  | { status: 'alreadyFits'; lengthSec: number }
  | { status: 'fitted'; factor: number; oldLengthSec: number; newLengthSec: number };

function timelineLengthSec(project: Project): number {
  return project.clips.reduce((latest, clip) => Math.max(latest, clipEndSec(clip)), 0);
}

/** Speeds every clip up, on locked tracks too, until the timeline ends at the target, however fast that makes them. */
export function fitTimelineTo(project: Project, targetSec: number): Retimed<FitResult> {
  const lengthSec = timelineLengthSec(project);
  const unchanged = (result: FitResult) => ({ result, time: new TimeChange([]) });
  if (lengthSec <= 0 || targetSec <= 0) return unchanged({ status: 'empty' });
  if (lengthSec <= targetSec + 1e-6) return unchanged({ status: 'alreadyFits', lengthSec });
  // A 90 s timeline with a 60 s target gives 1.5, handed on as a pace of 1 / 1.5.
  const factor = lengthSec / targetSec;
  const trackIds = new Set(project.tracks.map(({ id }) => id));
  const { time } = changeTime(project, [{ startSec: 0, endSec: lengthSec }], 1 / factor, trackIds);
  const newLengthSec = timelineLengthSec(project);
  return { result: { status: 'fitted', factor, oldLengthSec: lengthSec, newLengthSec }, time };
}
