/*
 * Holds the preview and the exported film to the same tint arithmetic. Expected colours come from
 * applyTint, the preview is read from the running program, and the film is made by the export and
 * measured. The folder, the photo in it and the program are shared by the tests, so the folder is
 * made first and removed last.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Rgb } from '#shared/grade/rgb';
import { applyTint, tintMatrix } from '#shared/tint/tintMath';
import { neutralLook, newTintTrack, TINT_AMOUNTS, TINT_LIMITS, type TintLook } from '#shared/types/tint';
import { apart, exported, makePatches, patchColors, patchEdit, shown } from '../grade/patches';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';
import { type RunningProgram, startProgram } from '../support/program';

let folder: string;
let program: RunningProgram;
let photo: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  ({ photo } = await makePatches(folder));
  program = await startProgram();
});
afterAll(async () => {
  await program.stop();
  await rm(folder, { recursive: true });
});

/**
 * Both limits of each amount are tried. A limit of 0 is left out because it changes nothing, so an
 * amount from 0 to 100 gives one case.
 */
const ends = TINT_AMOUNTS.flatMap((amount) => {
  const { min, max } = TINT_LIMITS[amount];
  return [min, max].filter((value) => value !== 0).map((value): [string, number] => [amount, value]);
});

test.each(ends)('%s at %i looks the same in the preview and in an export', async (amount, value) => {
  const look: TintLook = { ...neutralLook(), fillColor: '#3c78b4', [amount]: value };
  const edit = patchEdit(photo, 'image');
  edit.tint = { ...newTintTrack(), base: look };
  const colors = patchColors(1).map((part) => part / 255);
  // The colours lie in one flat list, so every third index starts a colour. They go through the
  // matrix as 0 to 1 and are compared on the scale of 255.
  const wanted = colors.flatMap((_, at) =>
    at % 3 ? [] : applyTint(tintMatrix(look), colors.slice(at, at + 3) as Rgb).map((part) => part * 255),
  );
  await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(3);
  // A look that strengthens colours does so with the rounding of the 8 bits that films keep for each.
  expect(apart(await exported(edit, folder), wanted)).toBeLessThanOrEqual(value === 100 ? 7 : 3);
});

test('events show at their frames, also in an edit that is written in many pieces', async () => {
  const CLIPS = 100;
  const project = aProject();
  project.canvas = { ...project.canvas, width: 64, height: 64 };
  const path = join(folder, 'grey.png');
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=0xc8c8c8:s=64x64', '-frames:v', '1', path]);
  project.assets.push(anAsset({ id: 'grey', path, kind: 'image', width: 64, height: 64 }));
  // A hundred clips of 0.1 s fill 10 s, which is 300 frames at 30 a second.
  for (let at = 0; at < CLIPS; at++) {
    project.clips.push(aClip({ assetId: 'grey', timelineStartSec: at / 10, sourceOutSec: 0.1 }));
  }
  const black = { ...neutralLook(), fill: 100 };
  project.tint = {
    ...newTintTrack(),
    events: [
      { id: 'out', atSec: 2, durSec: 1, ease: 'linear', look: black },
      { id: 'in', atSec: 7, durSec: 0.1, ease: 'linear', look: neutralLook() },
    ],
  };
  const outputPath = join(folder, 'pieces.mp4');
  const { status } = await newExportRunner().start(project, { outputPath, crf: 5 }, () => {});
  expect(status).toBe('done');
  // Scaling to a single grey pixel leaves one byte a frame, so the length of the output is also
  // the frame count.
  const filter = 'scale=1:1:in_color_matrix=bt709,format=gray';
  const greys = [...(await runFfmpeg(['-i', outputPath, '-vf', filter, '-f', 'rawvideo', 'pipe:1']))];
  // Rounding is needed because a product such as 7.1 * 30 may miss the whole number, and a
  // fractional index finds nothing.
  const at = (sec: number) => greys[Math.round(sec * 30)] as number;
  expect(greys).toHaveLength(300);
  for (const [sec, grey] of [
    [1.9, 200],
    [2.5, 100],
    [3, 0],
    [6.9, 0],
    [7.1, 200],
    [9.9, 200],
  ] as const) {
    expect(Math.abs(at(sec) - grey), `${sec} s`).toBeLessThanOrEqual(3);
  }
});
