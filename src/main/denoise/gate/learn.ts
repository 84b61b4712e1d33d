// What is learned of the noise before any of it is taken out.

import { Framer } from './framer';
import type { GateJob, Progress } from './gateJob';
import { FRAME, HOP, rmsOf, SAMPLE_RATE } from './gateMath';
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

/**
 * For each channel the powers above which its bins hold more than noise. Every channel has a noise of its own: a
 * voice recorded on one of two channels would lie above what both of them together hold.
 */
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
  const thresholds = ears.map((ear) => ear.thresholds());
  const found = thresholds.find((one) => one !== null);
  if (!found) throw new Error(NOTHING_LEARNED[job.mode]);
  // A channel that gives none is silent.
  return thresholds.map((one) => one ?? found);
}

const NOTHING_LEARNED = {
  learned: 'the noise print is too short to learn from. Flag at least half a second and press Learn Noise.',
  steady:
    'there is no quiet moment in this file to learn the noise from. Use Learned: flag a stretch of room noise ' +
    'and press Learn Noise.',
} as const;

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
class NoiseEar {
  readonly #notches: NotchBank;
  readonly #fft = new WindowedFft(FRAME);
  readonly #re = new Float64Array(this.#fft.bins);
  readonly #im = new Float64Array(this.#fft.bins);
  readonly #framer = new Framer(FRAME, HOP, (frame) => this.#learn(frame));
  readonly #profile: NoiseStats | QuietProfile;

  constructor(mode: GateJob['mode'], notches: readonly Notch[]) {
    this.#notches = new NotchBank(notches);
    this.#profile = new (mode === 'learned' ? NoiseStats : QuietProfile)(this.#fft.bins);
  }

  push(samples: Float32Array): void {
    this.#framer.push(this.#notches.process(samples));
  }

  thresholds(): Float64Array | null {
    return (this.#profile instanceof QuietProfile ? this.#profile.quietest() : this.#profile).thresholds();
  }

  #learn(frame: Float64Array): void {
    this.#fft.forward(frame, this.#re, this.#im);
    if (this.#profile instanceof QuietProfile) this.#profile.add(rmsOf(frame), this.#re, this.#im);
    else this.#profile.add(this.#re, this.#im);
  }
}
