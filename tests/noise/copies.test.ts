/*
 * Cleans made-up sounds with the real `CleanCopies` and measures the files that come out. Most
 * tests write a sound into a temporary folder, ask for a copy through `request` or `cleaned`, and
 * compare its samples with the known speech, hum or noise that went in. Others look at refusals,
 * at stopped requests and at an export that uses the cleaned sound. Because the parts of each
 * sound are known, the limits are given in decibels and not as exact samples.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { type CleanRequest, type Denoise, defaultDenoise } from '#shared/types/denoise';
import type { ExportProgress } from '#shared/types/exportJob';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import {
  judge,
  levelDb,
  madeTalk,
  madeWords,
  RATE,
  readSamples,
  soundOf,
  whiteNoise,
  withNoise,
  writeSamples,
} from '../support/noisySpeech';

// The real thread and the real FFmpeg clean small sounds here.

let folder: string;
let copies: CleanCopies;

// Each test has a folder of its own, so no copy from an earlier test can be found and used again,
// and the folder listings below show the files of one test alone.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  copies = new CleanCopies(folder, () => {});
});
afterEach(() => rm(folder, { recursive: true }));

function request(path: string, changes: Partial<Denoise> = {}, removed = false): CleanRequest {
  return { path, denoise: { ...defaultDenoise(), ...changes }, removed };
}

/**
 * For tests that count on success: a refusal is thrown with its reason, so the test fails with
 * that text and not later on a missing path.
 */
async function cleaned(path: string, changes: Partial<Denoise> = {}, removed = false): Promise<string> {
  const result = await copies.prepare(request(path, changes, removed));
  if (!result.ok) throw new Error(result.why);
  return result.path;
}

const TALK = madeTalk(9);
/**
 * One generator serves the whole file. It makes the hiss here, and later tests go on drawing from
 * it.
 */
const next = whiteNoise(3);
const HISSING = withNoise(
  TALK,
  TALK.map(() => next()),
  20,
);

/** The first of two channels. */
async function readLeft(path: string): Promise<Float32Array> {
  // The samples of the two channels alternate, so the even places 0, 2, 4 belong to the first.
  return (await readSamples(path, 2)).filter((_, at) => at % 2 === 0);
}

async function talkFile(): Promise<string> {
  const path = join(folder, 'talk.wav');
  await writeSamples(path, HISSING);
  return path;
}

test('hiss goes between the words, which stay as they were', async () => {
  const path = await talkFile();
  const half = judge(TALK, HISSING, await readSamples(await cleaned(path, { amount: 50 })));
  expect(half.lessDb).toBeGreaterThan(11);
  expect(half.lostDb).toBeLessThan(1.5);
  expect(half.nearerDb).toBeGreaterThan(0);
  const all = judge(TALK, HISSING, await readSamples(await cleaned(path, { amount: 100 })));
  expect(all.lessDb).toBeGreaterThan(20);
});

test('each channel is cleaned by its own noise, as of a voice recorded on one of two', async () => {
  const path = join(folder, 'left.wav');
  // A new array is all zeros and only the even places are filled, so the second channel stays
  // silent. If the noise were measured over both channels together, the silent one would falsify
  // it.
  const both = new Float32Array(2 * HISSING.length);
  for (const [at, sample] of HISSING.entries()) both[2 * at] = sample;
  await writeSamples(path, both, 2);
  const left = await readLeft(await cleaned(path, { amount: 100 }));
  expect(judge(TALK, HISSING, left).lessDb).toBeGreaterThan(20);
});

test('what is kept and what is taken out are the whole sound, each sample in its place', async () => {
  const path = await talkFile();
  const settings = { amount: 70, hum: true } as const;
  // Both copies are asked for at the same time, with settings that differ in nothing but
  // `removed`. Neither may get in the way of the other or be taken for it.
  const [kept, taken] = await Promise.all([
    cleaned(path, settings).then((copy) => readSamples(copy)),
    cleaned(path, settings, true).then((copy) => readSamples(copy)),
  ]);
  expect([kept.length, taken.length]).toEqual([HISSING.length, HISSING.length]);
  // The largest difference at any one sample. A copy shifted by even a few samples would fail
  // here, although its loudness would be right.
  const off = HISSING.reduce(
    (most, sample, at) => Math.max(most, Math.abs(sample - (kept[at] as number) - (taken[at] as number))),
    0,
  );
  expect(off).toBeLessThan(1e-4);
});

