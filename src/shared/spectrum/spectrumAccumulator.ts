import { SampleReader } from '../sound/sampleReader';
import type { SpectrumLevels } from '../types/media';
import { Fft } from './fft';
import {
  bandEdgeHz,
  dbToLevel,
  SPECTRUM_BANDS,
  SPECTRUM_COLS_PER_SEC,
  SPECTRUM_FFT_SIZE,
  SPECTRUM_FLOOR_DB,
  SPECTRUM_MAX_HZ,
  SPECTRUM_MIN_HZ,
  SPECTRUM_SAMPLE_RATE,
} from './levels';

/** Works out how loud each band of pitches is over time, from 16-bit samples in pieces of any length. */
export class SpectrumAccumulator {
  readonly #fftSize: number;
  readonly #samplesPerCol: number;
  readonly #scale: Omit<SpectrumLevels, 'levels'>;
  readonly #bins: readonly BinRange[];
  readonly #fft: Fft;
  /** The Hann window, for samples whose full scale is 32768. */
  readonly #weights: Float64Array;
  readonly #re: Float64Array;
  readonly #im: Float64Array;

  readonly #reader = new SampleReader();
  /** The samples that columns still to come will look at. */
  #samples: Int16Array;
  #sampleCount = 0;
  /** The place of the first sample that is kept in the file. */
  #firstSample = 0;

  #levels: Uint8Array;
  #cols = 0;

  constructor(
    sampleRate = SPECTRUM_SAMPLE_RATE,
    fftSize = SPECTRUM_FFT_SIZE,
    colsPerSec = SPECTRUM_COLS_PER_SEC,
    bands = SPECTRUM_BANDS,
    minHz = SPECTRUM_MIN_HZ,
    maxHz = SPECTRUM_MAX_HZ,
    floorDb = SPECTRUM_FLOOR_DB,
  ) {
    this.#fftSize = fftSize;
    this.#samplesPerCol = sampleRate / colsPerSec;
    this.#scale = { colsPerSec, bands, minHz, maxHz, floorDb };
    this.#bins = Array.from({ length: bands }, (_, band) => {
      const binAt = (b: number) => (bandEdgeHz(b, bands, minHz, maxHz) * fftSize) / sampleRate;
      return binRange(binAt(band), binAt(band + 0.5), binAt(band + 1), fftSize / 2);
    });
    this.#fft = new Fft(fftSize);
    this.#weights = new Float64Array(fftSize).map(
      (_, i) => (0.5 - 0.5 * Math.cos((2 * Math.PI * i) / fftSize)) / 32768,
    );
    this.#re = new Float64Array(fftSize);
    this.#im = new Float64Array(fftSize);
    this.#samples = new Int16Array(4 * fftSize);
    this.#levels = new Uint8Array(64 * bands);
  }

  push(bytes: Uint8Array): void {
    this.#keep(this.#reader.read(bytes));
    while (this.#windowStart(this.#cols + 1) + this.#fftSize <= this.#samplesRead()) this.#addTwoCols();
    this.#forgetBefore(this.#windowStart(this.#cols));
  }

  finish(): SpectrumLevels {
    const half = this.#fftSize / 2;
    let cols = this.#cols;
    while (this.#windowStart(cols) + half < this.#samplesRead()) cols += 1;
    while (this.#cols < cols) this.#addTwoCols();
    return { ...this.#scale, levels: this.#levels.slice(0, cols * this.#scale.bands) };
  }

  /** The middle of a column's window is the moment that the column stands for. */
  #windowStart(col: number): number {
    return Math.round(col * this.#samplesPerCol) - this.#fftSize / 2;
  }

  #samplesRead(): number {
    return this.#firstSample + this.#sampleCount;
  }

  #keep(samples: Int16Array): void {
    const count = this.#sampleCount + samples.length;
    if (count > this.#samples.length) {
      const larger = new Int16Array(Math.max(count, 2 * this.#samples.length));
      larger.set(this.#samples.subarray(0, this.#sampleCount));
      this.#samples = larger;
    }
    this.#samples.set(samples, this.#sampleCount);
    this.#sampleCount = count;
  }

  #forgetBefore(place: number): void {
    const count = Math.min(place - this.#firstSample, this.#sampleCount);
    if (count <= 0) return;
    this.#samples.copyWithin(0, count, this.#sampleCount);
    this.#sampleCount -= count;
    this.#firstSample += count;
  }

  /** One transform does for two columns: the second goes in as the imaginary part. */
  #addTwoCols(): void {
    this.#fillWindow(this.#re, this.#cols);
    this.#fillWindow(this.#im, this.#cols + 1);
    this.#fft.transform(this.#re, this.#im);

    const { bands } = this.#scale;
    const start = this.#cols * bands;
    if (start + 2 * bands > this.#levels.length) {
      const larger = new Uint8Array(2 * this.#levels.length);
      larger.set(this.#levels);
      this.#levels = larger;
    }
    for (let band = 0; band < bands; band += 1) {
      this.#addLevels(start + band, this.#bins[band] as BinRange);
    }
    this.#cols += 2;
  }

  /** Before the file's start and after its end there is silence. */
  #fillWindow(window: Float64Array, col: number): void {
    const offset = this.#windowStart(col) - this.#firstSample;
    const from = Math.max(0, -offset);
    const to = Math.min(this.#fftSize, this.#sampleCount - offset);
    const samples = this.#samples;
    const weights = this.#weights;
    window.fill(0);
    for (let i = from; i < to; i += 1) {
      window[i] = (samples[offset + i] as number) * (weights[i] as number);
    }
  }

  /** Adds the levels of one band, to both new columns. */
  #addLevels(at: number, { first, last }: BinRange): void {
    const re = this.#re;
    const im = this.#im;
    const size = this.#fftSize;
    let power1 = 0;
    let power2 = 0;
    for (let bin = first; bin <= last; bin += 1) {
      // The spectrum of real samples is its own mirror image, which tells the two columns apart.
      const mirror = (size - bin) & (size - 1);
      const reA = re[bin] as number;
      const imA = im[bin] as number;
      const reB = re[mirror] as number;
      const imB = im[mirror] as number;
      const own1 = (reA + reB) ** 2 + (imA - imB) ** 2;
      const own2 = (reA - reB) ** 2 + (imA + imB) ** 2;
      if (own1 > power1) power1 = own1;
      if (own2 > power2) power2 = own2;
    }
    this.#levels[at] = this.#levelOf(power1);
    this.#levels[at + this.#scale.bands] = this.#levelOf(power2);
  }

  #levelOf(fourfoldPower: number): number {
    // A full-scale sine comes out of the window and the transform as a quarter of the window's length.
    const amplitude = (4 / this.#fftSize) * Math.sqrt(fourfoldPower / 4);
    return dbToLevel(20 * Math.log10(amplitude), this.#scale.floorDb);
  }
}

interface BinRange {
  readonly first: number;
  readonly last: number;
}

/** The bins of the transform that lie in a band; the nearest one when the band is narrower than a bin. */
function binRange(start: number, middle: number, end: number, highest: number): BinRange {
  const first = Math.ceil(start);
  const last = Math.floor(end);
  if (last >= first) return { first: Math.min(first, highest), last: Math.min(last, highest) };
  const nearest = Math.min(Math.round(middle), highest);
  return { first: nearest, last: nearest };
}
