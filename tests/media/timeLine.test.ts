/*
 * Checks that the page, the export and the drawn waveform agree on which moment of a file is seen
 * or heard. Ten short pieces of each timed file are laid in a row and exported, and the same
 * moments are asked of the player in the page. Pictures are compared by the frame numbers in them.
 * Sounds are reduced to loudness per hundredth of a second, and the shift that best matches the
 * film's known levels tells how late they are. The concurrent tests share one program and one
 * temporary folder, so both are removed after the last of them.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readyPlan } from '#main/export/readyPlan';
import { probeMedia } from '#main/media/probe';
import { Waveforms } from '#main/media/waveform';
import type { Velloc } from '#shared/bridge';
import { buildExportPlan } from '#shared/export/exportPlan';
import { playedSourceAt } from '#shared/speed/sampledSpeed';
import type { ReadyPlan } from '#shared/types/exportPlan';
import type { Clip } from '#shared/types/project';
import { renderPicture, renderSound } from '../export/render';
import { aClip, anAsset, aProject } from '../support/documents';
import { frameNumbers } from '../support/frameNumber';
import { playedPath } from '../support/playedPath';
import { type RunningProgram, startProgram } from '../support/program';
import { REAL_TIME } from '../support/realTime';
import { FILM_SEC, levelAt, TIMED_FILES, type TimedFile } from '../support/timedFiles';
import { picturesAt, soundsAt } from './player';

let folder: string;
let program: RunningProgram;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  program = await startProgram();
});
afterAll(async () => {
  await program.stop();
  await rm(folder, { recursive: true });
});

/** In the page. */
declare const velloc: Velloc;

const FPS = 30;
/**
 * Length on the timeline, not in the file: 0.4 seconds are 12 frames, so the frames looked at, up
 * to 10, stay inside their piece. At speed 2 a piece uses 0.8 seconds of its file, such as 2.65 to
 * 3.45.
 */
const PIECE_SEC = 0.4;
/** Where the pieces of the edit begin in their file, and how fast they play. */
const PIECES: readonly (readonly [inSec: number, speed: number])[] = [
  [0, 1],
  [2.35, 1],
  [0.45, 1],
  // A second after the start, 29.97 pictures a second are late by a millisecond.
  [1, 1],
  [3.35, 0.5],
  [6.15, 1],
  [1.15, 1],
  [4.55, 1],
  [2.65, 2],
  [5.75, 1],
];
/** Frames of each piece. */
const LOOKED_AT = [0, 4, 10];
/** The player's sound takes as long as it lasts. */
const LISTENED_TO = [0, 2.35, 4.55, 6.15, 1.15];

test.concurrent.for(TIMED_FILES)('$name is seen and heard alike everywhere', REAL_TIME, async (file) => {
  const path = await file.path();
  const asset = anAsset({ id: 'file', ...(await probeMedia(path)) });
  // A file may begin later than the film it was made from, and its length is then shorter by
  // startSec.
  expect(Math.abs(asset.durationSec - (FILM_SEC - file.startSec))).toBeLessThan(0.1);
  // A file without pictures gets sound pieces only; the picture comparison below then compares two
  // empty lists.
  const [shown, heard] = [file.hasPictures ? piecesOn('v1') : [], piecesOn('a1')];
  const project = { ...aProject([...shown, ...heard]), assets: [asset] };
  Object.assign(project.canvas, { width: 160, height: 96 });
  const plan = await readyPlan(buildExportPlan(project), folder, new AbortController().signal);
  const played = await playedPath(program.page, path);

  // The second piece starts at 0.4, so its moments are 0.4, 0.533 and 0.733, which are the
  // exported frames 12, 16 and 22.
  const moments = shown.flatMap((clip) => LOOKED_AT.map((at) => clip.timelineStartSec + at / FPS));
  const exported = shown.length > 0 ? await framesOf(plan) : [];
  const sourceSecs = moments.map((sec) => sourceSecAt(shown, sec));
  const previewed = await picturesAt(program.page, played, sourceSecs);
  // Rounding removes floating-point noise, so that a product just below 16 does not pick frame 15.
  expect(previewed).toEqual(moments.map((sec) => exported[Math.round(sec * FPS)]));

  const mix = await renderSound(plan);
  const { peaks } = await new Waveforms(folder).getWaveform(path);
  // Both the sound and the drawn peaks are measured against the film, and the difference counts.
  // There are 100 peaks a second in file time: a piece from 2.65 at speed 2 takes peaks 265 to
  // 345. The drawn part is therefore measured without the speed. An unmatched side is Infinity,
  // which fails the limits below.
  const offDrawnMs = (levels: readonly number[], inSec: number, speed = 1) => {
    const drawn = peaks.slice(Math.round(inSec * 100), Math.round((inSec + PIECE_SEC * speed) * 100));
    return Math.abs(lateMs(file, levels, inSec, speed) - lateMs(file, drawn, inSec));
  };
  for (const { timelineStartSec, sourceInSec, speed } of heard) {
    // The mix has 48000 samples a second in two interleaved channels, so a piece that starts at
    // 0.4 begins at index 38400.
    const [from = 0, to] = [timelineStartSec, timelineStartSec + PIECE_SEC].map((sec) =>
      Math.round(sec * 96000),
    );
    expect(offDrawnMs(loudness(mix.subarray(from, to), 2), sourceInSec, speed)).toBeLessThanOrEqual(20);
  }
  // For a film the page is asked for its sound as a path of its own; a pure sound file is played
  // as it is.
  const soundPath = file.hasPictures ? await soundAlone(path) : played;
  const listened = await soundsAt(program.page, soundPath, LISTENED_TO);
  // Sorted, so that index 5 >> 1 = 2 is the median and the last one is the worst. The player's
  // timing may wobble: the median has to keep to 20 ms, while single outliers may reach 60.
  const offMs = listened.map(({ sec, samples }) => offDrawnMs(loudness(samples), sec)).sort((a, b) => a - b);
  expect(offMs[LISTENED_TO.length >> 1]).toBeLessThanOrEqual(20);
  expect(offMs.at(-1)).toBeLessThanOrEqual(60);
});

