/*
 * Checks the arithmetic and the choices behind placing things in the preview: guides and snapping,
 * the offset while zooming, which picture a hand takes, and the sizing of drawn boxes. Most tests
 * pass plain numbers in and compare the answer. The tests for grabbing and for undo go through an
 * editor, since they need a project with clips in it.
 */
import { expect, test } from 'vitest';
import { defaultHighlight } from '#shared/types/highlight';
import type { Guide } from '#shared/types/project';
import { defaultShape } from '#shared/types/shape';
import { boxEdgeAt, resizedBox } from '#window/state/ops/drawn/box';
import { commitClipEdit, previewClipEdit } from '#window/state/ops/drawn/clipEdits';
import { drawnEdit } from '#window/state/ops/drawn/docs';
import { addGuide, moveGuide } from '#window/state/ops/picture/guides';
import { grabTargetAt } from '#window/ui/preview/pointer/grabTarget';
import { snapToGuides } from '#window/ui/preview/pointer/snapToGuides';
import { offsetAfterZoom } from '#window/ui/preview/pointer/wheelScale';
import { aClip, anAsset, anEvent } from '../support/documents';
import { newEditor } from '../support/editor';

const guide = (axis: 'h' | 'v', at: number): Guide => ({ id: `${axis} ${at}`, axis, at });

test('new guides take the free places in turn, each axis by itself', () => {
  const guides: Guide[] = [];
  const added = (axis: 'h' | 'v') => addGuide(guides, axis).at;
  // addGuide puts each guide into the array it is given, so every call sees the earlier ones.
  // After seven different places the eighth guide lands on 0.5 again.
  const spots = Array.from({ length: 8 }, () => added('h'));
  expect(spots).toEqual([0.5, 1 / 3, 2 / 3, 0.25, 0.75, 0.1, 0.9, 0.5]);
  expect(added('v')).toBe(0.5);

  // A guide very near a place takes it as well: 0.003 away from 0.5 blocks it, 0.006 does not.
  expect(addGuide([guide('h', 0.503)], 'h').at).toBe(1 / 3);
  expect(addGuide([guide('h', 0.506)], 'h').at).toBe(0.5);
  // This is the live object, and the array below is evaluated in order: 1.7 is held at 1, then
  // moving to 1 again answers false because nothing changes.
  const [first] = guides as [Guide];
  expect([moveGuide(guides, first.id, 1.7), first.at, moveGuide(guides, first.id, 1)]).toEqual([
    true,
    1,
    false,
  ]);
});

// The guides lie at 1080 × 0.5 = 540 and 1920 × 0.25 = 480, with a reach of 8. The middle at 384 +
// 100 = 484 moves by -4; an edge at 548 is still caught, one at 549 is not.
test.each([
  ['an edge', { left: 535, top: 700, width: 300, height: 200 }, { dx: 5, dy: 0, guideIds: ['v 0.5'] }],
  ['the middle', { left: 100, top: 384, width: 300, height: 200 }, { dx: 0, dy: -4, guideIds: ['h 0.25'] }],
  ['exactly in reach', { left: 548, top: 700, width: 300, height: 200 }, { dx: -8, guideIds: ['v 0.5'] }],
  ['nothing in reach', { left: 549, top: 700, width: 300, height: 200 }, { dx: 0, dy: 0, guideIds: [] }],
])('a picture snaps to guides by %s', (_what, box, snap) => {
  expect(snapToGuides(box, [guide('v', 0.5), guide('h', 0.25)], 1080, 1920, 8)).toMatchObject(snap);
});

test('zooming keeps the point under the pointer where it is', () => {
  expect(offsetAfterZoom({ x: 0, y: 0 }, { x: 100, y: 0 }, 2, 1)).toEqual({ x: 50, y: 0 });
  expect(offsetAfterZoom({ x: 7, y: 9 }, { x: 7, y: 9 }, 1, 3)).toEqual({ x: 7, y: 9 });
});

