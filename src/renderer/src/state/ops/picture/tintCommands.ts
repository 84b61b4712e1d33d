/*
 * Connects the tint track's operations to the store, taking the playhead, frame length and
 * tolerance from it. Single changes run inside `store.editLook`; drags of events and rulers run
 * through `store.gesture`, which holds the records they change until it ends. Edits without an
 * event id go to the look in force at the playhead, and adding an event answers with the event or
 * the reason for refusing it.
 */
import { frameSec } from '#shared/project/time';
import type { Project } from '#shared/types/project';
import type { TintAmount, TintEase, TintLook } from '#shared/types/tint';
import { appSetting } from '../../appSettingsStore';
import type { ProjectStore } from '../../projectStore';
import {
  type AddedTintEvent,
  addTintEvent,
  addTintTrack,
  applyTintPreset,
  deleteTintEvent,
  editTargetLook,
  findTintEvent,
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
} from './tintOps';

export function insertTintTrack(store: ProjectStore): boolean {
  return store.editLook(addTintTrack);
}

export function deleteTintTrack(store: ProjectStore): boolean {
  return store.editLook(removeTintTrack);
}

export function switchTint(store: ProjectStore, on: boolean): boolean {
  return store.editLook((project) => setTintEnabled(project, on));
}

export function removeTintEvent(store: ProjectStore, eventId: string): boolean {
  return store.editLook((project) => deleteTintEvent(project, eventId));
}

export function setTintEase(store: ProjectStore, eventId: string, ease: TintEase): boolean {
  return store.editLook((project) => setTintEventEase(project, eventId, ease));
}

export function setTintColorAt(
  store: ProjectStore,
  which: 'washColor' | 'fillColor',
  color: string,
): boolean {
  return store.editLook(() =>
    changeLookAt(store, store.playheadSec, (look) => setTintColor(look, which, color)),
  );
}

export function resetTintAt(store: ProjectStore): boolean {
  return store.editLook(() => changeLookAt(store, store.playheadSec, resetTintLook));
}

/** Makes the track, too, where there is none. */
export function addTintEventAtPlayhead(store: ProjectStore): AddedTintEvent {
  // The track comes first because `addTintEvent` refuses without one. Both steps share one edit.
  return addAtPlayhead(store, (project, sec) => {
    addTintTrack(project);
    return addTintEvent(project, sec, appSetting('keyRampSec'), timesOf(store));
  });
}

/**
 * An event that already starts here gets the preset's look instead of a refusal. A new one eases
 * 'smooth', where a plain new event is 'linear'.
 */
export function tintPresetAtPlayhead(store: ProjectStore, preset: TintPreset, color: string): AddedTintEvent {
  return addAtPlayhead(store, (project, sec) =>
    applyTintPreset(project, preset, sec, appSetting('keyRampSec'), timesOf(store), color),
  );
}

/** One move of a drag, until `store.gesture` ends. */
function dragTintEvent(store: ProjectStore, eventId: string, move: (project: Project) => unknown): boolean {
  const { project, gesture } = store;
  const event = findTintEvent(project, eventId);
  if (!event) return false;
  // Sliding and stretching one event share this key. Only the event itself is recorded, since its
  // neighbours limit a move but are never pushed: a 1 s event dragged to 4.5 stops at 4 if the
  // next starts at 5.
  return gesture.drag(
    `tint event ${eventId}`,
    () => ({ records: [event] }),
    () => {
      move(project);
      return 'look';
    },
  );
}

export function slideTintEvent(store: ProjectStore, eventId: string, toSec: number): boolean {
  return dragTintEvent(store, eventId, (project) => moveTintEvent(project, eventId, toSec));
}

export function stretchTintEvent(
  store: ProjectStore,
  eventId: string,
  edge: 'start' | 'end',
  toSec: number,
): boolean {
  // Keeps an edge from crossing the other: with a shortest length of 0.04 s, the start of an event
  // from 2 to 4 dragged to 5 stops at 3.96.
  const { minDurSec } = timesOf(store);
  return dragTintEvent(store, eventId, (project) =>
    resizeTintEvent(project, eventId, edge, toSec, minDurSec),
  );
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
  const { project, gesture } = store;
  const { tint } = project;
  if (!tint) return;
  if (ruler === 'length') {
    // The length belongs to the event named by `eventId`, not to whatever is at the playhead. With
    // null or an unknown id the list is empty and the move changes nothing.
    gesture.drag(
      'tint length',
      () => ({ records: tint.events.filter(({ id }) => id === eventId) }),
      ({ records: [event] }) => {
        if (event) setTintEventLength(project, event.id, value, timesOf(store).minDurSec);
        return 'look';
      },
    );
    return;
  }
  // The move works on the look handed back in `records`. Looking it up again at each move would
  // spread one drag over several events during playback.
  gesture.drag(
    `tint ${ruler}`,
    () => ({ records: [editTargetLook(tint, store.playheadSec, store.markEps())] as const }),
    ({ records: [look] }) => {
      setTintAmount(look, ruler, value);
      return 'look';
    },
  );
}

/** Ends the ruler's drag, or takes a typed value. True when an undo step is left of it. */
export function commitTintRow(
  store: ProjectStore,
  ruler: TintRuler,
  value: number,
  eventId: string | null,
): boolean {
  previewTintRow(store, ruler, value, eventId);
  return store.gesture.end();
}

function addAtPlayhead(
  store: ProjectStore,
  add: (project: Project, sec: number) => AddedTintEvent,
): AddedTintEvent {
  let added: AddedTintEvent = { refused: '' };
  const changed = store.editLook((project) => {
    // The track is compared as text because `add` answers with an event even when a preset only
    // gave it the look it already had. That case becomes a refusal below, while a refusal from
    // `add` keeps its own reason.
    const before = JSON.stringify(project.tint);
    // While the edit plays the playhead stands between frames.
    added = add(project, store.snapToFrame(store.playheadSec));
    return JSON.stringify(project.tint) !== before;
  });
  return changed || 'refused' in added ? added : { refused: 'that is the look there already.' };
}

/**
 * Answers false without a track. After an event has ended its look is still the target, so with
 * one event from 2 to 3 an edit at 10 changes that event and not the base.
 */
function changeLookAt(store: ProjectStore, sec: number, change: (look: TintLook) => boolean): boolean {
  const { tint } = store.project;
  return tint ? change(editTargetLook(tint, sec, store.markEps())) : false;
}

/**
 * The tolerance decides when two starts count as the same; the shortest event is one frame of the
 * canvas's rate.
 */
function timesOf(store: ProjectStore): TintTimes {
  return { toleranceSec: store.markEps(), minDurSec: frameSec(store.project.canvas.fps) };
}
