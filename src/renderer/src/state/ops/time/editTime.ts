// The way of every edit that opens or closes time. It answers a `TimeChange`, which comes from one of these three:
// `shortenRanges` for stretches of the whole edit, `changePace` for the speeds and events of clips, and `Followers` for
// what else makes single tracks longer or shorter.

import type { ClipIndex } from '#shared/project/clipIndex';
import { clipContains } from '#shared/project/clips';
import { frameSec, snapToFrame } from '#shared/project/time';
import { type Project, TIME_EPS } from '#shared/types/project';
import type { DocumentStore } from '../../documentStore';
import type { View } from '../../view';
import { frameOfCut } from '../clips/cutPoints';
import type { HeldTime } from './stepMarks';
import type { Retimed, TimeChange } from './timeChange';

/**
 * Runs an edit that may open or close time as one undo step. `finish` answers whether it changed anything; by then
 * the playhead, the flags and the ghost are where their pictures went.
 */
export function editTime<Result>(
  store: DocumentStore,
  change: () => Retimed<Result>,
  finish: (result: Result) => boolean,
  doomedIds: readonly string[] = [],
): Result {
  let result!: Result;
  store.edit(() => {
    const follow = holdPlayheadAndMarks(store, doomedIds);
    const done = change();
    result = done.result;
    follow(done.time);
    return finish(result);
  });
  return result;
}

/**
 * Called before an edit. Answers what puts the playhead, the flags and the ghost back on their pictures after it;
 * those on clips that are about to go stay where they are.
 */
export function holdPlayheadAndMarks(
  store: DocumentStore,
  doomedIds: readonly string[] = [],
): (time: TimeChange) => void {
  const { view } = store;
  const hold = holder(store, new Set(doomedIds));
  const playhead = hold(store.playheadSec);
  const marks = markTimes(view).map(hold);
  return (time) => {
    const isSame = time.stretches.length === 0;
    const after = ({ sec, trackId }: HeldTime) =>
      isSame || trackId === null ? sec : sameClipFrame(store.project, time.timeAfter(sec, trackId), trackId);
    // While the edit plays, the playhead goes on during a drag.
    if (store.playheadSec === playhead.sec) {
      store.playheadSec = after(playhead);
      store.playheadTakenToSec = store.playheadSec;
    }
    const fromSec = marks.map(({ sec }) => sec);
    const toSec = marks.map(after);
    store.changeView(withMarkTimes(view, toSec));
    store.history.stepMarks?.note(hold, { time, fromSec, toSec });
  };
}

/**
 * Called before an undo or redo. Answers what moves the flags and the ghost along, which their pictures would leave
 * behind otherwise.
 */
export function holdMarks(store: DocumentStore): (moved: (times: readonly HeldTime[]) => HeldTime[]) => void {
  const { view } = store;
  const marks = markTimes(view).map(holder(store));
  return (moved) => {
    const toSec = moved(marks).map(({ sec, trackId }, at) =>
      sec === marks[at]?.sec ? sec : sameClipFrame(store.project, sec, trackId ?? undefined),
    );
    store.changeView(withMarkTimes(view, toSec));
  };
}

/** The flags and then the ghost. */
function markTimes({ flags, ghost }: View): number[] {
  return ghost ? [...flags, ghost.atSec] : [...flags];
}

function withMarkTimes({ flags, ghost }: View, times: readonly number[]): Pick<View, 'flags' | 'ghost'> {
  const atSec = times[flags.length];
  const isMoved = ghost && atSec !== undefined && atSec !== ghost.atSec;
  return { flags: times.slice(0, flags.length), ghost: isMoved ? { ...ghost, atSec } : ghost };
}

function holder(store: DocumentStore, doomed: ReadonlySet<string> = new Set()): (sec: number) => HeldTime {
  return (sec) => ({ sec, trackId: trackAt(store.index(), sec, doomed) });
}

/** The track of the top clip there or, where there is none, of the next one to start. */
function trackAt(index: ClipIndex, sec: number, doomed: ReadonlySet<string>): HeldTime['trackId'] {
  const { tracks } = index.project;
  const there = tracks
    .flatMap(({ id }) => index.clipsBetween(id, sec - TIME_EPS, sec + TIME_EPS))
    .filter(({ clip }) => clipContains(clip, sec));
  if (there.length > 0) return there.find(({ clip }) => !doomed.has(clip.id))?.clip.trackId ?? null;
  const next = tracks.flatMap(({ id }) => {
    const later = index.clipsOnTrack(id).find((clip) => clip.timelineStartSec > sec && !doomed.has(clip.id));
    return later ?? [];
  });
  return next.sort((a, b) => a.timelineStartSec - b.timelineStartSec)[0]?.trackId;
}

/** The nearest frame that shows the same clip. */
function sameClipFrame(project: Project, sec: number, trackId: string | undefined): number {
  const { fps } = project.canvas;
  const clip = project.clips.find((one) => one.trackId === trackId && clipContains(one, sec));
  const nearestSec = snapToFrame(sec, fps);
  if (!clip || clipContains(clip, nearestSec)) return nearestSec;
  return nearestSec < sec ? frameOfCut(clip.timelineStartSec, fps) : nearestSec - frameSec(fps);
}