test.each(['steady', 'voice'] as const)(
  'sound that sets in late in its film does so in its %s copy',
  async (mode) => {
    const film = await clip('transportStream', { soundStartSec: 1 });
    const copy = await readSamples(await cleaned(film, { mode, amount: 5 }));
    // The sound starts at 1 s. Leaving out 0.1 s on either side keeps the exact edge from
    // deciding: up to 0.9 s there has to be silence, from 1.1 s on there has to be sound.
    expect(levelDb(copy.subarray(0, 0.9 * RATE))).toBeLessThan(-80);
    expect(levelDb(copy.subarray(1.1 * RATE, 2 * RATE))).toBeGreaterThan(-40);
  },
);

test('Voice takes noise out with the model that the program brings along, and leaves the sound in its place', async () => {
  const path = join(folder, 'beats.wav');
  // `sec % 0.5` starts a new beat every half second, and each dies away fast: after 0.1 s it is
  // down to exp(-4), about 2 % of its start. Such short beats show a shift in time clearly.
  const beats = soundOf(
    6,
    (sec) => 0.3 * Math.sin(2 * Math.PI * 300 * sec) * Math.exp(-40 * (sec % 0.5)) + 0.003 * next(),
  );
  await writeSamples(path, beats);
  // Mixed half with the original, the beats of a copy that came late would be doubled.
  const copy = await readSamples(await cleaned(path, { mode: 'voice', amount: 5 }));
  // Samples missing at the end of the copy count as zero, so a copy that is too short adds to the
  // difference instead of giving NaN.
  const off = levelDb(beats.map((sample, at) => sample - (copy[at] ?? 0)));
  expect(off).toBeLessThan(levelDb(beats) - 20);
});

test('a print of a moment is refused with a reason', async () => {
  const path = join(folder, 'odd.wav');
  await writeSamples(path, soundOf(2, next));
  // The print spans 0.05 s.
  const learned = { mode: 'learned', print: { startSec: 1, endSec: 1.05 } } as const;
  expect(await copies.prepare(request(path, learned))).toMatchObject({
    ok: false,
    why: expect.stringMatching(/^the noise print is too short/),
  });
  // The folder is there but empty: a refusal leaves no half-made copy behind.
  expect(await readdir(join(folder, 'clean-audio'))).toEqual([]);
});

test('a voice from behind a noise gate stays as recorded, which is said', async () => {
  const path = join(folder, 'gated.wav');
  const { voice } = madeWords(5);
  await writeSamples(path, voice);
  const result = await copies.prepare(request(path, { amount: 100, hum: true }));
  expect(result).toMatchObject({ ok: true, hasNoise: false, hums: [] });
  const copy = await readSamples(result.ok ? result.path : '');
  // Without noise or hum to take out, the copy has to match the recording almost sample for
  // sample, even at amount 100.
  expect(levelDb(voice.map((sample, at) => sample - (copy[at] as number)))).toBeLessThan(-100);
});

test('Remove Hum takes a hum out from under somebody who never pauses', async () => {
  const path = join(folder, 'hum.wav');
  // Drops the first second of every three, which leaves 6 of the 9 seconds and closes up the gaps.
  // The hum is then made to the length of what is left.
  const speech = TALK.filter((_, at) => (at / RATE) % 3 > 1);
  const hum = soundOf(speech.length / RATE, (sec) => 0.01 * Math.sin(2 * Math.PI * 50 * sec));
  await writeSamples(
    path,
    speech.map((sample, at) => sample + (hum[at] as number)),
  );
  const result = await copies.prepare(request(path, { hum: true }));
  // `closeTo(50, 0)` accepts a hum found within half a hertz of 50.
  expect(result).toMatchObject({ ok: true, hasNoise: true, hums: [expect.closeTo(50, 0)] });
  const copy = await readSamples(result.ok ? result.path : '');
  const left = copy.map((sample, at) => sample - (speech[at] as number));
  expect(levelDb(left)).toBeLessThan(levelDb(hum) - 15);
});

