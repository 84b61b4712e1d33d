/*
 * Checks how the view follows what happens in the store: which things can be picked or shown
 * together, and what drops out when an edit removes it. Before each test a new editor gets one
 * film clip, a tint track with a single event and a caption on each asset. The tests then go
 * through the store and its commands and read `store.view` back, so they depend on rules kept by
 * the store itself and not by a panel.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { FxSlot } from '#shared/types/fx';
import { defaultChromaKey } from '#shared/types/key';
import { newTintTrack } from '#shared/types/tint';
import { addEventAction } from '#window/state/ops/events/commands';
import { switchKey } from '#window/state/ops/picture/keyCommands';
import { openFxFor, pickedFxSlot, pickFxSlot } from '#window/state/panelRouting';
import type { Picked, View } from '#window/state/view';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;
let film: string;

beforeEach(() => {
  edit = newEditor();
  film = edit.insert('film', 10);
  const { project } = edit.store;
  const tint = newTintTrack();
  // The id has to match the one in `TINT_EVENT`, or picking that event would point at nothing.
  tint.events = [{ id: 'fade', atSec: 1, durSec: 1, ease: 'linear', look: tint.base }];
  project.tint = tint;
  for (const asset of project.assets) asset.captions = [{ startSec: 0, endSec: 1, text: 'Hello' }];
});

const TINT_EVENT: Picked = { kind: 'tintEvent', eventId: 'fade' };

test('clips, other picked things and panels take each other’s place', () => {
  const { store } = edit;
  const [line] = store.project.assets[0]?.captions ?? [];
  if (!line) throw new Error('There is no caption.');
  // Puts the view into one string, leaving out what is not there: a selected clip along with a
  // picked event reads 'clip event', and a lone caption reads 'caption'.
  const shown = () => {
    const { selectedClipIds, picked, panel } = store.view;
    return [selectedClipIds.length > 0 && 'clip', picked?.kind, panel?.kind].filter(Boolean).join(' ');
  };
  const after = (changes: Partial<View>) => {
    store.changeView(changes);
    return shown();
  };
  addEventAction(store);
  expect(shown()).toBe('clip event');
  expect(after({ panel: { kind: 'tint' }, picked: TINT_EVENT })).toBe('tintEvent tint');
  expect(after({ selectedClipIds: [film] })).toBe('clip');
  expect(after({ picked: { kind: 'caption', line } })).toBe('caption');
  expect(after({ picked: TINT_EVENT })).toBe('tintEvent');
  expect(after({ panel: { kind: 'grade', trackId: 'v1' }, skinTrackId: 'v1' })).toBe('tintEvent grade');
  expect(store.view.skinTrackId).toBe('v1');
  // The skin track lasts as long as the grade panel stays on its track. Moving the panel from v1
  // to v2 clears it, though the change itself does not mention it.
  expect(after({ panel: { kind: 'grade', trackId: 'v2' } })).toBe('tintEvent grade');
  expect(store.view.skinTrackId).toBeNull();
});

test('what an edit takes away is no longer picked or shown', () => {
  const { store } = edit;
  switchKey(store, [film], true);
  expect(edit.clip(film).key).toEqual({ ...defaultChromaKey(), enabled: true });
  store.changeView({ matteClipId: film });
  expect(store.view.matteClipId).toBe(film);
  switchKey(store, [film], false);
  expect(store.view.matteClipId).toBeNull();
  store.deleteClipIds([film], false);
  expect(store.selectedClipIds).toEqual([]);
  store.changeView({ picked: TINT_EVENT });
  // Nothing here touches the view. The picked event goes because the tint track that held it is
  // gone.
  store.editLook((project) => delete project.tint);
  expect(store.view.picked).toBeNull();
});

test('an edit tells of itself and of the view at once', () => {
  const { store } = edit;
  const heard = vi.fn();
  store.subscribe(heard);
  // An edit that returns true is told once as 'document', its view change included. One that
  // returns false still tells of the view, as 'window'. The last call sets flags equal to those
  // already there, so nobody hears of it.
  store.edit(() => {
    store.changeView({ flags: [1] });
    return true;
  });
  store.edit(() => {
    store.changeView({ flags: [2] });
    return false;
  });
  store.changeView({ flags: [2] });
  expect(heard.mock.calls).toEqual([['document'], ['window']]);
});

test('an effect stays picked in its own track, until it is gone', () => {
  const { store } = edit;
  const slots = ['reverb', 'delay'].map((id) => ({ id }) as FxSlot);
  const [track] = store.project.tracks;
  // Works on a copy of the track with other slots, so the project stays as it is. Without 'delay'
  // among them the pick falls back to the first slot, 'reverb'.
  const pickedOf = (left: FxSlot[]) =>
    track && pickedFxSlot(store, { ...track, fx: { on: true, slots: left } })?.id;
  openFxFor(store, 'a1');
  pickFxSlot(store, 'delay');
  // Opening the same track again must not lose the pick, while opening a2 further down does.
  openFxFor(store, 'a1');
  expect([pickedOf(slots), pickedOf(slots.slice(0, 1))]).toEqual(['delay', 'reverb']);
  openFxFor(store, 'a2');
  expect(pickedOf(slots)).toBe('reverb');
});
