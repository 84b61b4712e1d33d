/*
 * Changes the settings of drawn clips (highlights and shapes) and the motion effects of pictures,
 * and checks where each change lands and how many undo steps it leaves. An edit is previewed while
 * a ruler moves and committed on release, and a commit answers false when nothing differs in the
 * end. Whether a value goes to the clip or to an event depends on the playhead, so tests place it
 * before they edit. Most edits go to the selected clips, and inserting a clip selects it.
 */
import { expect, test } from 'vitest';
import type { DrawnDocs, DrawnKind } from '#shared/types/drawn';
import { defaultHighlight } from '#shared/types/highlight';
import type { ShapeDoc } from '#shared/types/shape';
import { addDrawn } from '#window/state/ops/drawn/add';
import { type ClipEdit, commitClipEdit, previewClipEdit } from '#window/state/ops/drawn/clipEdits';
import { drawnEdit } from '#window/state/ops/drawn/docs';
import { removeAllMotion, setMotionAmount, switchMotion } from '#window/state/ops/drawn/motion';
import { opacityEdit } from '#window/state/ops/drawn/shapeOpacity';
import { addEventAtPlayhead } from '#window/state/ops/events/commands';
import { type Editor, newEditor } from '../support/editor';

const steps = ({ store }: Editor) => store.history.undoStack.length;

/** Answers whether a step is left of it. */
function set<Kind extends DrawnKind>(edit: Editor, kind: Kind, change: Partial<DrawnDocs[Kind]>): boolean {
  return commitClipEdit(edit.store, edit.store.selectedClipIds, 'test', drawnEdit(kind, change));
}

/** A ruler dragged through some values and let go on the last one. */
function drag(edit: Editor, clipIds: readonly string[], ...edits: ClipEdit[]): boolean {
  // All values but the last are previews; only the last can become an undo step. At least one edit
  // has to be passed.
  for (const one of edits.slice(0, -1)) previewClipEdit(edit.store, clipIds, 'test', one);
  return commitClipEdit(edit.store, clipIds, 'test', edits.at(-1) as ClipEdit);
}

test('a dragged ruler is one step, and none when it ends where it began', () => {
  const edit = newEditor();
  const light = edit.insert('highlight', 4);
  const [before, text] = [steps(edit), edit.text()];
  const thickness = (value: number) => drawnEdit('highlight', { thickness: value });
  // The ruler comes back to 10, where the light started, so the previews in between must leave no
  // trace.
  expect(drag(edit, [light], thickness(15), thickness(40), thickness(10))).toBe(false);
  expect([steps(edit), edit.text()]).toEqual([before, text]);

  // Thickness is kept in whole numbers, so 33.4 is stored as 33.
  expect(drag(edit, [light], thickness(15), thickness(33.4))).toBe(true);
  expect([steps(edit), edit.clip(light).highlight]).toEqual([
    before + 1,
    { ...defaultHighlight(), thickness: 33 },
  ]);
  edit.undo();
  expect(edit.text()).toBe(text);
});

test('an edit after an event has started glides there and leaves the rest of the clip as it was', () => {
  const edit = newEditor();
  const box = edit.insert('shape', 10);
  edit.playhead(2);
  addEventAtPlayhead(edit.store);
  // The event starts at 2. At 5 the edits go into the event; at 1, further down, they go to the
  // clip's own settings.
  edit.playhead(5);
  expect(set(edit, 'shape', { corner: 40 })).toBe(true);
  expect(commitClipEdit(edit.store, [box], 'opacity', opacityEdit(0.4))).toBe(true);
  edit.playhead(1);
  set(edit, 'shape', { corner: 10, shadowBlur: 50 });
  const { shape, events, transform } = edit.clip(box);
  expect(shape).toMatchObject({ corner: 10, shadowBlur: 50 });
  // The event keeps 24 for the blur, the value from before the edit at 1. Without it, the new 50
  // would carry on into the part after the event.
  expect(events[0]).toMatchObject({ opacity: 0.4, params: { corner: 40, shadowBlur: 24 } });
  expect(transform.opacity).toBe(1);

  edit.playhead(6);
  edit.cut();
  // The cut selects the right-hand piece, so the colour changes there alone. Colours are stored in
  // small letters.
  const [right = ''] = edit.store.selectedClipIds;
  set(edit, 'shape', { fillColor: '#FF0000' });
  expect([box, right].map((id) => edit.clip(id).shape?.fillColor)).toEqual(['#000000', '#ff0000']);
});

