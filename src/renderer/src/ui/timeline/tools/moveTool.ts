import { isTrackLocked } from '#shared/project/tracks';
import { TIME_EPS } from '#shared/types/project';
import { sentences } from '#shared/words';
import { status } from '../../../faywick/fw';
import {
  beginMove,
  type ClipMove,
  canShift,
  clipsToMove,
  coveredByDrop,
  dropClips,
  moveClips,
  pullToAnchors,
  shiftToFrame,
} from '../../../state/ops/drag/move';
import { slidText } from '../../../state/ops/drag/soundAlone';
import { coveredText, noteClips } from '../../../state/ops/lay/covered';
import { ANCHOR_PULL_PX } from '../../../state/ops/transitions/anchors';
import type { ClipHit } from '../hits/hitTest';
import { timeUnder, trackIndexAtY } from '../layout';
import { NewTrackDrag } from './newTrackDrag';
import { collectSnapPoints, type SnapPoint, snapOnScreen } from './snapping';
import type { Press, TimelineContext, TimelineTool, ToolStarter } from './tool';

/** On the body of a clip. */
export const startMove: ToolStarter = (press) => {
  const { hit, timeline, event } = press;
  if (hit.zone !== 'body') return null;
  const { store } = timeline;
  if (!store.selectedClipIds.includes(hit.clip.id)) store.selectClip(hit.clip.id, event.shiftKey);
  return hit.track.locked ? 'done' : new MoveTool(press, hit);
};

/**
 * Slides the selected clips with their partners in time and carries those of the grabbed clip's kind between tracks.
 * They lie over the others until they are dropped.
 */
class MoveTool implements TimelineTool {
  readonly edits = true;
  readonly threshold = 'any';
  readonly #timeline: TimelineContext;
  /** The time under the press. */
  readonly #pressSec: number;
  readonly #isAdditive: boolean;
  readonly #move: ClipMove;
  /** The starts and ends of the clips at the press. */
  readonly #edges: readonly number[];
  readonly #snapPoints: readonly SnapPoint[];
  readonly #newTrack: NewTrackDrag;

  constructor({ timeline, sec, event }: Press, { clip, track }: ClipHit) {
    const { store } = timeline;
    const { project, selectedClipIds } = store;
    const index = store.index();
    const free = clipsToMove(project, selectedClipIds, clip.id).filter((id) => {
      const trackId = index.clip(id)?.trackId;
      return trackId !== undefined && !isTrackLocked(project, trackId);
    });
    this.#timeline = timeline;
    this.#pressSec = sec;
    this.#isAdditive = event.shiftKey;
    this.#move = beginMove(project, clip.id, free, index);
    this.#edges = free.flatMap((id) => {
      const moving = index.clip(id);
      return moving ? [moving.timelineStartSec, index.endSec(moving)] : [];
    });
    this.#snapPoints = collectSnapPoints(store, free);
    this.#newTrack = new NewTrackDrag(timeline, track.kind);
  }

  onMove(x: number, y: number): void {
    const { store, viewport, edgeScroll, danger } = this.#timeline;
    const wereThin = viewport.emptyTracks;
    edgeScroll.follow({ x, y });
    store.gesture.edit('move clips', () => this.#place(x, y));
    danger.markCovered(coveredByDrop(store.index(), this.#move));
    // A row that the clips have left stays as high as it was until the drop: else rows jump from under the pointer.
    viewport.emptyTracks = new Set([...viewport.emptyTracks].filter((id) => wereThin.has(id)));
  }

  onUp(): void {
    const { store } = this.#timeline;
    const coveredBy = noteClips(store.project);
    store.gesture.edit('move clips', () => {
      dropClips(store.project, this.#move);
      return true;
    });
    const newTrack = this.#newTrack.createdTrack();
    if (newTrack) this.#timeline.showRow(newTrack.id);
    const { clipIds } = this.#move;
    const covered = coveredText(store.project, coveredBy(clipIds));
    const news = sentences(slidText(store.project, clipIds) ?? '', covered);
    if (news) status(news);
  }

  onClick(): void {
    if (!this.#isAdditive) this.#timeline.store.selectClip(this.#move.grabbedId);
  }

  onEnd(): void {
    this.#timeline.overlay.snapLineSec = null;
    this.#timeline.danger.stop();
  }

  /** Answers the tracks that this changed. */
  #place(x: number, y: number): ReadonlySet<string> {
    const { store, viewport, overlay } = this.#timeline;
    const { project } = store;
    const shiftSec = this.#shiftAt(x);
    const target = this.#newTrack.targetAt(y) ?? project.tracks[trackIndexAtY(y, project.tracks, viewport)];
    const changedTracks = moveClips(project, this.#move, shiftSec, target?.id);
    const anchoredSec = pullToAnchors(project, this.#move, ANCHOR_PULL_PX / viewport.pixelsPerSecond);
    overlay.snapLineSec = anchoredSec ?? overlay.snapLineSec;
    this.#newTrack.settle();
    return changedTracks;
  }

  /** How much later the clips go: to the nearest snap point, or with the grabbed clip on a frame. */
  #shiftAt(x: number): number {
    const { store, viewport, overlay } = this.#timeline;
    const move = this.#move;
    const wantedSec = Math.max(-move.earliestSec, timeUnder(x, viewport) - this.#pressSec);
    const snap = snapOnScreen(
      this.#timeline,
      this.#edges.map((sec) => sec + wantedSec),
      this.#snapPoints,
    );
    const isTaken = snap !== null && canShift(move, wantedSec + snap.offset + TIME_EPS);
    overlay.snapLineSec = isTaken ? snap.snappedTo : null;
    return isTaken ? wantedSec + snap.offset : shiftToFrame(move, wantedSec, store.project.canvas.fps);
  }
}
