/*
 * Compares one set of colour patches across three ways to key them: the preview of a running
 * program, an export, and keyPixels called directly. The direct result is blended over the canvas
 * colour by hand, since the other two show the finished picture. One folder and one program serve
 * all tests; the last test starts a second program for the graphics card. Small differences are
 * allowed, and the limits vary with the pair compared.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { bakeKeyLut } from '#shared/key/chromaKeyMath';
import { keyPixels } from '#shared/key/keyPixels';
import { type ChromaKey, defaultChromaKey } from '#shared/types/key';
import type { Project } from '#shared/types/project';
import { useGraphicsCard } from '../grade/painter';
import { apart, exported, makePatches, patchColors, patchEdit, shown } from '../grade/patches';
import { type RunningProgram, startProgram } from '../support/program';

// A key looks the same in the preview, in pixels that the program keys itself and in an export.

const BEHIND = [60, 80, 160];

let folder: string;
let program: RunningProgram;
let photo: string;
let film: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  ({ photo, film } = await makePatches(folder));
  program = await startProgram();
});
afterAll(async () => {
  // The program is stopped before the folder with its media is deleted.
  await program.stop();
  await rm(folder, { recursive: true });
});

const green = defaultChromaKey('#10b040');
const keys: [string, ChromaKey][] = [
  ['green', green],
  ['all but the purest green', { ...green, tolerance: 90, softness: 60, spill: 100 }],
  ['hard cuts', { ...green, softness: 0 }],
  ['darkness', { ...green, color: '#101010', mode: 'luma', tolerance: 20, softness: 60 }],
];

function editWith(path: string, kind: 'image' | 'video', key: ChromaKey): Project {
  const project = patchEdit(path, kind);
  project.canvas.backgroundColor = '#3c50a0';
  for (const clip of project.clips) clip.key = key;
  return project;
}

/** The patches of a photo or film, keyed as the program keys pixels by itself, over the canvas. */
function keyedPatches(key: ChromaKey, colors = patchColors(1)): number[] {
  const count = colors.length / 3;
  const data = new Uint8ClampedArray(count * 4);
  // Three numbers per patch become one opaque pixel in a row that is one pixel high.
  for (let at = 0; at < count; at++) data.set([...colors.slice(at * 3, at * 3 + 3), 255], at * 4);
  const keyed = keyPixels(bakeKeyLut(key), null, { data, width: count, height: 1 });
  return colors.map((_, at) => {
    const pixel = Math.floor(at / 3) * 4;
    const kept = (keyed[pixel + 3] as number) / 255;
    // A red of 200 that is kept by 0.2 over the 60 behind it gives 200 * 0.2 + 60 * 0.8 = 88.
    return Math.round((keyed[pixel + (at % 3)] as number) * kept + (BEHIND[at % 3] as number) * (1 - kept));
  });
}

test.each(keys)('a photo that is keyed by %s', async (_, key) => {
  const edit = editWith(photo, 'image', key);
  const wanted = keyedPatches(key);
  // The preview may still show an earlier picture, so it is asked again until it matches.
  await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(3);
  expect(apart(await exported(edit, folder), wanted)).toBeLessThanOrEqual(3);
});

test('a film', async () => {
  const key = { ...green, tolerance: 60, softness: 60 };
  const edit = editWith(film, 'video', key);
  const wanted = await exported(edit, folder);
  // The export is held against the computed colours, and then serves as the measure for the
  // preview.
  expect(apart(wanted, keyedPatches(key, patchColors(0.4)))).toBeLessThanOrEqual(4);
  await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(6);
});

test('a graphics card keys the same colours, edges and all', async () => {
  await using drawn = await startProgram();
  await useGraphicsCard(drawn.page);
  // keyedPatches passes no edge amounts, so here the export is the reference for both programs.
  for (const edge of [{}, { choke: 3, core: 4 }]) {
    const edit = editWith(photo, 'image', { ...green, ...edge });
    const wanted = await exported(edit, folder);
    await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(3);
    await expect.poll(async () => apart(await shown(edit, drawn), wanted)).toBeLessThanOrEqual(3);
  }
});
