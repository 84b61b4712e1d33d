import type { ClipIndex } from '#shared/project/clipIndex';
import { clipContains } from '#shared/project/clips';
import { frameSec, snapToFrame } from '#shared/project/time';
import { type Project, TIME_EPS } from '#shared/types/project';
import type { DocumentStore } from '../../documentStore';
import { currentFlags, setFlags } from '../../flags';
import { currentGhostSec, moveGhost } from '../../ghost';
import { frameOfCut } from '../cutPoints';
import type { TimeChange } from './timeChange';

/** A time of the window's own. */
interface HeldTime {
  readonly sec: number;
  /** The track with the picture that it stands on; undefined after the last one, null where that picture goes. */
  readonly trackId: string | undefined | null;
}

/**
 * Called before an edit. Answers what puts the playhead, the flags and the ghost back on their pictures after it;
 * those on clips that are about to go stay where they are.
 */
export function holdTimes(
  store: DocumentStore,
  doomedIds: readonly string[] = [],
): (time: TimeChange) => void {
  const doomed = new Set(doomedIds);
  const index = store.index();
  const hold = (sec: number): HeldTime => ({ sec, trackId: trackAt(index, sec, doomed) });
  const playhead = hold(store.playheadSec);
  const flags = currentFlags().map(hold);
  const ghostSec = currentGhostSec();
  const ghost = ghostSec === null ? null : hold(ghostSec);
  return (time) => {
    const isSame = time.stretches.length === 0;
    const after = ({ sec, trackId }: HeldTime) =>
      isSame || trackId === null ? sec : sameClipFrame(store.project, time.timeAfter(sec, trackId), trackId);
    store.playheadSec = after(playhead);
    setFlags(flags.map(after));
    if (ghost) moveGhost(after(ghost));
  };
}

/** That of the top clip there or, where there is none, of the next one to start. */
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