test('a file without sound is refused in plain words', async () => {
  expect(await copies.prepare(request(await clip('png')))).toMatchObject({
    ok: false,
    why: 'it has no sound.',
  });
});

/**
 * Finds running programs that have the path among their arguments. Folders in /proc with a number
 * for a name are processes. One may end between the listing and the reading, so a failed read
 * counts as an empty command line.
 */
async function programsReading(path: string): Promise<string[]> {
  const programs = (await readdir('/proc')).filter((name) => /^\d+$/.test(name));
  const lines = programs.map((id) => readFile(`/proc/${id}/cmdline`, 'utf8').catch(() => ''));
  return (await Promise.all(lines)).filter((args) => args.includes(path));
}

test.runIf(process.platform === 'linux')(
  'of five changes in a row only the last is made, and nobody waits for the others',
  async () => {
    const path = join(folder, 'long.wav');
    // Two minutes of noise keep the cleaning busy long enough to be caught at work and stopped.
    await writeSamples(path, soundOf(120, next));
    const stops = [10, 20, 30, 40].map((amount) => {
      const stop = new AbortController();
      const given = copies.prepare(request(path, { amount }), { signal: stop.signal });
      return { given, stop };
    });
    // Wait until a program really has the file open. Otherwise the requests could be stopped
    // before any work began, and the test would show nothing.
    await expect.poll(() => programsReading(path)).not.toHaveLength(0);
    for (const { given, stop } of stops) {
      stop.abort(new Error('changed'));
      // Each request fails at once with the reason given to `abort`, while the ones after it are
      // still open.
      await expect(given).rejects.toThrow('changed');
    }
    await expect.poll(() => programsReading(path)).toEqual([]);
    const short = await talkFile();
    const last = await cleaned(short, { amount: 50 });
    expect(await readdir(join(folder, 'clean-audio'))).toEqual(
      expect.arrayContaining([basename(last), `${basename(last, '.flac')}.json`]),
    );
    // `arrayContaining` would let further files pass, so the count is checked too: one copy with
    // its JSON file, and nothing from the four stopped requests.
    expect(await readdir(join(folder, 'clean-audio'))).toHaveLength(2);
  },
);

test('an export has the cleaned sound, not that of its file', async () => {
  const path = await talkFile();
  const project = aProject();
  project.assets.push(anAsset({ id: 'talk', kind: 'audio', hasVideo: false, path, durationSec: 9 }));
  const denoise = { ...defaultDenoise(), amount: 100 };
  project.clips.push(aClip({ assetId: 'talk', trackId: 'a1', sourceInSec: 2, sourceOutSec: 8, denoise }));
  const told: ExportProgress[] = [];
  const outputPath = join(folder, 'edit.wav');
  const settings = { outputPath, crf: 20, audioOnly: true } as const;
  const result = await newExportRunner(folder).start(project, settings, (progress) => told.push(progress));
  expect(result).toMatchObject({ status: 'done' });
  // Cleaning comes before the rest of the export, so its progress is the first to be told.
  expect(told[0]?.phase).toBe('noise');
  // The clip plays seconds 2 to 8 of its file. The same stretch is cut out of the clean talk and
  // the noisy one, while the export is read from its start.
  const part = (samples: Float32Array) => samples.subarray(2 * RATE, 8 * RATE);
  const { lessDb, lostDb } = judge(part(TALK), part(HISSING), await readLeft(outputPath));
  expect(lessDb).toBeGreaterThan(18);
  expect(lostDb).toBeLessThan(1.5);
});
