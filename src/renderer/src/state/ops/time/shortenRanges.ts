// Taking stretches out of the edit, or playing them faster, on many tracks at once.

import { frameSec, type TimeRange } from '#shared/project/time';
import { countBelow } from '#shared/sorted';
import { clipDurationSec, clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { middleOf, partLinksAt } from '../clips/links';
import { removeClips } from '../clips/remove';
import { cutClips } from '../clips/split';
import { moveClipEnd, moveClipStart } from './clipEdges';
import { isSliver, keepFrames, playFaster } from './slivers';
import { keepingStillRuns } from './stillPieces';
import { type Retimed, TimeChange } from './timeChange';
import { moveTimedThings } from './timedThings';

/**
 * Lets each range of the edit last this many times as long, 0 for not at all, and moves all that comes after it. The
 * ranges are in order and apart. Answers the clips that they held.
 */
export function shortenRanges(
  project: Project,
  ranges: readonly TimeRange[],
  factor: number,
  trackIds: ReadonlySet<string>,
): Retimed<ReadonlySet<Clip>> {
  const { held, time } = keepingStillRuns(project, () => {
    const changed = shortenInside(project, ranges, factor, trackIds);
    for (const clip of project.clips) {
      if (!trackIds.has(clip.trackId) || changed.moved.has(clip)) continue;
      clip.timelineStartSec = changed.time.timeAfter(clip.timelineStartSec);
    }
    for (const trackId of trackIds) keepFrames(project, trackId);
    return changed;
  });
  moveTimedThings(project, (sec) => time.timeAfter(sec));
  return { result: held, time };
}

interface ShortenedRanges {
  /** All that was in the ranges, also what has gone with them. */
  readonly held: ReadonlySet<Clip>;
  /** Clips that lie already where the change puts them; all others have yet to move. */
  readonly moved: ReadonlySet<Clip>;
  readonly time: TimeChange;
}

/**
 * Changes only what is in the ranges. Stills have no moments to lose: they last shorter, and only those that begin
 * in what goes are cut.
 */
export function shortenInside(
  project: Project,
  ranges: readonly TimeRange[],
  factor: number,
  trackIds: ReadonlySet<string>,
): ShortenedRanges {
  const time = new TimeChange(
    ranges.map((range) => ({ ...range, bySec: (factor - 1) * (range.endSec - range.startSec) })),
  );
  const images = new Set(project.assets.filter(({ kind }) => kind === 'image').map(({ id }) => id));
  const beginsInGap = ({ timelineStartSec: sec }: Clip) =>
    factor === 0 &&
    ranges.some(({ startSec, endSec }) => sec > startSec - TIME_EPS && sec < endSec - TIME_EPS);
  const isKeptWhole = (clip: Clip) => images.has(clip.assetId) && !beginsInGap(clip);
  const onTracks = () => project.clips.filter(({ trackId }) => trackIds.has(trackId));
  const stills = onTracks().filter((clip) => isKeptWhole(clip) && lengthLost(clip, time) > TIME_EPS);
  const inside = cutOutRanges(project, ranges, () => onTracks().filter((clip) => !isKeptWhole(clip)));
  if (factor === 0) {
    const shortestSec = frameSec(project.canvas.fps) - TIME_EPS;
    const isGone = (still: Clip) => clipDurationSec(still) - lengthLost(still, time) < shortestSec;
    removeClips(project, new Set([...inside, ...stills.filter(isGone)]));
  }
  for (const clip of inside) if (factor > 0) playFaster(clip, 1 / factor);
  for (const still of stills) shortenStill(still, time);
  return { held: new Set([...inside, ...stills]), moved: new Set(stills), time };
}

/** Cuts clips at the ends of the ranges and answers those inside. */
function cutOutRanges(
  project: Project,
  ranges: readonly TimeRange[],
  clipsToCut: () => Clip[],
): ReadonlySet<Clip> {
  const cutsSec = ranges.flatMap(({ startSec, endSec }) => [startSec, endSec]);
  cutClips(project, clipsToCut(), cutsSec);
  const trimmed = clipsToCut().filter((clip) => trimToCuts(clip, cutsSec));
  removeClips(project, new Set(trimmed.filter((clip) => isSliver(clip, project))));
  const clips = clipsToCut();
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

/** How much shorter the change makes a clip that it doesn't cut. */
function lengthLost(clip: Clip, time: TimeChange): number {
  const [startSec, endSec] = [clip.timelineStartSec, clipEndSec(clip)];
  return endSec - startSec - (time.timeAfter(endSec) - time.timeAfter(startSec));
}

/** Puts the ends of a still and its events where the change puts the moments that they lay on. */
function shortenStill(clip: Clip, time: TimeChange): void {
  const startSec = time.timeAfter(clip.timelineStartSec);
  const endSec = time.timeAfter(clipEndSec(clip));
  for (const event of clip.events) {
    const eventSec = clip.timelineStartSec + event.atSec;
    const eventEndSec = time.timeAfter(eventSec + event.durSec);
    event.atSec = time.timeAfter(eventSec) - startSec;
    event.durSec = eventEndSec - startSec - event.atSec;
  }
  clip.timelineStartSec = startSec;
  moveClipEnd(clip, endSec);
}
