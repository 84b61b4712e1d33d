import { join } from 'node:path';
import {
  SPECTRUM_BANDS,
  SPECTRUM_COLS_PER_SEC,
  SPECTRUM_FFT_SIZE,
  SPECTRUM_FLOOR_DB,
  SPECTRUM_MAX_HZ,
  SPECTRUM_MIN_HZ,
  SPECTRUM_SAMPLE_RATE,
} from '#shared/spectrum/levels';
import type { SpectrumLevels } from '#shared/types/media';
import { cacheKey } from '../ffmpeg/cacheKey';
import { FileCache } from '../files/fileCache';
import { decodeSound } from './decodeSound';
import { SpectrumThread } from './spectrumThread';

/** What shapes every spectrum: files made with other settings are not taken for these. */
const SETTINGS = [
  SPECTRUM_SAMPLE_RATE,
  SPECTRUM_FFT_SIZE,
  SPECTRUM_COLS_PER_SEC,
  SPECTRUM_BANDS,
  SPECTRUM_MIN_HZ,
  SPECTRUM_MAX_HZ,
  SPECTRUM_FLOOR_DB,
].join();

/** Finds a copy of a film's sound: with all its pictures, a long film takes minutes to read. */
type SoundAlone = (path: string) => Promise<string | undefined>;

/** How loud each band of pitches is along a file, kept in a folder. */
export class Spectra {
  readonly #cache: FileCache<SpectrumLevels>;
  readonly #soundAlone: SoundAlone | undefined;

  constructor(folder: string, soundAlone?: SoundAlone) {
    this.#soundAlone = soundAlone;
    this.#cache = new FileCache<SpectrumLevels>({
      placeOf: async (path) => join(folder, `${await cacheKey(path, `2|${SETTINGS}`)}.bin`),
      read: (kept) => ({
        colsPerSec: SPECTRUM_COLS_PER_SEC,
        bands: SPECTRUM_BANDS,
        minHz: SPECTRUM_MIN_HZ,
        maxHz: SPECTRUM_MAX_HZ,
        floorDb: SPECTRUM_FLOOR_DB,
        levels: kept,
      }),
      write: (spectrum) => spectrum.levels,
      notKept: 'Sorvane: could not cache spectrum',
    });
  }

  getSpectrum(path: string): Promise<SpectrumLevels> {
    return this.#cache.get(path, async () => extractSpectrum(path, await this.#soundAlone?.(path)));
  }
}

async function extractSpectrum(path: string, alonePath: string | undefined): Promise<SpectrumLevels> {
  const thread = new SpectrumThread();
  try {
    await decodeSound(path, SPECTRUM_SAMPLE_RATE, (piece) => thread.push(piece), alonePath);
    return await thread.finish();
  } finally {
    thread.end();
  }
}
