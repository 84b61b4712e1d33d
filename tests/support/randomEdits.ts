/*
 * Plays an editing session by chance: a seeded generator picks clips, times, tracks and sizes, and
 * named steps hand these picks to the editor's commands. `step` writes the name into `done` and
 * looks it up in the two tables below the class; the step then draws through `one`, `between` and
 * `moment`, which add what they drew to that entry. All draws share one generator state, so
 * adding, dropping or swapping a draw gives an old seed a different run from there on. The
 * dragging steps go through one helper that moves, pulls and drops clips in a single store edit.
 */
import { frameSec } from '#shared/project/time';
import { isTrackLocked } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip, Transition } from '#shared/types/project';
import { newTintTrack } from '#shared/types/tint';
import { withLinked } from '#window/state/ops/clips/links';
import { closeGapLeftOfSelection } from '#window/state/ops/cut/closeGap';
import { cutBackToPriorCut } from '#window/state/ops/cut/cutBack';
import { deleteFlaggedArea } from '#window/state/ops/cut/deleteRange';
import { moveClipTo } from '#window/state/ops/drag/byNumbers';
import {
  beginMove,
  canShift,
  clipsToMove,
  dropClips,
  moveClips,
  pullToAnchors,
  shiftToFrame,
} from '#window/state/ops/drag/move';
import { stretchBlocker, stretchRange, stretchToEnd } from '#window/state/ops/drag/stretch';
import { beginTrim, trimTo } from '#window/state/ops/drag/trim';
import { commitClipEdit, previewClipEdit } from '#window/state/ops/drawn/clipEdits';
import { drawnEdit } from '#window/state/ops/drawn/docs';
import { addEventAtPlayhead, removeEvent, slideEvent, stretchEvent } from '#window/state/ops/events/commands';
import { copyClips } from '#window/state/ops/lay/clipboard';
import { pasteIntoStore } from '#window/state/ops/lay/clipboardCommands';
import { insertAssetOnNewTrack } from '#window/state/ops/lay/insert';
import { toggleMarkerAtPlayhead } from '#window/state/ops/marks/markers';
import { speedUpRanges } from '#window/state/ops/speed/speedUp';
import { toggleAnchorAtPlayhead } from '#window/state/ops/transitions/anchorCommands';
import { resizeCrossfadeSide } from '#window/state/ops/transitions/crossfadeSides';
import { setEdgeTransition } from '#window/state/ops/transitions/edges';
import { type Editor, newEditor } from './editor';

/** An editing session in which chance decides, but the same way each time for one seed. */
export class RandomSession {
  readonly edit: Editor = newEditor();
  /** What was done so far, for the report of a failure. */
  readonly done = ['start'];
  #state: number;

  /**
   * Leaves a project with clips, five captions and four tint events, so that steps have something
   * to hit from the start. A locked track is drawn with `one`, which costs a number: the same seed
   * runs differently with and without `lockedTrack`, and the first entry then reads, for example,
   * "start #2".
   */
  constructor(seed: number, { lockedTrack = false } = {}) {
    this.#state = seed;
    const { store } = this.edit;
    for (const [media, lengthSec] of MEDIA) this.edit.insert(media, lengthSec);
    const { project } = store;
    const cues = [1, 4, 9, 12, 30].map((startSec) => ({ startSec, endSec: startSec + 2, text: 'Hello' }));
    project.captionFiles.push({ id: 'srt', path: '/media/a.srt', name: 'a.srt', cues });
    const tint = newTintTrack();
    const looks = [2, 5, 6, 20].map((atSec) => ({ id: `at ${atSec}`, atSec, durSec: 1 }));
    tint.events = looks.map((look) => ({ ...look, ease: 'linear', look: tint.base }));
    project.tint = tint;
    if (lockedTrack) this.one(store.project.tracks).locked = true;
    // The preparation is dropped from the history, so that undo steps lead back to this project at
    // most and not into its setup.
    store.history.clear();
  }

