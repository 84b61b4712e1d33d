// Taking stretches out of the edit, or playing them faster, on many tracks at once.

import type { TimeRange } from '#shared/project/time';
import { countBelow } from '#shared/sorted';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { moveClipEnd, moveClipStart } from '../clipStart';
import { removeClips } from '../removeClips';
import { isSliver, keepFrames, playFaster } from '../slivers';
import { cutClips, middleOf, partLinksAt } from '../splitOps';
import { type Retimed, TimeChange } from './timeChange';
import { moveTimedThings } from './timedThings';

/**
 * Lets each range of the edit last this many times as long, 0 for not at all, and moves all that comes after it. The
 * ranges are in order and apart. Answers the clips that they held.
 */
export function changeTime(
  project: Project,
  ranges: readonly TimeRange[],
  factor: number,
  trackIds: ReadonlySet<string>,
): Retimed<ReadonlySet<Clip>> {
  const inside = cutOutRanges(project, ranges, trackIds);
  const time = new TimeChange(
    ranges.map((range) => ({ ...range, bySec: (factor - 1) * (range.endSec - range.startSec) })),
  );
  if (factor === 0) removeClips(project, inside);
  for (const clip of project.clips) {
    if (!trackIds.has(clip.trackId)) continue;
    clip.timelineStartSec = time.timeAfter(clip.timelineStartSec);
    if (inside.has(clip)) playFaster(clip, 1 / factor);
  }
  for (const trackId of trackIds) keepFrames(project, trackId);
  moveTimedThings(project, (sec) => time.timeAfter(sec));
  return { result: inside, time };
}

/** Cuts the clips of these tracks at the ends of the ranges and answers those inside. */
export function cutOutRanges(
  project: Project,
  ranges: readonly TimeRange[],
  trackIds: ReadonlySet<string>,
): ReadonlySet<Clip> {
  const cutsSec = ranges.flatMap(({ startSec, endSec }) => [startSec, endSec]);
  const onTracks = () => project.clips.filter(({ trackId }) => trackIds.has(trackId));
  cutClips(project, onTracks(), cutsSec);
  const trimmed = onTracks().filter((clip) => trimToCuts(clip, cutsSec));
  removeClips(project, new Set(trimmed.filter((clip) => isSliver(clip, project))));
  const clips = onTracks();
  partLinksAt(clips, cutsSec);
  return new Set(clips.filter((clip) => countBelow(cutsSec, middleOf(clip)) % 2 === 1));
}

/** What still crosses a cut is too short to be cut there. Answers whether it had to be trimmed. */
function trimToCuts(clip: Clip, cutsSec: readonly number[]): boolean {
  let isTrimmed = false;
  for (const sec of cutsSec.slice(countBelow(cutsSec, clip.timelineStartSec + TIME_EPS))) {
    if (sec >= clipEndSec(clip) - TIME_EPS) break;
    if (sec < middleOf(clip)) moveClipStart(clip, sec);
    else moveClipEnd(clip, sec);
    isTrimmed = true;
  }
  return isTrimmed;
}
