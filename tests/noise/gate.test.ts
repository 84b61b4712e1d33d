/*
 * Tests the arithmetic of the noise gate directly, on made sounds and without files or programs. A
 * sound goes block by block through the spectral gate or the notch bank, and the level before is
 * compared with the level after. The gate takes its thresholds from `learned`, which listens to a
 * piece of noise. The search for hum tones is tried on a table of sounds with the limits allowed
 * for each.
 */
import { expect, test } from 'vitest';
import { floorGain } from '#main/denoise/gate/gateMath';
import { findHumTones, HumProfile } from '#main/denoise/gate/humTones';
import { NoiseEar } from '#main/denoise/gate/learn';
import { NotchBank, notchesFor } from '#main/denoise/gate/notchBank';
import { SpectralGate } from '#main/denoise/gate/spectralGate';
import { levelDb, RATE, soundOf, whiteNoise } from '../support/noisySpeech';

const sine = (hz: number, sec: number) => Math.sin(2 * Math.PI * hz * sec);

/** All that comes out for a sound that goes in block by block. */
function through(
  pass: (block: Float32Array) => Float32Array,
  samples: Float32Array,
  blockLength: number,
  end?: () => Float32Array,
): Float32Array {
  const parts: Float32Array[] = [];
  // `slice` copies, so a filter that writes into its block cannot change the input that is
  // compared later. The last block may be shorter: 24123 samples in blocks of 4096 make five full
  // ones and one of 3643.
  for (let from = 0; from < samples.length; from += blockLength) {
    parts.push(pass(samples.slice(from, from + blockLength)));
  }
  // The gate may still hold samples when the input ends, and flushing brings them out. The notch
  // bank is run without this step.
  if (end) parts.push(end());
  return Float32Array.from(parts.flatMap((part) => [...part]));
}

function gated(
  samples: Float32Array,
  thresholds: Float64Array,
  amount: number,
  blockLength = 4096,
): Float32Array {
  const gate = new SpectralGate(thresholds, floorGain(amount));
  return through(
    (block) => gate.push(block),
    samples,
    blockLength,
    () => gate.flush(),
  );
}

function learned(noise: Float32Array): Float64Array {
  const ear = new NoiseEar('learned', []);
  ear.push(noise);
  return ear.noise();
}

// The last length is that of the whole sound, which then goes through in a single block. The cut
// into blocks must not show in the result.
test.each([1000, 4096, 24123])(
  'at amount 0 a sound in blocks of %i samples comes out as it was',
  (blockLength) => {
    const next = whiteNoise();
    const sound = soundOf(24123 / RATE, (sec) => 0.4 * sine(440, sec) + 0.1 * next());
    const result = gated(sound, new Float64Array(1025).fill(1), 0, blockLength);
    expect(result.length).toBe(sound.length);
    const off = result.reduce(
      (most, value, at) => Math.max(most, Math.abs(value - (sound[at] as number))),
      0,
    );
    expect(off).toBeLessThan(1e-5);
  },
);

test('noise that was learned is turned down, and a tone over it stays', () => {
  const next = whiteNoise();
  const hum = soundOf(2, (sec) => {
    const tones = 0.02 * sine(83, sec) + 0.015 * sine(166, sec) + 0.01 * sine(333, sec);
    return tones + 0.001 * next();
  });
  // Learned from the first second, then tried on both, so the gate also has to cope with noise it
  // has not heard.
  const thresholds = learned(hum.subarray(0, RATE));
  const lessDb = (sound: Float32Array) => {
    // Leaves out 0.1 s at either end, where the gate has no sound on one side to go by.
    const middle = (samples: Float32Array) => samples.subarray(0.1 * RATE, 1.9 * RATE);
    return levelDb(middle(sound)) - levelDb(middle(gated(sound, thresholds, 100)));
  };
  expect(lessDb(hum)).toBeGreaterThan(20);
  // The added tone is ten times as strong as the strongest tone of the hum, so it decides the
  // level, and that level may change by less than 1 dB.
  expect(Math.abs(lessDb(hum.map((sample, at) => sample + 0.2 * sine(440, at / RATE))))).toBeLessThan(1);
});

