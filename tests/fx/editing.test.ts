/*
 * Edits the effects of a track through commands on the store and checks what follows: the slots,
 * the undo steps, the key that stands for the track's sound, and the rendered sound that is
 * played. A command answers null or false when it changed nothing. FxStems follows the store, asks
 * fxRender for the sound of a track with effects and gives up a render that a newer edit has
 * outdated. The tests move time on themselves with editor.time.pass.
 */
import { expect, test } from 'vitest';
import type { Velloc } from '#shared/bridge';
import { buildExportPlan } from '#shared/export/exportPlan';
import { liveSlots } from '#shared/fx/liveSlots';
import { stemKey } from '#shared/fx/stemKey';
import { FxStems } from '#window/state/fxStems';
import {
  addTrackFx,
  moveTrackFx,
  removeTrackFx,
  resetTrackFx,
  setTrackFxChainOn,
  setTrackFxOn,
  setTrackFxState,
} from '#window/state/ops/sound/fxCommands';
import { type Editor, newEditor } from '../support/editor';
import { testSlot } from '../support/testPlugin';

const { plugin } = testSlot('/', 'gain', 0.5);

const trackOf = ({ store }: Editor, id = 'a1') => store.getTrack(id) ?? expect.unreachable();
const slotsOf = (editor: Editor) => trackOf(editor).fx?.slots ?? [];

test('a chain takes eight effects in their order, and each edit is one step of undo', () => {
  const editor = newEditor();
  const { store } = editor;
  expect(addTrackFx(store, 'v1', plugin)).toBeNull();
  const ids = Array.from({ length: 9 }, () => addTrackFx(store, 'a1', plugin));
  expect(ids[8]).toBeNull();
  expect(slotsOf(editor).map(({ id }) => id)).toEqual(ids.slice(0, 8));

  const [first = '', second] = ids as string[];
  expect(moveTrackFx(store, 'a1', first, -1)).toBe(false);
  expect(moveTrackFx(store, 'a1', first, 1)).toBe(true);
  expect(slotsOf(editor)[0]?.id).toBe(second);
  expect(setTrackFxState(store, 'a1', first, 'QQ==', '')).toBe(true);
  expect(setTrackFxState(store, 'a1', first, 'QQ==', '')).toBe(false);
  // The repeated settings made no step of their own, so one undo takes back the first change of
  // settings and leaves the move before it in place.
  editor.undo();
  expect(slotsOf(editor)[1]).toMatchObject({ id: first, component: '' });
  expect(resetTrackFx(store, 'a1', first)).toBe(false);

  for (const id of ids.slice(0, 8) as string[]) removeTrackFx(store, 'a1', id);
  // Removing the last slot takes the whole fx field away, and one undo brings back just that slot.
  expect(trackOf(editor)).not.toHaveProperty('fx');
  editor.undo();
  expect(slotsOf(editor)).toHaveLength(1);
});

test('what is switched off keeps its place and is not heard; a new effect is', () => {
  const editor = newEditor();
  const { store } = editor;
  const first = addTrackFx(store, 'a1', plugin) ?? '';
  setTrackFxOn(store, 'a1', first, false);
  expect(setTrackFxOn(store, 'a1', first, false)).toBe(false);
  expect(liveSlots(trackOf(editor).fx)).toEqual([]);
  setTrackFxChainOn(store, 'a1', false);
  const second = addTrackFx(store, 'a1', plugin);
  // Adding an effect switches the chain on again, while the first effect stays off by its own
  // switch.
  expect(liveSlots(trackOf(editor).fx).map(({ id }) => id)).toEqual([second]);
});

