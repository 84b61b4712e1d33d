/*
 * Mixes made-up speech with made-up noises, lets a NoiseEar learn the noise from the mixture and a
 * SpectralGate take it out, then measures what is left. Most tests go through the same two steps,
 * learned and then cleaned, and compare input and output at equal sample positions. Besides noisy
 * speech there are sounds in which no noise may be found, such as the bare voice and music, and
 * sounds that mislead a learner, such as a silent gap or a lone tone. The random source and its
 * filters are shared and keep their state from call to call.
 */
import { describe, expect, test } from 'vitest';
import { floorGain } from '#main/denoise/gate/gateMath';
import { isHeard, NoiseEar } from '#main/denoise/gate/learn';
import { NotchBank, notchesFor } from '#main/denoise/gate/notchBank';
import { SpectralGate } from '#main/denoise/gate/spectralGate';
import {
  judge,
  levelDb,
  madeTalk,
  madeWords,
  RATE,
  soundOf,
  whiteNoise,
  withNoise,
} from '../support/noisySpeech';

// What Steady does to a voice, and to its consonants most of all.

const { voice, consonants } = madeWords(5);

/**
 * The ear hears the whole sound before its estimate is read, so the gate later works with one
 * fixed noise from the first sample on.
 */
function learned(sound: Float32Array): Float64Array {
  const ear = new NoiseEar('steady', []);
  ear.push(sound);
  return ear.noise();
}

/**
 * What push gives back is joined with what flush still yields at the end. Without the flush the
 * tail would be missing, and the tests that compare by index need a result for each input sample.
 */
function cleaned(sound: Float32Array, noise: Float64Array): Float32Array {
  const gate = new SpectralGate(noise, floorGain(50));
  return Float32Array.from([...gate.push(sound), ...gate.flush()]);
}

const sine = (hz: number, sec: number) => Math.sin(2 * Math.PI * hz * sec);
/**
 * Starts at 1 at each multiple of everySec and dies away quickly: after 5 ms it is at 0.37, after
 * 10 ms at 0.14. With 0.31 s between the starts, that makes a short click about three times a
 * second.
 */
const fadesIn = (sec: number, everySec: number) => Math.exp(-200 * (sec % everySec));

/** Lets through what lies below this frequency. */
function lowPass(hz: number, next: () => number): () => number {
  // The part of the gap to the input that is closed with each sample; it lies between 0 and 1 and
  // grows with hz. Two such stages follow each other, so what lies well above hz falls by about 12
  // dB per octave.
  const share = 1 - Math.exp((-2 * Math.PI * hz) / RATE);
  let [first, second] = [0, 0];
  return () => {
    first += share * (next() - first);
    second += share * (first - second);
    return second;
  };
}

/**
 * One source feeds the filters and the noises alike, so the samples a noise gets depend on how
 * many were drawn before it.
 */
const hiss = whiteNoise(3);
const rumbling = lowPass(60, hiss);
const blowing = lowPass(700, hiss);
const driving = lowPass(1500, hiss);
const roomy = lowPass(3000, hiss);

const NOISES: Readonly<Record<string, (sec: number) => number>> = {
  hiss,
  // The filter and the added hiss each draw their own sample, so the faint hiss is no copy of what
  // drives the rumble.
  rumble: () => rumbling() + 0.001 * hiss(),
  'room tone': () => roomy() + 0.05 * hiss(),
  'a fan': (sec) => 0.1 * (sine(83, sec) + sine(166, sec)) + blowing() + 0.01 * hiss(),
  'mains hum': (sec) => sine(50, sec) + 0.5 * sine(150, sec) + 0.3 * sine(350, sec) + 0.03 * hiss(),
  'air conditioning': (sec) => (1 + 0.15 * sine(0.3, sec)) * (blowing() + 0.02 * hiss()),
  // The exponent swings between -1 and 1, so the loudness goes from half to double and back, 12 dB
  // in all, once in about 7.7 seconds.
  traffic: (sec) => 2 ** sine(0.13, sec) * (driving() + 0.02 * hiss()),
  'a whining drive': (sec) => Math.sin(2 * Math.PI * 900 * sec + 4 * sine(0.7, sec)) + 0.3 * hiss(),
  typing: (sec) => fadesIn(sec, 0.31) * hiss() + 0.02 * hiss(),
};

/** Of noises that come and go, only what is always heard is taken out. */
const isSteady = (name: string) => name !== 'traffic' && name !== 'typing';