test('hands take the topmost selected picture, else the topmost', () => {
  const edit = newEditor();
  const below = edit.insert('film', 4, 0);
  const above = edit.insert('film', 4, 0);
  const taken = (...ids: string[]) => grabTargetAt(edit.store.project, ids, 1)?.id;
  expect([taken(), taken(below), taken(below, above)]).toEqual([above, below, above]);
  expect(grabTargetAt(edit.store.project, [], 5)).toBeNull();
});

test('a box is taken by its edges and grows on both sides', () => {
  const box = { left: 100, top: 100, width: 200, height: 100 };
  // x and y in turn. The box spans 100 to 300 by 100 to 200, so x = 305 is 5 outside and within
  // the reach of 7.
  const points = [100, 150, 305, 150, 200, 96, 299, 199, 200, 150, 50, 150];
  const edges = [0, 2, 4, 6, 8, 10].map((at) => boxEdgeAt(box, points[at] ?? 0, points[at + 1] ?? 0, 7));
  expect(edges).toEqual(['l', 'r', 't', 'br', '', '']);

  const light = { kind: 'highlight', doc: { ...defaultHighlight(), boxW: 200, boxH: 100 } } as const;
  // Both sides move, so 10 to the right widens by 20. At scale 2 the same 10 counts as 5, and 200
  // shrinks to 190. A highlight stops at 20, while a shape may be 6 high.
  expect(resizedBox(light, 'r', 10, 0, 1)).toEqual({ boxW: 220, boxH: 100 });
  expect(resizedBox(light, 'tl', 10, 10, 2)).toEqual({ boxW: 190, boxH: 90 });
  expect(resizedBox(light, 'b', 0, -500, 1)).toEqual({ boxW: 200, boxH: 20 });
  const line = { kind: 'shape', doc: { ...defaultShape(), boxW: 6000, boxH: 6 } } as const;
  expect(resizedBox(line, 'r', 10, 0, 1)).toEqual({ boxW: 6020, boxH: 6 });
  expect(resizedBox(line, 'b', 0, 2, 1)).toEqual({ boxW: 6000, boxH: 10 });
});

test.each([
  ['highlight', { highlight: true }],
  ['shape', { shape: 'rect' }],
] as const)('sizing a %s is one undo step and ends at its next event', (kind, drawn) => {
  const edit = newEditor();
  const { store } = edit;
  store.project.assets.push(anAsset({ id: kind, kind: 'image', hasAudio: false, ...drawn }));
  const trackId = store.project.tracks[0]?.id ?? '';
  store.project.clips.push(aClip({ id: 'drawn', assetId: kind, trackId, events: [anEvent(5, 1)] }));
  store.notify();
  const before = edit.text();
  const width = () => edit.clip('drawn')[kind]?.boxW;

  edit.playhead(1);
  const box = (boxW: number, boxH: number) => drawnEdit(kind, { boxW, boxH });
  previewClipEdit(store, ['drawn'], 'box', box(300, 300));
  previewClipEdit(store, ['drawn'], 'box', box(320, 310));
  // The two previews and this commit make one undo step together. The 331 asked for is stored as
  // 332, so the width is adjusted on its way in.
  expect(commitClipEdit(store, ['drawn'], 'box', box(331, 312))).toBe(true);
  expect(width()).toBe(332);
  // Playhead 1 lies before the event at 5. The event gets a width of its own, so that the new size
  // ends there.
  const pinned = edit.clip('drawn').events[0]?.params?.boxW;
  expect(pinned).toBeGreaterThan(332);

  // Past the event, the edit goes into the event's params and leaves the clip's own width at 332.
  edit.playhead(7);
  commitClipEdit(store, ['drawn'], 'box', box(100, 100));
  expect([width(), edit.clip('drawn').events[0]?.params?.boxW]).toEqual([332, 100]);
  edit.undo();
  edit.undo();
  expect(edit.text()).toBe(before);
});
