/*
 * Checks how sound becomes a spectrum: from the bare transform, through the accumulator that turns
 * samples into columns of levels, to the class that keeps the result for a file. The lower parts
 * get calculated tones, whose pitch and loudness are known, and the helpers pick out a column and
 * its loudest band. The tests on files use a clip whose sound starts late, so that a shift in time
 * would show.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { FilmSounds } from '#main/media/filmSounds';
import { Spectra } from '#main/media/spectrum';
import { Fft } from '#shared/spectrum/fft';
import { bandEdgeHz, dbToLevel } from '#shared/spectrum/levels';
import { SpectrumAccumulator } from '#shared/spectrum/spectrumAccumulator';
import type { SpectrumLevels } from '#shared/types/media';
import { clip } from '../support/clips';

const SAMPLES = 44100;

/** One second of sound, pushed in pieces that end in the middle of samples. */
function spectrumOf(sampleAt: (sec: number) => number): SpectrumLevels {
  // 16-bit samples: an amplitude of 1 becomes 32767, the highest value they can hold.
  const samples = Int16Array.from({ length: SAMPLES }, (_, i) => Math.round(sampleAt(i / SAMPLES) * 32767));
  const bytes = new Uint8Array(samples.buffer);
  const spectrum = new SpectrumAccumulator();
  // 1001 bytes are 500 samples and half of the next, whose other half arrives with the second
  // piece. An accumulator that did not carry it over would misread everything after it.
  spectrum.push(bytes.subarray(0, 1001));
  spectrum.push(bytes.subarray(1001, 40000));
  spectrum.push(bytes.subarray(40000));
  return spectrum.finish();
}

const sine = (hz: number, amplitude: number) => (sec: number) => amplitude * Math.sin(2 * Math.PI * hz * sec);

function column({ levels, bands }: SpectrumLevels, col: number): number[] {
  // The levels lie column after column: with 96 bands, column 20 covers the indexes 1920 to 2015.
  return [...levels.subarray(col * bands, (col + 1) * bands)];
}

function loudestBand(col: readonly number[]): number {
  return col.indexOf(Math.max(...col));
}

/** The band that holds a pitch. */
function bandOf(hz: number): number {
  let band = 0;
  // Goes up while the upper edge of the band is not above the pitch; a pitch exactly on an edge
  // belongs to the higher band.
  while (bandEdgeHz(band + 1, 96, 20, 20000) <= hz) band += 1;
  return band;
}

test('the transform finds a cosine where it is, unscaled', () => {
  const re = Float64Array.from({ length: 64 }, (_, i) => Math.cos((2 * Math.PI * 5 * i) / 64));
  const im = new Float64Array(64);
  new Fft(64).transform(re, im);
  // Five whole waves in 64 samples fall on bin 5 exactly. Half of the sum lands there, 64 / 2 =
  // 32, and the other half in its mirror image, bin 59.
  expect(re[5]).toBeCloseTo(32);
  expect(re[4]).toBeCloseTo(0);
  expect(im[6]).toBeCloseTo(0);
  expect(() => new Fft(48)).toThrow('FFT size must be a power of two, not 48');
});

test('a full-scale sine stands alone in its band, one of a tenth 20 dB lower', () => {
  const full = spectrumOf(sine(1000, 1));
  // One second gives 40 columns of 96 bands.
  expect(full.levels).toHaveLength(40 * 96);
  // Column 20 is half a second in, far from both ends, so its window is filled with the tone.
  const middle = column(full, 20);
  expect(Math.abs(loudestBand(middle) - bandOf(1000))).toBeLessThanOrEqual(1);
  expect(Math.max(...middle)).toBeGreaterThan(245);
  expect(middle[2]).toBeLessThan(40);
  expect(middle[94]).toBeLessThan(40);

  const loud = Math.max(...column(spectrumOf(sine(4000, 1)), 20));
  const soft = Math.max(...column(spectrumOf(sine(4000, 0.1)), 20));
  // 20 dB down on a scale of 84 is 255 × 64 / 84, about 194, so the two peaks should lie some 61
  // levels apart.
  expect(Math.abs(loud - soft - (255 - dbToLevel(-20, -84)))).toBeLessThanOrEqual(3);
});

