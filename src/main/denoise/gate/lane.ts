import { type Notch, NotchBank } from './notchBank';
import { SampleQueue } from './sampleQueue';
import { SpectralGate } from './spectralGate';

/** The way of one channel: first the tones go, then the rest of the noise. */
export class Lane {
  readonly #notches: NotchBank;
  readonly #gate: SpectralGate;
  /** The sound as recorded, while only what is taken out of it is wanted. */
  readonly #recorded: SampleQueue | null;

  constructor(noise: Float64Array, floor: number, notches: readonly Notch[], removed: boolean) {
    this.#notches = new NotchBank(notches);
    this.#gate = new SpectralGate(noise, floor);
    this.#recorded = removed ? new SampleQueue() : null;
  }

  push(samples: Float32Array): Float32Array {
    this.#recorded?.put(samples);
    return this.#output(this.#gate.push(this.#notches.process(samples)));
  }

  flush(): Float32Array {
    return this.#output(this.#gate.flush());
  }

  #output(cleaned: Float32Array): Float32Array {
    return (
      this.#recorded?.take(cleaned.length).map((sample, i) => sample - (cleaned[i] as number)) ?? cleaned
    );
  }
}
