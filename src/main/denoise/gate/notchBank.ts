import { hann, SAMPLE_RATE } from './gateMath';
import type { HumTone } from './humTones';

export interface Notch {
  readonly hz: number;
  readonly widthHz: number;
  /** Negative for a cut. */
  readonly gainDb: number;
}

export interface Biquad {
  readonly b0: number;
  readonly b1: number;
  readonly b2: number;
  readonly a1: number;
  readonly a2: number;
  /** What it remembers from one block to the next. */
  z1: number;
  z2: number;
}

/** What a filter has to hear of its tone to begin well: about a third of a second. */
export const OPENING_SAMPLES = 16384;

/** The amount from which on tones are cut to their full depth. */
const FULL_DEPTH_AMOUNT = 50;

export function notchesFor(tones: readonly HumTone[], amount: number): Notch[] {
  const share = Math.min(1, Math.max(0, amount / FULL_DEPTH_AMOUNT));
  if (share === 0) return [];
  return tones.map(({ hz, widthHz, depthDb }) => ({ hz, widthHz, gainDb: -depthDb * share }));
}

/** A peaking equaliser. */
export function design({ hz, widthHz, gainDb }: Notch, rate: number): Biquad {
  const w0 = (2 * Math.PI * hz) / rate;
  const q = hz / Math.max(0.1, widthHz);
  const alpha = Math.sin(w0) / (2 * q);
  const amplitude = 10 ** (gainDb / 40);
  const a0 = 1 + alpha / amplitude;
  const turn = (-2 * Math.cos(w0)) / a0;
  return {
    b0: (1 + alpha * amplitude) / a0,
    b1: turn,
    b2: (1 - alpha * amplitude) / a0,
    a1: turn,
    a2: (1 - alpha / amplitude) / a0,
    z1: 0,
    z2: 0,
  };
}

/** Filters one channel's stream, block by block. */
export class NotchBank {
  readonly #filters: readonly Biquad[];
  #hasBegun = false;

  constructor(notches: readonly Notch[], rate = SAMPLE_RATE) {
    this.#filters = notches
      .filter(({ hz, gainDb }) => hz > 0 && hz < rate / 2 && gainDb < 0)
      .map((notch) => design(notch, rate));
  }

  process(samples: Float32Array): Float32Array {
    if (!this.#hasBegun && samples.length > 0) {
      for (const filter of this.#filters) settle(filter, samples.subarray(0, OPENING_SAMPLES));
      this.#hasBegun = true;
    }
    const filtered = samples.slice();
    for (const filter of this.#filters) run(filter, filtered);
    return filtered;
  }
}

function run(filter: Biquad, samples: Float32Array): void {
  const { b0, b1, b2, a1, a2 } = filter;
  let { z1, z2 } = filter;
  for (let i = 0; i < samples.length; i += 1) {
    const v = samples[i] as number;
    const y = b0 * v + z1;
    z1 = b1 * v - a1 * y + z2;
    z2 = b2 * v - a2 * y;
    samples[i] = y;
  }
  filter.z1 = z1;
  filter.z2 = z2;
}

/**
 * Lets a filter begin as if the tone in its first samples had always been there: so narrow a notch would take half a
 * second to silence one that sets in.
 */
function settle(filter: Biquad, samples: Float32Array): void {
  const { b0, b2, a1, a2 } = filter;
  const angle = Math.acos(-a1 / (1 + a2));
  const gain = (b0 - b2) / (1 - a2);
  const window = hann(samples.length);
  let cos = 0;
  let sin = 0;
  for (let i = 0; i < samples.length; i += 1) {
    const weighted = (4 / samples.length) * (samples[i] as number) * (window[i] as number);
    cos += weighted * Math.cos(angle * i);
    sin += weighted * Math.sin(angle * i);
  }
  filter.z1 = (gain - b0) * cos;
  filter.z2 = (b2 - a2 * gain) * (cos * Math.cos(angle) - sin * Math.sin(angle));
}
