// What is learned of the noise before any of it is taken out.

import { Framer } from './framer';
import type { GateJob, Progress } from './gateJob';
import { FRAME, HOP, LEAST_POWER, rmsOf, SAMPLE_RATE, SILENT_RMS } from './gateMath';
import { findHumTones, HumProfile, type HumTone } from './humTones';
import { separate } from './interleave';
import { NoiseStats, QUIET_SHARE, QuietProfile } from './noiseProfile';
import { type Notch, NotchBank } from './notchBank';
import { decodeArgs, readPcm } from './pcm';
import { WindowedFft } from './windowedFft';

/** The steady tones in the noise. */
export async function findHum(job: GateJob, signal: AbortSignal, tell: Progress): Promise<HumTone[]> {
  const profile = new HumProfile();
  await listen(job, 1, (samples) => profile.push(samples), signal, tell);
  profile.finish();
  tell(1);
  const spectrum = profile.spectrum(job.mode === 'learned' ? 1 : QUIET_SHARE);
  return spectrum ? findHumTones(spectrum.power, spectrum.blocks) : [];
}

/** Every channel has a noise of its own: a voice on one of two would lie above what both of them together hold. */
export async function learnNoise(
  job: GateJob,
  notches: readonly Notch[],
  signal: AbortSignal,
  tell: Progress,
): Promise<Float64Array[]> {
  const ears = Array.from({ length: job.channels }, () => new NoiseEar(job.mode, notches));
  const take = (samples: Float32Array) => {
    for (const [channel, own] of separate(samples, job.channels).entries()) ears[channel]?.push(own);
  };
  await listen(job, job.channels, take, signal, tell);
  tell(1);
  const noises = ears.map((ear) => ear.noise());
  if (job.mode === 'learned' && !noises.some(isHeard)) {
    throw new Error(
      'the noise print is too short or silent. Flag at least half a second of noise and press Learn Noise.',
    );
  }
  return noises;
}

export function isHeard(noise: Float64Array): boolean {
  return noise.some((power) => power > 0);
}

/** Hears the noise print, or in Steady mode the whole file. */
async function listen(
  { ffmpeg, path, clock, mode, print, durationSec }: GateJob,
  channels: number,
  take: (samples: Float32Array) => void,
  signal: AbortSignal,
  tell: Progress,
): Promise<void> {
  if (mode === 'learned') {
    if (!print) throw new Error('press Learn Noise first.');
    await readPcm(ffmpeg, decodeArgs(path, { clock, channels, stretch: print }), channels, take, signal);
    return;
  }
  let heardSec = 0;
  await readPcm(
    ffmpeg,
    decodeArgs(path, { clock, channels }),
    channels,
    (samples) => {
      take(samples);
      heardSec += samples.length / channels / SAMPLE_RATE;
      if (durationSec > 0) tell(Math.min(1, heardSec / durationSec));
    },
    signal,
  );
}

/** Learns the noise of one channel as its gate will hear it. */
export class NoiseEar {
  readonly #notches: NotchBank;
  readonly #fft = new WindowedFft(FRAME);
  readonly #re = new Float64Array(this.#fft.bins);
  readonly #im = new Float64Array(this.#fft.bins);
  readonly #powers = new Float64Array(this.#fft.bins);
  readonly #levels = new Float64Array(this.#fft.bins);
  /** Hears the samples as recorded: notches ring on in digital silence. */
  readonly #recorded: Framer;
  /** Whether there is silence in each frame that the notches still have to give. */
  readonly #silences: boolean[] = [];
  readonly #framer: Framer;
  readonly #profile: NoiseStats | QuietProfile;

  constructor(mode: GateJob['mode'], notches: readonly Notch[]) {
    this.#notches = new NotchBank(notches);
    // A whole file has moments enough: half of the frames tell as much of its noise.
    const hop = mode === 'learned' ? HOP : 2 * HOP;
    this.#recorded = new Framer(FRAME, hop, (frame) => this.#silences.push(hasSilence(frame)));
    this.#framer = new Framer(FRAME, hop, (frame) => this.#learn(frame));
    this.#profile = new (mode === 'learned' ? NoiseStats : QuietProfile)(this.#fft.bins);
  }

  push(samples: Float32Array): void {
    this.#recorded.push(samples);
    this.#framer.push(this.#notches.process(samples));
  }

  noise(): Float64Array {
    return this.#profile.noise();
  }

  #learn(frame: Float64Array): void {
    if (this.#silences.shift()) return;
    this.#fft.forward(frame, this.#re, this.#im);
    for (let bin = 0; bin < this.#levels.length; bin += 1) {
      const power = (this.#re[bin] as number) ** 2 + (this.#im[bin] as number) ** 2;
      this.#powers[bin] = power;
      this.#levels[bin] = 10 * Math.log10(power + LEAST_POWER);
    }
    if (this.#profile instanceof QuietProfile) this.#profile.add(this.#levels, this.#powers);
    else this.#profile.add(this.#levels);
  }
}

/** Whether there is digital silence in a frame, which is no noise. */
function hasSilence(frame: Float64Array): boolean {
  for (let from = 0; from < frame.length; from += HOP) {
    if (rmsOf(frame.subarray(from, from + HOP)) < SILENT_RMS) return true;
  }
  return false;
}