  /** From 0 up to 1 (mulberry32). */
  chance(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // `>>> 0` reads the bits as unsigned. The largest result is (2 ** 32 - 1) / 2 ** 32, still
    // under 1, so an index made from it stays inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  /** Every choice is written down beside its step. */
  one<T>(choices: readonly T[]): T {
    // With 4 choices and a chance of 0.6 the index is floor(2.4) = 2. An empty list would give
    // undefined in spite of the type, so the list must have members.
    const index = Math.floor(this.chance() * choices.length);
    const choice = choices[index] as T;
    // Objects are noted by their index, since they would print as [object Object]; null and plain
    // values are noted as they are.
    this.note(typeof choice === 'object' && choice !== null ? `#${index}` : choice);
    return choice;
  }

  /**
   * Rounded before use, so the note holds the very number that was used. Rounding can reach `high`
   * itself: between(0, 3) at a chance of 0.9999 gives 2.9997, which becomes 3.
   */
  between(low: number, high: number): number {
    const value = Number((low + this.chance() * (high - low)).toFixed(3));
    this.note(value);
    return value;
  }

  /** Usually on a frame, but sometimes between two, as after a pause. */
  moment(): number {
    // Two seconds past the end of the timeline, so edits also land beyond the last clip. With 8
    // seconds of timeline and chances of 0.5 and 0.1, it is frame 150 of 300 and 0.4 of a frame
    // more: 150.4 / 30 = 5.0133.
    const endSec = this.edit.store.timelineDurationSec() + 2;
    const frames = Math.floor(this.chance() * endSec * 30);
    const sec = (frames + (this.chance() < 0.15 ? 0.4 : 0)) / 30;
    this.note(sec.toFixed(4));
    return sec;
  }

  clip(): Clip | undefined {
    const { clips } = this.edit.store.project;
    return clips.length > 0 ? this.one(clips) : undefined;
  }

  /** Any clip but a sound with a picture of its own. */
  picture(): Clip | undefined {
    const { project } = this.edit.store;
    const isLinkedSound = ({ trackId, linkGroupId }: Clip) =>
      linkGroupId !== null && project.tracks.some(({ id, kind }) => id === trackId && kind === 'audio');
    const clips = project.clips.filter((clip) => !isLinkedSound(clip));
    return clips.length > 0 ? this.one(clips) : undefined;
  }

  /**
   * The name goes in before the step runs, so the notes join the right entry and an edit that
   * throws is the last one in the list. A name in neither table is recorded and does nothing.
   */
  step(name: string): void {
    this.done.push(name);
    (EDITS[name] ?? PARTING[name])?.(this);
  }

  note(choice: unknown): void {
    this.done[this.done.length - 1] += ` ${String(choice)}`;
  }
}

type Step = (session: RandomSession) => unknown;

const MEDIA = [
  ['movie', 8],
  ['movie', 3],
  ['film', 5],
  ['song', 12],
  ['photo', 4],
  ['shape', 5],
  ['highlight', 5],
] as const;

/** Every edit that leaves the picture and the sound of a movie in step. */
export const EDITS: Readonly<Record<string, Step>> = {
  insert(session) {
    const { store } = session.edit;
    const asset = session.one(store.project.assets);
    store.insertAssetAt(asset.id, session.moment(), session.one([null, 'v1', 'v2', 'a1', 'a2']));
  },
  append(session) {
    const { store } = session.edit;
    store.appendAssetToTimeline(session.one(store.project.assets).id);
  },
  'insert on a new track': (session) => {
    const { store } = session.edit;
    const asset = session.one(store.project.assets);
    const kind = session.one(['video', 'audio'] as const);
    const startSec = store.snapToFrame(session.moment());
    store.edit(() => insertAssetOnNewTrack(store.project, asset, startSec, kind).length > 0);
  },
  'remove from the bin': (session) => {
    const { store } = session.edit;
    // This step leaves at least four assets, as `insert` and `append` read the id of a drawn asset
    // and would fail on an empty bin.
    if (store.project.assets.length > 4) store.removeAsset(session.one(store.project.assets).id);
  },
  playhead(session) {
    session.edit.store.playheadSec = session.moment();
  },
  select(session) {
    const clip = session.clip();
    if (clip) session.edit.store.selectClip(clip.id, session.one([true, false]));
  },
  'select related': (session) => {
    const clip = session.clip();
    if (clip) session.edit.store.selectRelated(clip.id);
  },
  'select all': ({ edit }) => edit.store.selectAll(),
  deselect: ({ edit }) => edit.select(),
  cut: ({ edit }) => edit.cut(),
  'cut all': ({ edit }) => edit.cut('all'),
  delete: ({ edit: { store } }) => store.deleteClipIds(store.selectedClipIds, false),
  'delete a range': (session) => {
    const startSec = session.moment();
    deleteFlaggedArea(session.edit.store, { startSec, endSec: startSec + session.between(0, 3) });
  },
  'copy and paste': (session) => {
    const { store } = session.edit;
    const content = copyClips(store.project, store.selectedClipIds);
    const assets = new Map(store.project.assets.map((asset) => [asset.id, asset]));
    if (content) pasteIntoStore(store, content, assets, session.moment());
  },
  'add track': (session) => session.edit.store.addTrack(session.one(['video', 'audio'])),
  'delete track': (session) => {
    const { store } = session.edit;
    if (store.project.tracks.length > 4) store.deleteTrack(session.one(store.project.tracks).id);
  },
  'move track': (session) => {
    const { store } = session.edit;
    const ids = store.project.tracks.map(({ id }) => id);
    store.moveTrack(session.one(ids), session.one([null, ...ids]));
  },
  trim(session) {
    const { store } = session.edit;
    const clip = session.clip();
    const trim = clip && beginTrim(store.project, clip.id, session.one(['start', 'end']));
    if (!trim) return;
    // Two edits of one gesture, as while a pointer moves: each goes from the same `trim` begun
    // above to a new time, and `gesture.end` comes after both.
    for (const _ of [1, 2]) {
      const wantedSec = session.moment();
      store.gesture.edit('trim', () => {
        trimTo(store.project, trim, wantedSec);
        return true;
      });
    }
    store.gesture.end();
  },
  transition(session) {
    const { store } = session.edit;
    const edge = session.one(['in', 'out'] as const);
    const kind = session.one(['crossfade', 'fadeBlack'] as const);
    // The list is built before the pick, so a length is drawn and noted even if null wins: the
    // entry reads "transition in crossfade 1.25 null", or ends in "#1" if the transition was
    // picked.
    const transition: Transition | null = session.one([null, { kind, durationSec: session.between(0.1, 5) }]);
    store.edit(() => setEdgeTransition(store.project, store.selectedClipIds, edge, transition));
  },
  'cross fade side': (session) => {
    const { store } = session.edit;
    const clip = session.clip();
    const side = session.one(['left', 'right'] as const);
    const lengthSec = session.between(0, 4);
    if (clip) store.edit(() => resizeCrossfadeSide(store.project, clip.id, side, lengthSec, 30));
  },
  anchor: ({ edit }) => toggleAnchorAtPlayhead(edit.store),
  marker: ({ edit }) => toggleMarkerAtPlayhead(edit.store),
  canvas: (session) =>
    session.edit.store.setCanvasPreset(session.one(['portrait_1080p', 'landscape_1080p'] as const)),
  box(session) {
    const { store } = session.edit;
    const clip = session.clip();
    if (!clip) return;
    const kind = session.one(['shape', 'highlight'] as const);
    // A function, so that the preview and the commit each draw sizes of their own and the
    // committed box need not equal the previewed one. The kind is drawn without a look at the
    // clip, so the two may not match.
    const box = () => drawnEdit(kind, { boxW: session.between(0, 3000), boxH: session.between(0, 3000) });
    previewClipEdit(store, [clip.id], 'box', box());
    commitClipEdit(store, [clip.id], 'box', box());
  },
  scale: (session) => session.edit.store.setScaleForSelected(session.between(0, 12)),
  position: (session) =>
    session.edit.store.setOffsetForSelected(session.between(-2000, 2000), session.between(-2000, 2000)),
  'fit mode': (session) => session.edit.store.setFitModeForSelected(session.one(['fit', 'fill', 'custom'])),
  volume: (session) => session.edit.store.setVolumeForSelected(session.between(0, 5)),
  'low cut': (session) => session.edit.store.setLowCutForSelected(session.between(0, 2000)),
  'high cut': (session) => session.edit.store.setHighCutForSelected(session.between(10, 22000)),
  event: ({ edit }) => addEventAtPlayhead(edit.store),
  undo: ({ edit }) => edit.undo(),
  redo: ({ edit }) => edit.redo(),
  'ripple delete': ({ edit: { store } }) => store.deleteClipIds(store.selectedClipIds, true),
  'close gap': ({ edit }) => closeGapLeftOfSelection(edit.store),
  'cut back': (session) => cutBackToPriorCut(session.edit.store, session.one(['selected', 'all'])),
  move(session) {
    const clip = session.picture();
    if (clip) drag(session, clip, session.moment(), session.one(session.edit.store.project.tracks).id);
  },
  nudge(session) {
    const clip = session.picture();
    // No track is passed, which sets this apart from `move`. A clip at 0.4 nudged by -1 asks for
    // -0.6, a time before the timeline begins.
    if (clip) drag(session, clip, clip.timelineStartSec + session.between(-1, 1));
  },
  'move beside': (session) => {
    // The target is the end of the other clip, on that clip's track, with `snaps` on. Both draws
    // can hit the same clip, which then aims for its own end.
    const [clip, other] = [session.picture(), session.clip()];
    if (clip && other) drag(session, clip, clipEndSec(other), other.trackId, true);
  },
  'move by numbers': (session) => {
    const { store } = session.edit;
    const clip = session.picture();
    const trackId = session.one([undefined, ...store.project.tracks.map(({ id }) => id)]);
    const sec = session.moment();
    if (clip) store.edit(() => moveClipTo(store.project, clip.id, sec, trackId).ok);
  },
  speed: (session) => session.edit.store.setSpeedForSelected(session.one([0.1, 0.5, 1, 2, 4, 12, 30])),
  'speed up a range': (session) => {
    const { store } = session.edit;
    const startSec = store.snapToFrame(session.moment());
    const endSec = store.snapToFrame(startSec + session.between(0, 4));
    store.edit(() => speedUpRanges(store.project, [{ startSec, endSec }], 5).result.clips > 0);
  },
  fit: (session) => session.edit.store.fitTimelineToLimit(session.between(5, 60)),
  stretch(session) {
    const { store } = session.edit;
    const clip = session.clip();
    if (!clip || isTrackLocked(store.project, clip.trackId)) return;
    const clipIds = withLinked(store.project, clip).map(({ id }) => id);
    const range = stretchRange(store.project, clip, clipIds, frameSec(30));
    if (stretchBlocker(store.project, clipIds) || 'refused' in range) return;
    const wantedSec = clipEndSec(clip) + session.between(-3, 3);
    // Kept within what `stretchRange` allows: an end at 10 with 2.5 added asks for 12.5, and a
    // `maxEnd` of 11 makes it 11. The checks come first, since the limits can be read only once a
    // refusal is ruled out.
    const endSec = Math.min(range.maxEnd, Math.max(range.minEnd, wantedSec));
    store.edit(() => stretchToEnd(store.project, clip.id, clipIds, endSec) !== null);
  },
  'slide event': (session) => {
    const { store } = session.edit;
    const clip = session.clip();
    if (!clip?.events.length) return;
    const { id } = session.one(clip.events);
    // Both times are drawn and noted before the first slide, and they run from -1 to 10 whatever
    // the length of the clip.
    for (const atSec of [session.between(-1, 10), session.between(-1, 10)]) {
      slideEvent(store, clip.id, id, atSec);
    }
    store.gesture.end();
  },
  'stretch event': (session) => {
    const { store } = session.edit;
    const clip = session.clip();
    if (!clip?.events.length) return;
    const { id } = session.one(clip.events);
    const edge = session.one(['start', 'end'] as const);
    for (const toSec of [session.between(-1, 10), session.between(-1, 10)]) {
      stretchEvent(store, clip.id, id, edge, toSec);
    }
    store.gesture.end();
  },
  'delete event': (session) => {
    const clip = session.clip();
    if (clip?.events.length) removeEvent(session.edit.store, clip.id, session.one(clip.events).id);
  },
};

/** A sound that is dragged leaves its picture behind. */
export const PARTING: Readonly<Record<string, Step>> = {
  'slide a sound': (session) => {
    // Drawn with `clip` and not `picture`, so a linked sound can be dragged here, which the
    // dragging steps in EDITS avoid.
    const clip = session.clip();
    if (clip) drag(session, clip, clip.timelineStartSec + session.between(-2, 2));
  },
};

/** Onto a frame or, when it snaps, exactly there. */
function drag(session: RandomSession, clip: Clip, toSec: number, trackId?: string, snaps = false): void {
  const { store } = session.edit;
  const { project } = store;
  const move = beginMove(project, clip.id, clipsToMove(project, store.selectedClipIds, clip.id));
  const wantedSec = toSec - clip.timelineStartSec;
  // For a clip at 4 dragged to 6.51 the wanted shift is 2.51. It is taken as it is only if the
  // caller snaps and the move allows it; otherwise `shiftToFrame` works out the shift from the
  // frame rate of the canvas.
  const isTaken = snaps && canShift(move, wantedSec);
  const shiftSec = isTaken ? wantedSec : shiftToFrame(move, wantedSec, project.canvas.fps);
  const reachSec = session.between(0, 0.5);
  // The three calls are one edit and build on each other: clips are shifted, then pulled to
  // anchors with the drawn reach, and dropped once their place is settled.
  store.edit(() => {
    moveClips(project, move, shiftSec, trackId);
    pullToAnchors(project, move, reachSec);
    dropClips(project, move);
    return true;
  });
}
