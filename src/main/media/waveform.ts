import { join } from 'node:path';
import type { WaveformPeaks } from '#shared/types/media';
import { PeakAccumulator } from '#shared/waveform/peakAccumulator';
import { cacheKey } from '../ffmpeg/cacheKey';
import { FileCache } from '../files/fileCache';
import { decodeSound } from './decodeSound';

const SAMPLE_RATE = 8000;
const PEAKS_PER_SEC = 100;

/** How loud files are from moment to moment, kept in a folder. */
export class Waveforms {
  readonly #cache: FileCache<WaveformPeaks>;

  constructor(folder: string) {
    this.#cache = new FileCache({
      placeOf: async (path) => join(folder, `${await cacheKey(path, '3')}.json`),
      read: (kept) => JSON.parse(kept.toString()) as WaveformPeaks,
      write: (waveform) => JSON.stringify(waveform),
      notKept: 'Velloc: could not cache waveform',
    });
  }

  getWaveform(path: string): Promise<WaveformPeaks> {
    return this.#cache.get(path, async () => {
      const { peaksPerSec, peaks } = await extractPeaks(path);
      // In place: a second list of a long file's peaks would hold up the window's requests.
      for (let i = 0; i < peaks.length; i += 1) peaks[i] = Math.round((peaks[i] as number) * 1000) / 1000;
      return { peaksPerSec, peaks };
    });
  }
}

const LONG_SILENCE_PEAKS = 20;

/** Whether nothing at all is heard for some time, as where a recorder wrote nothing. */
export function isSilentForAWhile({ peaks }: WaveformPeaks): boolean {
  let silent = 0;
  return peaks.some((peak) => {
    silent = peak === 0 ? silent + 1 : 0;
    return silent > LONG_SILENCE_PEAKS;
  });
}

async function extractPeaks(path: string): Promise<WaveformPeaks> {
  const peaks = new PeakAccumulator(SAMPLE_RATE / PEAKS_PER_SEC, PEAKS_PER_SEC);
  await decodeSound(path, SAMPLE_RATE, (piece) => peaks.push(piece));
  return peaks.finish();
}
