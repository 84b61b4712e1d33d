/*
 * Covers waveforms from raw samples to files kept on disk. PeakAccumulator is fed bytes directly;
 * Waveforms is given real clips and a cache folder, and its answers are compared with what lies in
 * that folder. FileCache is tested alone for a file that changes during a read, because there the
 * test must decide when the read ends. In the second group each test has a temporary folder of its
 * own.
 */
import { copyFile, mkdtemp, readdir, readFile, rm, utimes } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { FileCache } from '#main/files/fileCache';
import { Waveforms } from '#main/media/waveform';
import { PeakAccumulator } from '#shared/waveform/peakAccumulator';
import { clip } from '../support/clips';

describe('peaks', () => {
  // Samples are 16-bit and a peak is the largest absolute value divided by 32768: -16384 gives 0.5
  // and -32768 gives 1. A last block with the single sample 8192 gives 0.25.
  test.each([
    ['keep the loudest sample of each block', 4, [0, 8192, -16384, 0, 100, 200, -32768, 0], [0.5, 1]],
    ['keep a short last block', 4, [0, 0, 0, 0, 8192], [0, 0.25]],
    ['of no samples are none', 4, [], []],
  ])('%s', (_what, samplesPerPeak, samples, expected) => {
    const bytes = new Uint8Array(Int16Array.from(samples).buffer);
    // Pieces of any length, which end in the middle of a sample or of a block.
    for (const length of [1, 3, 100]) {
      // A new accumulator for each length, since it carries half samples and open blocks from one
      // push to the next. Length 1 splits each two-byte sample.
      const peaks = new PeakAccumulator(samplesPerPeak, 100);
      for (let at = 0; at < bytes.length; at += length) peaks.push(bytes.subarray(at, at + length));
      expect(peaks.finish()).toEqual({ peaksPerSec: 100, peaks: expected });
    }
  });
});

describe('the waveform of a file', () => {
  let folder: string;
  beforeEach(async () => {
    folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  });
  afterEach(() => rm(folder, { recursive: true }));

  test('is worked out once, and again when the file has changed', async () => {
    const path = join(folder, 'talk.wav');
    await copyFile(await clip('wav'), path);
    const cache = join(folder, 'waveforms');
    const waveforms = new Waveforms(cache);
    // Both requests start before either is done and must yield the very same object, so the work
    // is shared.
    const [asked, again] = await Promise.all([waveforms.getWaveform(path), waveforms.getWaveform(path)]);
    expect(again).toBe(asked);

    const { peaksPerSec, peaks } = asked;
    expect([peaksPerSec, peaks.length]).toEqual([100, 400]);
    expect(Math.max(...peaks)).toBeGreaterThan(0.1);
    // The name of the kept file is left open; the test reads whichever one it finds.
    const [kept = ''] = await readdir(cache);
    expect(await readFile(join(cache, kept), 'utf8')).toBe(JSON.stringify({ peaksPerSec, peaks }));
    // A new instance has nothing in memory, so this answer should equal the one kept in the
    // folder.
    expect(await new Waveforms(cache).getWaveform(path)).toEqual({ peaksPerSec, peaks });

    // Only the file's times change, not its content, and that is enough for a second entry. The
    // first entry stays, hence two files.
    await utimes(path, 1, 1);
    await waveforms.getWaveform(path);
    expect(await readdir(cache)).toHaveLength(2);
  });

  test('is not that of before when the file changes while it is read', async () => {
    // Stands for the state of the file: placeOf derives the place in the cache from it, so
    // changing it changes the place.
    let content = 'old';
    const cache = new FileCache<string>({
      placeOf: async () => join(folder, content),
      read: String,
      write: (answer) => answer,
      notKept: '',
    });
    const read = vi.fn<(answer: string) => void>();
    // Calling read later resolves this job, which keeps the old reading open for as long as the
    // test needs.
    const old = cache.get('talk.wav', () => new Promise((resolve) => read.mockImplementation(resolve)));
    // Waits until the job has begun; otherwise the content could change before the old place was
    // determined.
    await expect.poll(() => read.getMockImplementation()).toBeDefined();
    content = 'new';
    // The new request must not join the reading that is still open, though it has the same path.
    // The old caller still gets the old answer.
    expect(await cache.get('talk.wav', async () => 'new peaks')).toBe('new peaks');
    read('old peaks');
    expect(await old).toBe('old peaks');
  });

  test('is silent until its sound begins', async () => {
    const [late, soon] = [await clip('h264', { soundStartSec: 2 }), await clip('transportStream')];
    const waveforms = new Waveforms(folder);
    // There are 100 peaks a second, so a first loud peak at index 200 means that sound begins at 2
    // seconds.
    const firstSound = async (path: string) =>
      (await waveforms.getWaveform(path)).peaks.findIndex((peak) => peak > 0.05) / 100;
    expect(Math.abs((await firstSound(late)) - 2)).toBeLessThan(0.05);
    // A transport stream's clock begins anywhere.
    expect(await firstSound(soon)).toBeLessThan(0.1);
  });

  test('without sound fails with what FFmpeg said, and is not kept', async () => {
    const silent = await clip('png');
    await expect(new Waveforms(folder).getWaveform(silent)).rejects.toThrow(
      `ffmpeg could not read audio from ${silent}: `,
    );
    await expect(new Waveforms(folder).getWaveform(`${silent}.gone`)).rejects.toThrow('ENOENT');
    // The cache folder is the temporary folder itself, so after both failures it has to be empty.
    expect(await readdir(folder)).toEqual([]);
  });
});
