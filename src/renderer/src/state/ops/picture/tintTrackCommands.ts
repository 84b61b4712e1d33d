/*
 * Carries out the tint edits a user asks for and reports how they went. An action hands the change
 * to tintCommands, reads the answer, and then either refuses with a reason or gives feedback with
 * a status line. Adding a plain event and adding a preset share showAdded, which reports a refusal
 * itself and otherwise opens the panel with the new event picked. That pick lives in the store's
 * view, where deletePickedTintEvent later finds it.
 */
import { describeLook } from '#shared/tint/tintWords';
import type { TintEvent } from '#shared/types/tint';
import { shortNumber } from '#shared/words';
import { appSetting } from '../../appSettingsStore';
import { undoHint } from '../../keyText';
import { type Control, ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import {
  addTintEventAtPlayhead,
  deleteTintTrack,
  insertTintTrack,
  removeTintEvent,
  switchTint,
  tintPresetAtPlayhead,
} from './tintCommands';
import type { AddedTintEvent, TintPreset } from './tintOps';

/**
 * These words serve both as the start of a refusal and as the start of the success message. The
 * Record type demands an entry for each preset.
 */
export const PRESET_WORDS: Readonly<Record<TintPreset, string>> = {
  black: 'Fade to Black',
  white: 'Fade to White',
  color: 'Fade to Color',
  desaturate: 'Desaturate',
  normal: 'Back to Normal',
};

/** Picks this event, too, so that Delete removes it. */
export function showTintPanel(store: ProjectStore, eventId?: string): void {
  // Without an event id the pick is cleared, so whatever was picked before does not stay the
  // target of the next Delete press.
  store.changeView({ panel: { kind: 'tint' }, picked: eventId ? { kind: 'tintEvent', eventId } : null });
}

export function insertTintTrackAction(store: ProjectStore): void {
  const { feedback } = ports;
  // The answer is false when a track exists already. The panel opens either way, but only a new
  // track gets the settling feedback.
  const isNew = insertTintTrack(store);
  showTintPanel(store);
  if (isNew) feedback.complete(null, null, 'settle');
  feedback.status(
    isNew
      ? 'Added the Tint Track: it colours the whole picture. Move a ruler to tint it, or press a preset ' +
          '(Fade to Black...) to add an event at the playhead.'
      : 'The edit has a Tint Track already: its strip is under the ruler, its panel is open.',
  );
}

export function addTintEventAction(store: ProjectStore, control: Control | null): boolean {
  const event = showAdded(store, control, 'Tint Event', addTintEventAtPlayhead(store));
  // showAdded has told the user why by now, so the caller only needs the false.
  if (!event) return false;
  ports.feedback.status(
    `Added a tint event (${shortNumber(event.durSec)} s; the Event Length setting is ` +
      `${shortNumber(appSetting('keyRampSec'))} s). Move a ruler now and the picture changes to it over that time.`,
  );
  return true;
}

export function tintPresetAction(
  store: ProjectStore,
  preset: TintPreset,
  color: string,
  control: Control,
): boolean {
  const word = PRESET_WORDS[preset];
  const event = showAdded(store, control, word, tintPresetAtPlayhead(store, preset, color));
  if (!event) return false;
  // Length and look are read from the event that was made, not from the arguments, so the message
  // tells what is really in the project.
  ports.feedback.status(
    `${word}: over ${shortNumber(event.durSec)} s from the playhead, to ${describeLook(event.look)}. ` +
      "Drag the event's end on the Tint strip to make it slower or faster.",
  );
  return true;
}

export function toggleTintAction(store: ProjectStore, control: Control | null): void {
  const { feedback } = ports;
  const { tint } = store.project;
  if (!tint) {
    feedback.refuse(control, 'Tint: there is no Tint Track. Insert one first (Insert > Tint Track).');
  } else if (switchTint(store, !tint.enabled)) {
    feedback.complete(control, 'fw-pop');
    // The flag is read after the switch from the object fetched before it, so the message is right
    // only while switchTint changes that object in place.
    feedback.status(
      tint.enabled ? 'Tint on.' : 'Tint off: the picture shows untinted. The Tint Track is kept.',
    );
  }
}

export function removeTintTrackAction(store: ProjectStore, control: Control): void {
  const { feedback } = ports;
  if (!deleteTintTrack(store)) {
    feedback.refuse(control, 'Remove Tint Track: there is none.');
    return;
  }
  // The panel shows the track that has just gone, so it closes with it.
  store.changeView({ panel: null });
  feedback.complete(null, null, 'settle');
  feedback.status(`Removed the Tint Track. ${undoHint('brings it back')}`);
}

/** Answers whether an event was picked, and so whether the Delete press is used up. */
export function deletePickedTintEvent(store: ProjectStore): boolean {
  const { picked } = store.view;
  if (picked?.kind !== 'tintEvent') return false;
  if (removeTintEvent(store, picked.eventId)) {
    ports.feedback.complete(null, null, 'settle');
    ports.feedback.status('Removed the tint event. The look before it now carries on.');
  }
  // A picked tint event uses up the press even when the removal changed nothing, so the same press
  // does not go on to delete something else.
  return true;
}

/** Null when there was none to add. */
function showAdded(
  store: ProjectStore,
  control: Control | null,
  word: string,
  added: AddedTintEvent,
): TintEvent | null {
  if ('refused' in added) {
    ports.feedback.refuse(control, `${word}: ${added.refused}`);
    return null;
  }
  showTintPanel(store, added.event.id);
  ports.feedback.complete(control, 'fw-pop');
  return added.event;
}