test('only what shapes the sound of a track has it rendered anew', () => {
  const editor = newEditor();
  const { store } = editor;
  editor.insert('song', 10);
  const [clip] = store.clipsOnTrack('a1');
  const other = editor.insert('song', 5, 0, 'a2');
  const slotId = addTrackFx(store, 'a1', plugin) ?? '';
  // Builds the plan anew at each call, so the key follows the edits made up to then.
  const key = () => stemKey(buildExportPlan(store.project), trackOf(editor));
  const keys = [key()];
  store.edit(() => Boolean(Object.assign(editor.clip(other), { volume: 0.5 })));
  expect(key()).toBe(keys[0]);
  store.edit(() => Boolean(Object.assign(clip ?? {}, { volume: 0.5 })));
  keys.push(key());
  setTrackFxState(store, 'a1', slotId, 'QQ==', '');
  keys.push(key());
  // One key from the start, one after the volume and one after the settings of the effect.
  expect(new Set(keys).size).toBe(3);
  setTrackFxOn(store, 'a1', slotId, false);
  // The track's only effect is off, so there is nothing left to render.
  expect(key()).toBeNull();
});

test('of ten turns of a knob only the last is rendered to its end, and then played', async () => {
  const asked: string[] = [];
  const givenUp: string[] = [];
  // Each render replaces this, so calling it answers the last one asked for. The earlier ones stay
  // unanswered, as if still at work.
  let finish = (_path: string) => {};
  const editor = newEditor({
    fxRender: (project) => {
      const key =
        stemKey(
          buildExportPlan(project),
          project.tracks.find(({ id }) => id === 'a1') ?? expect.unreachable(),
        ) ?? '';
      asked.push(key);
      return new Promise((resolve) => {
        finish = (path) => resolve({ ok: true, key, path });
      });
    },
    fxGiveUp: async (key) => void givenUp.push(key),
    onFxRenderProgress: () => () => {},
  } satisfies Partial<Velloc>);
  const { store } = editor;
  const stems = new FxStems(store);
  editor.insert('song', 10);
  const slotId = addTrackFx(store, 'a1', plugin) ?? '';
  for (let turn = 0; turn < 10; turn += 1) {
    // The settings have to differ at each turn, since the same ones again would be no edit.
    setTrackFxState(store, 'a1', slotId, `QQ${turn}=`, '');
    await editor.time.pass(500);
  }
  expect(givenUp).toEqual(asked.slice(0, -1));
  expect(stems.playedAsStems().size).toBe(0);
  finish('/stem.wav');
  // No time goes by, but the answer of the render gets its chance to arrive.
  await editor.time.pass(0);
  expect([...stems.playedAsStems()]).toEqual([['a1', '/stem.wav']]);
  expect(stems.statusOf(trackOf(editor)).kind).toBe('ready');
});

test('effects that an undo brings back are heard, also when their sound was cleared away meanwhile', async () => {
  const asked: (string | undefined)[] = [];
  const editor = newEditor({
    fxRender: async (project) => {
      const slot = project.tracks.find(({ id }) => id === 'a1')?.fx?.slots[0];
      asked.push(slot?.component);
      // The path carries the settings it was rendered with, so the played path shows which state
      // is heard.
      return { ok: true, key: '', path: `/${slot?.component}.wav` };
    },
    onFxRenderProgress: () => () => {},
  } satisfies Partial<Velloc>);
  const { store } = editor;
  const stems = new FxStems(store);
  editor.insert('song', 10);
  const slotId = addTrackFx(store, 'a1', plugin) ?? '';
  for (const state of ['QQ==', 'Qg==']) {
    setTrackFxState(store, 'a1', slotId, state, '');
    await editor.time.pass(500);
  }
  editor.undo();
  await editor.time.pass(500);
  expect(asked).toEqual(['QQ==', 'Qg==', 'QQ==']);

  // The first report has the sound rendered anew, which is the fourth request. A second report for
  // the same settings asks for nothing more and ends as failed, so a sound that can't be played is
  // not rendered over and over.
  stems.reportUnplayable('a1');
  await editor.time.pass(500);
  expect([asked.length, ...stems.playedAsStems()]).toEqual([4, ['a1', '/QQ==.wav']]);
  stems.reportUnplayable('a1');
  await editor.time.pass(500);
  expect([asked.length, stems.statusOf(trackOf(editor)).kind]).toEqual([4, 'failed']);
});