test('speed and look belong to the whole light, wherever the playhead is', () => {
  const edit = newEditor();
  const light = edit.insert('highlight', 10);
  edit.playhead(2);
  addEventAtPlayhead(edit.store);
  edit.playhead(5);
  set(edit, 'highlight', { speed: 2.03, look: 'glow', strength: 20 });
  const { highlight, events } = edit.clip(light);
  // 2.03 snaps to 2.05, a step of 0.05. Speed and look go to the light itself although the
  // playhead is past the event, while strength 20 goes into the event and leaves the light's own
  // 85 alone.
  expect(highlight).toMatchObject({ speed: 2.05, look: 'glow', strength: 85 });
  expect(events[0]?.params).toEqual({ strength: 20 });
});

// Values are brought into their stored form before they are compared: 85.2 becomes 85, which the
// light already has, and capitals in a colour make no difference.
test.each<[string, (edit: Editor) => boolean]>([
  ['the same colour in capitals', (edit) => set(edit, 'highlight', { color: '#FFD84A' })],
  ['what is no colour', (edit) => set(edit, 'highlight', { color: 'red' })],
  ['the value that it has', (edit) => set(edit, 'highlight', { strength: 85.2 })],
  ['a clip of another kind', (edit) => set(edit, 'shape', { corner: 3 })],
  [
    'effects for what can not move',
    (edit) => drag(edit, edit.store.selectedClipIds, switchMotion('glow', true)),
  ],
])('%s changes nothing', (_what, change) => {
  const edit = newEditor();
  edit.insert('highlight', 4);
  const [before, text] = [steps(edit), edit.text()];
  expect(change(edit)).toBe(false);
  expect([steps(edit), edit.text()]).toEqual([before, text]);
});

test('a locked track keeps its shapes, but not its lights, from being set', () => {
  const edit = newEditor();
  edit.insert('shape', 4, 0, 'v1');
  edit.insert('highlight', 4, 4, 'v1');
  edit.store.selectAll();
  for (const track of edit.store.project.tracks) track.locked = true;
  // Both clips are selected and on locked tracks, yet only the shape refuses.
  expect([set(edit, 'shape', { corner: 9 }), set(edit, 'highlight', { strength: 9 })]).toEqual([false, true]);
});

test('effects stack on pictures, keep their settings and leave nothing behind', () => {
  const edit = newEditor();
  const photo = edit.insert('photo', 5);
  const movie = edit.insert('film', 5);
  const run = (...edits: ClipEdit[]) => drag(edit, [photo, movie], ...edits);
  run(switchMotion('pulse', true));
  // Setting the speed of an effect that is not yet on switches it on, here with an amount of 25,
  // and pulse stays as it was. The film is in the same run but takes no effects.
  run(setMotionAmount('spin', 'speed', 1.5), setMotionAmount('spin', 'speed', 2.03));
  expect([edit.clip(photo).motion, edit.clip(movie).motion]).toEqual([
    { pulse: { amount: 40, speed: 1 }, spin: { amount: 25, speed: 2.05 } },
    undefined,
  ]);
  expect(run(switchMotion('pulse', true))).toBe(false);
  run(removeAllMotion);
  // Removing the last effect drops the whole `motion` field, so a second removal finds nothing to
  // change.
  expect([edit.clip(photo).motion, run(removeAllMotion)]).toEqual([undefined, false]);
});

test('new lights and shapes lie over the picture, each kind from one entry of the bin', () => {
  const edit = newEditor();
  // The film lies on the upper video track. The free track below it would hide a light, so a new
  // track has to be made on top.
  edit.insert('film', 10, 0, 'v2');
  const before = edit.text();
  const { store } = edit;
  const trackOf = (clipId: string | null) => store.getTrack(edit.clip(clipId ?? '').trackId)?.name;
  // Without a picture file and without an earlier entry in the bin, nothing can be added.
  expect(addDrawn(store, 'highlight', null, 1)).toBeNull();
  const light = addDrawn(store, 'highlight', '/data/light.png', 1);
  expect([trackOf(light), store.project.tracks[0]?.name, store.selectedClipIds]).toEqual([
    'Video 3',
    'Video 3',
    [light],
  ]);
  // Now the entry exists, so no file is needed. The track is free at 6 and is used again.
  expect(trackOf(addDrawn(store, 'highlight', null, 6))).toBe('Video 3');
  // The boxes at 0 and 5 fit on one track; the one at 2 would overlap there and gets a second.
  const boxes = [0, 5, 2].map((atSec) => trackOf(addDrawn(store, 'shape', '/data/box.png', atSec)));
  expect(boxes).toEqual(['Shapes', 'Shapes', 'Shapes 2']);
  expect(store.project.assets.map(({ name }) => name).slice(1)).toEqual(['Highlight', 'Rectangle']);
  const [box] = store.selectedClips();
  expect(box?.shape).toMatchObject<Partial<ShapeDoc>>({ boxW: 540, boxH: 194 });
  // Two lights and three boxes, one undo step each, including the tracks and bin entries made for
  // them. The refused first try left none.
  for (let step = 0; step < 5; step += 1) edit.undo();
  expect(edit.text()).toBe(before);
});
