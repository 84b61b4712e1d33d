/*
 * Turns a stream of sample bytes into a waveform, one peak per block. The block still open is
 * carried between calls of push, so piece borders don't shift the blocks; finish closes it and
 * hands out the peaks.
 */
import { SampleReader } from '../sound/sampleReader';
import type { WaveformPeaks } from '../types/media';

/** Keeps the loudest of every so many 16-bit samples, which come in pieces of any length. */
export class PeakAccumulator {
  readonly #samplesPerPeak: number;
  readonly #peaksPerSec: number;
  readonly #reader = new SampleReader();
  readonly #peaks: number[] = [];
  #loudest = 0;
  #samplesInBlock = 0;

  constructor(samplesPerPeak: number, peaksPerSec: number) {
    this.#samplesPerPeak = samplesPerPeak;
    this.#peaksPerSec = peaksPerSec;
  }

  push(bytes: Uint8Array): void {
    const samples = this.#reader.read(bytes);
    for (let start = 0; start < samples.length; ) {
      // With 4 samples per peak and 3 already in the block, a piece of 6 splits into 1, 4 and 1;
      // the last one waits.
      const end = Math.min(samples.length, start + this.#samplesPerPeak - this.#samplesInBlock);
      let loudest = this.#loudest;
      for (let i = start; i < end; i += 1) loudest = Math.max(loudest, Math.abs(samples[i] as number));
      this.#loudest = loudest;
      this.#samplesInBlock += end - start;
      if (this.#samplesInBlock === this.#samplesPerPeak) this.#endBlock();
      start = end;
    }
  }

  finish(): WaveformPeaks {
    // A shorter last block still gets its peak.
    if (this.#samplesInBlock > 0) this.#endBlock();
    return { peaksPerSec: this.#peaksPerSec, peaks: this.#peaks };
  }

  #endBlock(): void {
    // -32768 gives exactly 1.
    this.#peaks.push(this.#loudest / 32768);
    this.#loudest = 0;
    this.#samplesInBlock = 0;
  }
}
