/*
 * Turns user actions on the project's tint into edits of the store. Single actions pass through
 * tintStep, which wraps a change from tintOps in one store edit; additions go through
 * addAtPlayhead as well, which also answers what was added or why not. Ruler drags take another
 * path: they collect their moves in the store's gesture until commitTintRow ends it. Changes to a
 * look find their target by time, through changeLookAt.
 */
import { frameSec } from '#shared/project/time';
import type { Project } from '#shared/types/project';
import type { TintAmount, TintEase, TintLook } from '#shared/types/tint';
import { appSetting } from './appSettingsStore';
import {
  type AddedTintEvent,
  addTintEvent,
  addTintTrack,
  applyTintPreset,
  deleteTintEvent,
  editTargetLook,
  moveTintEvent,
  removeTintTrack,
  resetTintLook,
  resizeTintEvent,
  setTintAmount,
  setTintColor,
  setTintEnabled,
  setTintEventEase,
  setTintEventLength,
  type TintPreset,
  type TintTimes,
} from './ops/tintOps';
import type { ProjectStore } from './projectStore';

export function insertTintTrack(store: ProjectStore): boolean {
  return tintStep(store, addTintTrack);
}

export function deleteTintTrack(store: ProjectStore): boolean {
  return tintStep(store, removeTintTrack);
}

export function switchTint(store: ProjectStore, on: boolean): boolean {
  return tintStep(store, (project) => setTintEnabled(project, on));
}

export function removeTintEvent(store: ProjectStore, eventId: string): boolean {
  return tintStep(store, (project) => deleteTintEvent(project, eventId));
}

export function setTintEase(store: ProjectStore, eventId: string, ease: TintEase): boolean {
  return tintStep(store, (project) => setTintEventEase(project, eventId, ease));
}

export function setTintColorAt(
  store: ProjectStore,
  which: 'washColor' | 'fillColor',
  color: string,
): boolean {
  return tintStep(store, () =>
    changeLookAt(store, store.playheadSec, (look) => setTintColor(look, which, color)),
  );
}

export function resetTintAt(store: ProjectStore): boolean {
  return tintStep(store, () => changeLookAt(store, store.playheadSec, resetTintLook));
}

/** Makes the track, too, where there is none. */
export function addTintEventAtPlayhead(store: ProjectStore): AddedTintEvent {
  // Track and event are made inside one edit, so they share an undo step.
  return addAtPlayhead(store, (project, sec) => {
    addTintTrack(project);
    return addTintEvent(project, sec, appSetting('keyRampSec'), timesOf(store));
  });
}

export function tintPresetAtPlayhead(store: ProjectStore, preset: TintPreset, color: string): AddedTintEvent {
  return addAtPlayhead(store, (project, sec) =>
    applyTintPreset(project, preset, sec, appSetting('keyRampSec'), timesOf(store), color),
  );
}

/** One move of a drag; without a new undo step it joins the moves before it. */
export function slideTintEvent(
  store: ProjectStore,
  eventId: string,
  toSec: number,
  newUndoStep: boolean,
): boolean {
  return tintStep(store, (project) => moveTintEvent(project, eventId, toSec), newUndoStep);
}

export function stretchTintEvent(
  store: ProjectStore,
  eventId: string,
  edge: 'start' | 'end',
  toSec: number,
  newUndoStep: boolean,
): boolean {
  // An event can be asked to shrink to one frame at the least, the same limit that the length
  // ruler passes on.
  const { minDurSec } = timesOf(store);
  return tintStep(store, (project) => resizeTintEvent(project, eventId, edge, toSec, minDurSec), newUndoStep);
}

/** An amount of the look at the playhead, or the length of the event there. */
export type TintRuler = TintAmount | 'length';

/** A move of a ruler. All of its moves change the look that the first one found, also while the edit plays on. */
export function previewTintRow(
  store: ProjectStore,
  ruler: TintRuler,
  value: number,
  eventId: string | null,
): void {
  const { gesture } = store;
  gesture.edit(`tint ${ruler}`, () => {
    // Time and event are taken together at the first move. A drag begun at 2 s still edits the
    // look found for 2 s when the playhead has run on to 5 s, and a later eventId is not used.
    const begun = gesture.found(() => ({ sec: store.playheadSec, eventId }));
    // Without an event there is no length to set, so that move counts as no change.
    const changed =
      ruler === 'length'
        ? begun.eventId !== null &&
          setTintEventLength(store.project, begun.eventId, value, timesOf(store).minDurSec)
        : changeLookAt(store, begun.sec, (look) => setTintAmount(look, ruler, value));
    return changed && 'look';
  });
}

/** Ends the ruler's drag, or takes a typed value. True when an undo step is left of it. */
export function commitTintRow(
  store: ProjectStore,
  ruler: TintRuler,
  value: number,
  eventId: string | null,
): boolean {
  // The value is applied once more before the gesture ends, so a typed value, which had no moves
  // before it, takes the same way as a drag.
  previewTintRow(store, ruler, value, eventId);
  return store.gesture.end();
}

/**
 * The change must answer whether it altered anything: true reaches the store as 'look', false as
 * no edit.
 */
function tintStep(store: ProjectStore, change: (project: Project) => boolean, newUndoStep = true): boolean {
  return store.edit(() => change(store.project) && 'look', newUndoStep);
}

function addAtPlayhead(
  store: ProjectStore,
  add: (project: Project, sec: number) => AddedTintEvent,
): AddedTintEvent {
  // The edit's callback fills this in, so it needs a value beforehand.
  let added: AddedTintEvent = { refused: '' };
  const changed = tintStep(store, (project) => {
    // What `add` answers does not tell whether the project changed, so the tint's text before and
    // after decides.
    const before = JSON.stringify(project.tint);
    // While the edit plays the playhead stands between frames.
    added = add(project, store.snapToFrame(store.playheadSec));
    return JSON.stringify(project.tint) !== before;
  });
  // A refusal from `add` is handed on as it is. An event that left the tint's text the same
  // becomes a refusal too, so the caller can tell the user why nothing happened.
  return changed || 'refused' in added ? added : { refused: 'that is the look there already.' };
}

/**
 * Answers false where the project has no tint, so that no edit comes of it. Otherwise `change`
 * alters the look in place and says whether it did.
 */
function changeLookAt(store: ProjectStore, sec: number, change: (look: TintLook) => boolean): boolean {
  const { tint } = store.project;
  return tint ? change(editTargetLook(tint, sec, store.markEps())) : false;
}

/**
 * Read anew for each edit, since the shortest length follows the canvas: one frame, which is 0.04
 * s at 25 fps.
 */
function timesOf(store: ProjectStore): TintTimes {
  return { toleranceSec: store.markEps(), minDurSec: frameSec(store.project.canvas.fps) };
}
