import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DragLoop } from '#window/parts/dragLoop';
import { dropFirstFlag } from '#window/state/ops/marks/flags';
import { type Editor, newEditor } from '../support/editor';

/** A surface with a pointer that presses, moves and lets go, and a tool that moves a clip by whole seconds. */
class Surface extends EventTarget {
  setPointerCapture(): void {}
  releasePointerCapture(): void {}
  hasPointerCapture(): boolean {
    return false;
  }
}

/**
 * A plain Event with the needed fields added. The buttons default to one held; 0 means none is.
 */
const pointer = (type: string, x: number, buttons = 1) =>
  Object.assign(new Event(type), { clientX: x, pointerId: 1, buttons }) as unknown as PointerEvent;

let edit: Editor;
let surface: Surface;
let heard: string[];
let clipId: string;

beforeEach(() => {
  // Escape is sent to window, so one has to exist before the loop is made.
  vi.stubGlobal('window', new EventTarget());
  edit = newEditor();
  surface = new Surface();
  heard = [];
  clipId = edit.insert('film', 4, 0);
  const { store } = edit;
  const loop = new DragLoop(
    surface as unknown as HTMLElement,
    store,
    ({ clientX }) => ({ x: clientX, y: 0 }),
    () => heard.push('end'),
  );
  const tool = {
    edits: true as const,
    threshold: 'x' as const,
    onMove(x: number) {
      // The change goes through the store's gesture, which is what lets Escape and undo treat the
      // whole drag as one.
      store.gesture.edit('move', () => {
        edit.clip(clipId).timelineStartSec = x;
        return true;
      });
    },
    onUp: (x: number) => heard.push(`up at ${x}`),
    onClick: () => heard.push('click'),
    onCancel: () => heard.push('cancel'),
  };
  loop.hold(tool, pointer('pointerdown', 0));
});

afterEach(() => vi.unstubAllGlobals());

const pressEscape = () => window.dispatchEvent(Object.assign(new Event('keydown'), { key: 'Escape' }));
const move = (x: number, buttons = 1) => surface.dispatchEvent(pointer('pointermove', x, buttons));
const start = () => edit.clip(clipId).timelineStartSec;

test('a second finger neither moves nor drops what the first one holds', () => {
  const second = { pointerId: 2 };
  surface.dispatchEvent(Object.assign(pointer('pointermove', 9), second));
  surface.dispatchEvent(Object.assign(pointer('pointerup', 9, 0), second));
  move(5);
  expect([start(), heard]).toEqual([5, []]);
});

test('a press that hardly moved is a click and no edit', () => {
  // Three pixels stay below the threshold, while the 5 of the test above pass it.
  move(3);
  surface.dispatchEvent(pointer('pointerup', 3, 0));
  expect([start(), heard]).toEqual([0, ['click', 'end']]);
});

test('Escape takes the drag back, and neither undo nor redo knows of it', () => {
  move(9);
  expect(start()).toBe(9);
  pressEscape();
  move(20);
  expect([start(), heard, edit.redo()]).toEqual([0, ['cancel', 'end'], false]);
  // This undo removes the clip itself, as its insertion is the last step left; the dropped drag
  // added none.
  edit.undo();
  expect(edit.store.project.clips).toEqual([]);
});

test.each([
  ['before it has moved', 0, ['end']],
  ['in the middle of it', 9, ['up at 9', 'end']],
])('an edit by key lets go of what is held, %s, and is a step of its own', (_when, x, told) => {
  // At 0 the press has not become a drag, so only the end is heard. At 9 the drag is finished
  // first, and the undo below takes back the new track but leaves the clip at 9.
  move(x);
  edit.store.addTrack('video');
  move(20);
  pressEscape();
  expect([start(), edit.store.project.tracks.length, heard]).toEqual([x, 5, told]);
  edit.undo();
  expect([start(), edit.store.project.tracks.length]).toEqual([x, 4]);
});

test('a flag lets go of what is held, which would take it back with its next move', () => {
  const { store } = edit;
  move(9);
  edit.playhead(2);
  dropFirstFlag(store);
  move(20);
  expect([start(), store.view.flags, heard]).toEqual([9, [2], ['up at 9', 'end']]);
});

test('undoing under a drag takes the drag back', () => {
  move(9);
  edit.undo();
  move(20);
  // The tool still hears that it was let go at 9; only then is the finished drag undone, and the
  // later move to 20 finds nothing held.
  expect([start(), heard]).toEqual([0, ['up at 9', 'end']]);
});

test.each([
  ['a lost pointer', () => surface.dispatchEvent(pointer('lostpointercapture', 0, 0))],
  ['a button let go elsewhere', () => move(9, 0)],
])('%s ends the drag where it was', (_what, lose) => {
  move(9);
  lose();
  move(20);
  expect([start(), heard]).toEqual([9, ['up at 9', 'end']]);
});
