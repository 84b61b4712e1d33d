/*
 * Compares the colours of tagged films along three paths: the export, a copied frame and the
 * preview of two running windows. For each case a film of colour patches is encoded with the given
 * tags, placed in an edit and exported, and the export then serves as the measure for the other
 * paths. The windows are started once and shared by the tests, so an edit loaded by one test stays
 * in them until the next is loaded.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { renderFrame } from '#main/export/renderFrame';
import { fillGrade } from '#shared/grade/cleanGrade';
import type { ColorGrade } from '#shared/types/grade';
import { type ChromaKey, defaultChromaKey } from '#shared/types/key';
import { anEvent } from '../support/documents';
import { withGraphicsCard } from '../support/graphicsCard';
import { type RunningProgram, startProgram } from '../support/program';
import { exported, makeTaggedFilm, meanApart, patchEdit, patchesIn, shown } from './patches';

// What a film says of its colours counts everywhere alike: in windows with and without a graphics card, in copied
// frames and in exports.

let folder: string;
let windows: readonly RunningProgram[];
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  // The order matters: the second window is the one with a graphics card, and the first test picks
  // it by its index.
  windows = await Promise.all([startProgram(), startProgram(await withGraphicsCard(folder))]);
});
// The windows are stopped before the folder is deleted, since they may still be reading films from
// it.
afterAll(async () => {
  await Promise.all(windows.map((window) => window.stop()));
  await rm(folder, { recursive: true });
});

/**
 * All three encoders run without loss or close to it, so a difference between the patches comes
 * from how colours are handled and not from compression.
 */
const X264 = '-c:v libx264 -qp 1';
const X265 = '-c:v libx265 -x265-params log-level=none:qp=4';
const VP9 = '-c:v libvpx-vp9 -lossless 1 -cpu-used 8';
const graded = { grade: { shadows: 40, vibrance: 20 }, events: [anEvent(0, 1, { x: 0.01 })] };
const keyed = { key: { ...defaultChromaKey('#00ff00'), tolerance: 10, softness: 10 } };
const log = { grade: { camera: 'apple-log' as const } };

/**
 * What a case adds to the plain edit. A field left out means no grade, no key, no events, or the
 * film maker's own default strength.
 */
interface Look {
  /** How strong the film's colours are. */
  readonly strength?: number;
  readonly grade?: Partial<ColorGrade>;
  readonly key?: ChromaKey;
  readonly events?: ReturnType<typeof anEvent>[];
}

// The first film of a window has to wait longest for what its colours need.
test('a film of older television comes into sight in its right colours', async () => {
  const path = await makeTaggedFilm(folder, 'yuv420p bt470bg bt470bg bt709', `${X264} .mp4`);
  const edit = patchEdit(path, 'video');
  // The observer is in place before the project is loaded, or the moment the layer appears could
  // be missed. The promise keeps the filters of the first time a layer is fully opaque; later
  // changes cannot alter it. A layer shown first and corrected afterwards would therefore fail.
  const filters = await windows[1]?.page.evaluate(`new Promise((resolve) => {
    new MutationObserver(() => {
      const seen = [...document.querySelectorAll('.preview-layer')].filter(({ style }) => style.opacity === '1');
      if (seen.length > 0) resolve(seen.map((layer) => layer.querySelector('video').style.filter));
    }).observe(document.body, { subtree: true, attributeFilter: ['style'] });
    vellocDebug.store.loadProject(${JSON.stringify(edit)}, null);
  })`);
  expect(filters).toEqual([expect.stringContaining('url')]);
});

test.each<[string, string, string, Look]>([
  ['strong colours of BT.601', 'yuv420p smpte170m smpte170m smpte170m', `${X264} .mp4`, { strength: 1 }],
  ['P3', 'yuv420p bt709 smpte432 bt709', `${X264} .mp4`, {}],
  ['the curve of old television, graded', 'yuv420p bt709 bt709 gamma28', `${X264} .mp4`, graded],
  ['HLG in 8 bits', 'yuv420p bt2020nc bt2020 arib-std-b67', `${X264} .mp4`, {}],
  ['HLG in 10 bits, graded', 'yuv420p10le bt2020nc bt2020 arib-std-b67', `${VP9} .webm`, graded],
  ['PQ in 10 bits, keyed', 'yuv420p10le bt2020nc bt2020 smpte2084', `${VP9} .webm`, keyed],
  ['PQ in 8 bits, keyed', 'yuv420p bt2020nc bt2020 smpte2084', `${X264} .mp4`, keyed],
  ["BT.2020 under a camera's curve", 'yuv420p bt2020nc bt2020 bt709', `${X264} .mp4`, log],
  ['BT.2020 that only copies can show', 'yuv420p10le bt2020nc bt2020 bt2020-10', `${X265} .mp4`, {}],
])('a film with %s', async (_, tags, codec, { strength, grade, key, events = [] }) => {
  const path = await makeTaggedFilm(folder, tags, codec, strength);
  const edit = patchEdit(path, 'video');
  for (const clip of edit.clips) Object.assign(clip, { events, key });
  // Only the track v1 is graded, and only if the case has a grade.
  for (const track of edit.tracks) if (track.id === 'v1' && grade) track.grade = fillGrade(grade);
  const wanted = await exported(edit, folder);
  expect(meanApart(await patchesIn(await renderFrame(edit, 0, [])), wanted)).toBeLessThan(4);
  // A window loads and draws in its own time, so its patches are read again and again until they
  // come close enough or 20 seconds are over. The copied frame above is finished when its promise
  // resolves and is compared once.
  for (const window of windows) {
    await expect
      .poll(async () => meanApart(await shown(edit, window), wanted), { timeout: 20_000 })
      .toBeLessThan(4);
  }
});