function soundAlone(path: string): Promise<string> {
  // The function runs in the page and can't see variables of this process, so the path is handed
  // over as an argument.
  return program.page.evaluate((path) => velloc.getFilmSound(path), path);
}

/** One after another. */
function piecesOn(trackId: string): Clip[] {
  // Speed changes how much of the file is used, not the place on the timeline: the fifth piece,
  // [3.35, 0.5], plays 3.35 to 3.55 from 1.6 to 2.
  return PIECES.map(([sourceInSec, speed], index) => {
    const sourceOutSec = sourceInSec + PIECE_SEC * speed;
    const timelineStartSec = index * PIECE_SEC;
    return aClip({ assetId: 'file', trackId, timelineStartSec, sourceInSec, sourceOutSec, speed });
  });
}

function sourceSecAt(clips: readonly Clip[], sec: number): number {
  // Needs clips in order of time. On a boundary the later clip wins, as its start equals the
  // moment asked for. The cast holds because the first piece starts at 0.
  const clip = clips.findLast(({ timelineStartSec }) => timelineStartSec <= sec) as Clip;
  return playedSourceAt(clip, sec);
}

async function framesOf(plan: ReadyPlan): Promise<(number | null)[]> {
  // FFV1 is lossless, so encoding can't blur the numbers in the frames.
  const output = ['-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
  return await frameNumbers(await renderPicture(plan, output, { workingFolder: folder }));
}

/** The height of the waves in every hundredth of a second. */
function loudness(samples: Float32Array, channels = 1): number[] {
  // With two channels a block is 960 values, and the louder channel counts. A rest shorter than a
  // block is dropped.
  const size = 480 * channels;
  return Array.from({ length: Math.floor(samples.length / size) }, (_, at) =>
    samples.subarray(at * size, (at + 1) * size).reduce((most, value) => Math.max(most, Math.abs(value)), 0),
  );
}

/** How much later than in the film this loudness is heard; 0 for silence in its place, infinite for any other. */
function lateMs({ startSec, heard }: TimedFile, levels: readonly number[], inSec: number, speed = 1): number {
  const level = (sec: number) => (heard.some(([from, to]) => from <= sec && sec < to) ? levelAt(sec) : 0);
  // Takes the level at the middle of each hundredth. A positive lateSec looks further back in the
  // film, since late sound comes from an earlier moment.
  const filmLevels = (lateSec: number) =>
    levels.map((_, at) => level(startSec + inSec + (at + 0.5) * 0.01 * speed - lateSec));
  // Silence has no shape to match, so it is right only where the film, unshifted, is silent too.
  // This also catches an empty list before likeness would divide by its length.
  if (Math.max(0, ...levels) < 0.03) return Math.max(0, ...filmLevels(0)) === 0 ? 0 : Infinity;
  // Tries shifts from -100 to 100 ms in steps of 2. On equal fits the earliest shift stays,
  // because only a greater fit replaces it.
  const tries = Array.from({ length: 101 }, (_, index) => {
    const ms = 2 * index - 100;
    return { ms, fit: likeness(levels, filmLevels(ms / 1000)) };
  });
  const best = tries.reduce((a, b) => (b.fit > a.fit ? b : a));
  // Without a clear resemblance the best shift means nothing, so it counts as no match.
  return best.fit > 0.5 ? best.ms : Infinity;
}

/** 1 when both rise and fall alike. */
function likeness(a: readonly number[], b: readonly number[]): number {
  // A correlation: subtracting the means and dividing by the spread removes volume. [1, 2] and [2,
  // 4] become [-0.5, 0.5] and [-1, 1], with product 1 and root 1, so they are fully alike. Both
  // lists must have the same length.
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const aroundZero = (values: readonly number[]) =>
    values.map((value) => value - sum(values) / values.length);
  const [x, y] = [aroundZero(a), aroundZero(b)];
  const product = (one: readonly number[], other: readonly number[]) =>
    sum(one.map((value, at) => value * (other[at] as number)));
  // If one list is constant the root is 0; dividing by 1 instead gives 0 and not NaN.
  return product(x, y) / Math.sqrt(product(x, x) * product(y, y) || 1);
}
