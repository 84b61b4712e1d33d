// The starts and ends of clips, as places to jump to.

import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';

function clipEdges(project: Project): number[] {
  return project.clips.flatMap((clip) => [clip.timelineStartSec, clipEndSec(clip)]);
}

/** Every clip edge in order; those within the tolerance of the one before count as one. */
export function cutPoints(project: Project, eps: number): number[] {
  const points: number[] = [];
  for (const sec of clipEdges(project).sort((a, b) => a - b)) {
    const last = points.at(-1);
    if (last === undefined || sec > last + eps) points.push(sec);
  }
  return points;
}

export function nextCutAfter(project: Project, sec: number, eps: number): number | null {
  return cutPoints(project, eps).find((point) => point > sec + eps) ?? null;
}

export function prevCutBefore(project: Project, sec: number, eps: number): number | null {
  return cutPoints(project, eps).findLast((point) => point < sec - eps) ?? null;
}
