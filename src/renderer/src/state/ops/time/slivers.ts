// Pieces shorter than a frame show as a flash or not at all. No edit leaves any.

import { clipsOnTrack, isStill } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { countBelow } from '#shared/sorted';
import { clipDurationSec, clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { removeClips } from '../clips/remove';
import type { TrackRange } from '../clips/tracks';
import { fileReach, moveClipEnd, moveClipStart } from './clipEdges';

/** What is left of a covered clip has to last longer. */
export function leftoverSec({ canvas }: Project): number {
  return 1.5 * frameSec(canvas.fps);
}

export function isSliver(clip: Clip, { canvas }: Project): boolean {
  return clipDurationSec(clip) < frameSec(canvas.fps) - TIME_EPS;
}

/** Plays all of the clip this many times faster. */
export function playFaster(clip: Clip, factor: number): void {
  clip.speed *= factor;
  for (const event of clip.events) {
    event.atSec /= factor;
    event.durSec /= factor;
    if (event.speed !== undefined) event.speed *= factor;
  }
}

/** Shows more of its file, or plays it slower when there is no more. */
export function lastOneFrame(clip: Clip, project: Project): void {
  const shortestSec = frameSec(project.canvas.fps);
  const lackingSec = shortestSec - clipDurationSec(clip);
  if (fileReach(project, clip, 'after') >= lackingSec) moveClipEnd(clip, clip.timelineStartSec + shortestSec);
  else playFaster(clip, clipDurationSec(clip) / shortestSec);
}

/** After the clips of a track got shorter: slivers last one frame, and what that leaves no room for goes. */
export function keepFrames(project: Project, trackId: string): void {
  const row = clipsOnTrack(project, trackId);
  if (!row.some((clip) => isSliver(clip, project))) return;
  const shortestSec = frameSec(project.canvas.fps) - TIME_EPS;
  const hidden = new Set<Clip>();
  let freeFromSec = 0;
  for (const clip of row) {
    const isCovered = clip.timelineStartSec < freeFromSec - TIME_EPS;
    if (isCovered && clipEndSec(clip) - freeFromSec < shortestSec) {
      hidden.add(clip);
      continue;
    }
    if (isCovered) moveClipStart(clip, freeFromSec);
    else if (isSliver(clip, project)) lastOneFrame(clip, project);
    freeFromSec = clipEndSec(clip);
  }
  removeClips(project, hidden);
}

/** The clip before a gap plays on over it or, where its file has no more, the one after it begins earlier. */
export function fillGaps(project: Project, gaps: readonly TrackRange[]): void {
  const rows = new Map<string, readonly Clip[]>();
  for (const { trackId, startSec, endSec } of gaps) {
    const row = rows.get(trackId) ?? clipsOnTrack(project, trackId);
    rows.set(trackId, row);
    const startsSec = row.map(({ timelineStartSec }) => timelineStartSec);
    const at = countBelow(startsSec, (startSec + endSec) / 2);
    const [before, after] = [row[at - 1], row[at]];
    const beforeSec = before ? clipEndSec(before) : 0;
    const reaches = (clip: Clip, side: 'before' | 'after') =>
      fileReach(project, clip, side) >= endSec - startSec;
    if (beforeSec > startSec + TIME_EPS) continue;
    if (before && beforeSec >= startSec - TIME_EPS && reaches(before, 'after')) {
      moveClipEnd(before, endSec);
    } else if (after && after.timelineStartSec <= endSec + TIME_EPS && reaches(after, 'before')) {
      moveClipStart(after, startSec, isStill(project, after));
    }
  }
}