test('a column stands for its own moment, whatever its neighbours hold', () => {
  // The pitch changes in the middle of a second; a window reaches 23 ms to either side.
  const spectrum = spectrumOf((sec) => sine(sec < 0.5 ? 500 : 5000, 1)(sec));
  // The change at 0.5 s falls on column 20. Columns 0 to 18 and 22 to 39 are compared, and the
  // three around the change are left out.
  const before = [...Array(19).keys()].map((col) => loudestBand(column(spectrum, col)));
  const after = [...Array(18).keys()].map((col) => loudestBand(column(spectrum, col + 22)));
  expect(new Set(before)).toEqual(new Set([bandOf(500)]));
  expect(new Set(after)).toEqual(new Set([bandOf(5000)]));

  const ending = spectrumOf((sec) => (sec < 0.5 ? sine(500, 1)(sec) : 0));
  // Column 21 starts at 0.525 s. Even 23 ms before that the tone has already ended, so any level
  // here would have leaked in from a neighbour.
  expect(Math.max(...column(ending, 21))).toBe(0);
  expect(Math.max(...column(ending, 22))).toBe(0);
});

test('levels are linear in decibels from the floor up', () => {
  // -42 is half-way to the floor: 127.5, rounded up to 128. Values above 0 dB stay at 255, those
  // below the floor at 0, and silence, which is minus infinity, must not give NaN.
  expect([3, 0, -42, -84, -200, -Infinity].map((db) => dbToLevel(db, -84))).toEqual([255, 255, 128, 0, 0, 0]);
});

test('the spectrum of a file is worked out once, from where its sound begins', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const path = await clip('h264', { soundStartSec: 2 });
  const spectrum = await new Spectra(folder).getSpectrum(path);
  const { levels, ...scale } = spectrum;
  expect(scale).toEqual({ colsPerSec: 40, bands: 96, minHz: 20, maxHz: 20000, floorDb: -84 });
  // Column 76 is at 1.9 s, before the sound; column 100 is at 2.5 s, within it. Were the late
  // start ignored, both would hold the tone.
  expect(Math.max(...column(spectrum, 76))).toBe(0);
  expect(loudestBand(column(spectrum, 100))).toBe(bandOf(330));

  const [kept = ''] = await readdir(folder);
  expect(kept).toMatch(/^[0-9a-f]{40}\.bin$/);
  // The kept file is nothing but the levels, one byte each, with no header.
  expect(Buffer.compare(await readFile(join(folder, kept)), levels)).toBe(0);
  // A new instance shares only the folder with the first, so it has nothing in memory to answer
  // from.
  const again = await new Spectra(folder).getSpectrum(path);
  expect(Buffer.compare(again.levels, levels)).toBe(0);
  await rm(folder, { recursive: true });
});

test('a film has the same spectrum when its sound is read from a copy', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const path = await clip('h264', { soundStartSec: 2 });
  const sounds = new FilmSounds(join(folder, 'sounds'));
  // The second argument tells where to read the sound of a film; without it the film itself is
  // read. Each instance has its own folder, so neither can pick up the other's result.
  const alone = new Spectra(join(folder, 'alone'), (film) => sounds.find(film));
  const [fromFilm, fromSound] = [new Spectra(join(folder, 'film')), alone].map((all) =>
    all.getSpectrum(path),
  );
  expect(await fromSound).toEqual(await fromFilm);
  // Shows that the copy was really made, since equal spectra alone would not prove it.
  expect(await readdir(join(folder, 'sounds'))).toHaveLength(1);
  await rm(folder, { recursive: true });
});