describe.each(Object.entries(NOISES))('a voice over %s', (name, noiseAt) => {
  // Made once for each kind of noise and shared by its four levels, which so differ in nothing but
  // loudness.
  const noise = soundOf(voice.length / RATE, noiseAt);

  test.each([5, 10, 20, 30])('%i dB below it loses no consonant, and nothing of its words', (belowDb) => {
    const noisy = withNoise(voice, noise, belowDb);
    const found = learned(noisy);
    const clean = cleaned(noisy, found);
    // The gate treats a noise and its mirror image alike, so that what becomes of the voice itself can be told.
    const mirrored = cleaned(
      voice.map((sample, at) => 2 * sample - (noisy[at] as number)),
      found,
    );
    // One input was voice plus noise, the other voice minus noise. In half the sum of both results
    // the noise cancels as far as both got the same gains, and what the gate did to the voice
    // remains.
    const kept = clean.map((sample, at) => (sample + (mirrored[at] as number)) / 2);
    for (const [from, to] of consonants) {
      const [before, after, around] = [voice, kept, noisy].map((sound) => high(sound.subarray(from, to)));
      // A consonant counts if the voice holds more than half of the high power around it. One that
      // the noise drowns has nothing to lose that could be heard.
      const isHeard = 2 * (before as number) > (around as number);
      // Losing 3 dB means losing half the power.
      if (isHeard) expect(10 * Math.log10((before as number) / (after as number))).toBeLessThan(3);
    }
    const { nearerDb, lessDb } = judge(voice, noisy, clean);
    expect(nearerDb).toBeGreaterThan(0);
    if (isSteady(name)) expect(lessDb).toBeGreaterThan(8);
  });
});

test.each(Object.entries(NOISES).filter(([name]) => isSteady(name)))(
  'one short sentence is enough to tell %s by',
  (_, noiseAt) => {
    // The first 0.75 s are cut off, so the ear has to learn from the short rest alone.
    const sentence = madeTalk(3.25).subarray(0.75 * RATE);
    const noisy = withNoise(sentence, soundOf(sentence.length / RATE, noiseAt), 20);
    expect(judge(sentence, noisy, cleaned(noisy, learned(noisy))).lessDb).toBeGreaterThan(8);
  },
);

/** The power of what is high in a sound, where consonants are. */
function high(sound: Float32Array): number {
  // Sums the squared second difference, which is 0 for a constant or a straight slope and largest
  // for fast change: samples going 1, -1, 1 give 4, squared 16. The loop starts at 2 because it
  // looks back two samples; a shorter sound has power 0.
  let power = 0;
  for (let at = 2; at < sound.length; at += 1) {
    power += ((sound[at] as number) - 2 * (sound[at - 1] as number) + (sound[at - 2] as number)) ** 2;
  }
  return power;
}

test('a voice with silence between its words stays as it was: there is no noise to learn', () => {
  const found = learned(voice);
  expect(isHeard(found)).toBe(false);
  // What the gate changed, sample by sample; -120 dB is a millionth in amplitude.
  const off = cleaned(voice, found).map((sample, at) => sample - (voice[at] as number));
  expect(levelDb(off)).toBeLessThan(-120);
});

test('hiss goes also where a moment of digital silence lies in it, in which the notches for a hum ring on', () => {
  const notches = notchesFor([{ hz: 50, widthHz: 1, depthDb: 25, prominenceDb: 40 }], 50);
  const isSilent = (sec: number) => sec > 8 && sec < 8.1;
  const sound = soundOf(9, (sec) => (isSilent(sec) ? 0 : 0.01 * sine(50, sec) + 0.003 * hiss()));
  const ear = new NoiseEar('steady', notches);
  ear.push(sound);
  // The ear hears all 9 s, including the silent tenth of a second after 8 s, but the comparison
  // ends at 8 s. The gap can therefore spoil the result just through what was learned.
  const humless = new NotchBank(notches).process(sound).subarray(0, 8 * RATE);
  expect(levelDb(humless) - levelDb(cleaned(humless, ear.noise()))).toBeGreaterThan(10);
});

test('music stays as it was: its chords come and go', () => {
  const roots = [131, 147, 110, 98];
  const music = soundOf(16, (sec) => {
    const root = roots[Math.floor(sec / 2) % 4] as number;
    const notes = [1, 1.25, 1.5].flatMap((note) => [1, 2, 3, 4, 5, 6].map((tone) => note * tone));
    // Each chord lasts 2 s, rises within its first 0.2 s and falls within its last 0.2 s: 0.1 s
    // after its start the factor is 0.5. Without these slopes each change of chord would click.
    const loudness = Math.min(1, 5 * (sec % 2), 5 * (2 - (sec % 2)));
    return loudness * notes.reduce((sum, note) => sum + (0.02 / note) * sine(root * note, sec), 0);
  });
  expect(isHeard(learned(music))).toBe(false);
});

test('a single tone that comes and goes over hiss stays even, though hardly any pitch is louder with it', () => {
  // The tone sounds from 1 to 3 s, 4 to 6 s and 7 to 9 s, with bare hiss between.
  const isOn = (sec: number) => sec % 3 > 1;
  const sound = soundOf(9, (sec) => (isOn(sec) ? 0.2 * sine(400, sec) : 0) + 0.005 * hiss());
  const clean = cleaned(sound, learned(sound));
  const lostDb = (sec: number) => {
    const [before, after] = [sound, clean].map((one) =>
      levelDb(one.subarray(sec * RATE, (sec + 0.02) * RATE)),
    );
    return (before as number) - (after as number);
  };
  // Steps through the tone in pieces of 20 ms, away from its start and end. The moment at 3.5 s
  // below lies in bare hiss, where the gate has to take away more than 10 dB.
  for (let sec = 1.1; sec < 2.9; sec += 0.02) expect(Math.abs(lostDb(sec))).toBeLessThan(0.5);
  expect(lostDb(3.5)).toBeGreaterThan(10);
});