test.each<{ what: string; seconds: number; hiss: number; sound: (sec: number) => number; tones: Wanted[] }>([
  {
    what: 'a fan',
    seconds: 2,
    hiss: 0.005,
    sound: (sec) => 0.02 * sine(83.33, sec) + 0.015 * sine(166.67, sec) + 0.012 * sine(333.33, sec),
    tones: [83.33, 166.67, 333.33].map((hz) => ({ hz, within: 0.5, widest: 5, shallowest: 20 })),
  },
  { what: 'hiss', seconds: 3, hiss: 0.01, sound: () => 0, tones: [] },
  {
    what: 'a motor whose pitch wanders',
    seconds: 3,
    hiss: 0.0025,
    // The sine inside the phase moves the pitch: its slope adds 4 · cos(2π · 0.7 · sec) Hz, so the
    // tone wanders between 119 and 127 Hz. It has to be found as one wide, shallow tone and not as
    // several narrow ones.
    sound: (sec) => 0.03 * Math.sin(2 * Math.PI * 123 * sec + (4 / 0.7) * Math.sin(2 * Math.PI * 0.7 * sec)),
    tones: [{ hz: 122.5, within: 12.5, narrowest: 5, deepest: 10 }],
  },
  {
    what: 'a moment of mains hum',
    seconds: 0.25,
    hiss: 0.0025,
    sound: (sec) => 0.05 * sine(60, sec),
    tones: [{ hz: 60, within: 1.5 }],
  },
])('the tones in $what', ({ seconds, hiss, sound, tones }) => {
  const next = whiteNoise(5);
  const profile = new HumProfile();
  profile.push(soundOf(seconds, (sec) => sound(sec) + hiss * next()));
  profile.finish();
  const spectrum = profile.spectrum(1);
  // A missing spectrum counts as no tones. That would satisfy the row for hiss, but not the
  // others.
  const found = spectrum ? findHumTones(spectrum.power, spectrum.blocks) : [];
  expect(found).toHaveLength(tones.length);
  // Tones are compared by place, so they have to be found from low to high, as the table lists
  // them.
  for (const [at, wanted] of tones.entries()) {
    const tone = found[at] as (typeof found)[number];
    expect(Math.abs(tone.hz - wanted.hz)).toBeLessThan(wanted.within);
    expect(tone.widthHz).toBeLessThanOrEqual(wanted.widest ?? 20);
    expect(tone.widthHz).toBeGreaterThan(wanted.narrowest ?? 0);
    expect(tone.depthDb).toBeGreaterThanOrEqual(wanted.shallowest ?? 0);
    expect(tone.depthDb).toBeLessThanOrEqual(wanted.deepest ?? 35);
  }
});

/**
 * The limits for one tone. Those left out fall back to wide ones in the test: a width above 0 and
 * up to 20 Hz, and a depth from 0 to 35 dB.
 */
interface Wanted {
  readonly hz: number;
  readonly within: number;
  readonly widest?: number;
  readonly narrowest?: number;
  readonly shallowest?: number;
  readonly deepest?: number;
}

test('a notch silences its tone from the first moment and leaves what lies beside it', () => {
  const notches = notchesFor([{ hz: 83.33, widthHz: 1.04, depthDb: 35, prominenceDb: 40 }], 70);
  const lessDb = (hz: number, fromSec: number) => {
    // A new bank for each measurement, so that no filter still rings from the tone before.
    const bank = new NotchBank(notches);
    const tone = soundOf(2, (sec) => 0.1 * sine(hz, sec));
    const rest = through((block) => bank.process(block), tone, 16384);
    return levelDb(tone.subarray(fromSec * RATE)) - levelDb(rest.subarray(fromSec * RATE));
  };
  // Measured from the very start, so a filter that needed time to settle would let the tone
  // through and fail.
  expect(lessDb(83.33, 0)).toBeGreaterThan(25);
  expect(lessDb(83.33, 1)).toBeGreaterThan(25);
  // 98 Hz lies about 15 Hz above the notch and has to keep its level to within half a decibel.
  expect(Math.abs(lessDb(98, 1))).toBeLessThan(0.5);
});
