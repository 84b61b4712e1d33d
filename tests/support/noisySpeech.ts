import { runFfmpeg } from './ffmpeg';

/** Samples a second of every sound here. They have one channel unless told otherwise. */
export const RATE = 48000;
const STRETCH = 0.05 * RATE;

export async function readSamples(path: string, channels = 1): Promise<Float32Array> {
  const output = ['-map', '0:a:0', '-ac', `${channels}`, '-ar', `${RATE}`, '-f', 'f32le', 'pipe:1'];
  const bytes = await runFfmpeg(['-i', path, ...output]);
  return new Float32Array(new Uint8Array(bytes).buffer);
}

export async function writeSamples(path: string, samples: Float32Array, channels = 1): Promise<void> {
  const bytes = new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength);
  const input = ['-f', 'f32le', '-ar', `${RATE}`, '-ac', `${channels}`, '-i', 'pipe:0'];
  await runFfmpeg([...input, '-c:a', 'pcm_f32le', '-y', path], bytes);
}

/** A sound of so many seconds; `sampleAt` is told the time of each sample. */
export function soundOf(seconds: number, sampleAt: (sec: number) => number): Float32Array {
  return new Float32Array(Math.round(seconds * RATE)).map((_, i) => sampleAt(i / RATE));
}

/** Two seconds of a made voice, whose pitch and loudness sway as in talk, then one of silence, over and over. */
export function madeTalk(seconds: number): Float32Array {
  return soundOf(seconds, (sec) => {
    const inTurn = sec % 3;
    if (inTurn < 1) return 0;
    const loudness =
      0.08 * Math.abs(Math.sin(2 * Math.PI * 2.1 * sec)) * Math.min(1, (inTurn - 1) * 20, (3 - inTurn) * 20);
    const turns = 130 * sec + 8 * Math.sin(2 * Math.PI * 0.9 * sec);
    let voice = 0;
    for (let overtone = 1; overtone <= 24; overtone += 1) {
      voice += Math.sin(2 * Math.PI * overtone * turns) / overtone ** 0.8;
    }
    return loudness * voice;
  });
}

/** A word a second: a vowel between two hissed consonants, the second one softer. It fades into digital silence. */
export function madeWords(seconds: number): { readonly voice: Float32Array; readonly consonants: Span[] } {
  const next = whiteNoise(7);
  const voice = new Float32Array(seconds * RATE);
  const consonants: Span[] = [];
  const lay = (fromSec: number, toSec: number, sampleAt: (sec: number) => number): Span => {
    const [from, to] = [Math.round(fromSec * RATE), Math.round(toSec * RATE)];
    for (let at = from; at < to; at += 1) {
      const swell = Math.sin((Math.PI * (at - from)) / (to - from)) ** 2;
      (voice[at] as number) += swell * sampleAt(at / RATE);
    }
    return [from, to];
  };
  let [last, before] = [0, 0];
  const hiss = () => {
    const sample = next();
    const high = sample - 2 * last + before;
    [before, last] = [last, sample];
    return high;
  };
  for (let sec = 0.2; sec + 0.7 < seconds; sec += 1) {
    const pitch = 110 + 15 * Math.sin(5 * sec);
    lay(sec + 0.05, sec + 0.45, (at) => {
      const turns = pitch * at + 0.5 * Math.sin(9 * at);
      let vowel = 0.02 * next();
      for (let tone = 1; tone <= 24; tone += 1) vowel += Math.sin(2 * Math.PI * tone * turns) / tone;
      return 0.1 * vowel;
    });
    consonants.push(lay(sec, sec + 0.12, () => 0.03 * hiss()));
    consonants.push(lay(sec + 0.38, sec + 0.52, () => 0.015 * hiss()));
  }
  return { voice, consonants };
}

/** The first sample, and the one after the last. */
export type Span = readonly [from: number, to: number];

/** The same numbers from -1 to 1 every time. */
export function whiteNoise(seed = 1): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    return state / 2 ** 31;
  };
}

export function levelDb(samples: Float32Array, counts: (index: number) => boolean = () => true): number {
  let power = 0;
  let count = 0;
  for (const [index, sample] of samples.entries()) {
    if (!counts(index)) continue;
    power += sample ** 2;
    count += 1;
  }
  return 10 * Math.log10(power / count);
}

/** Lays noise under a voice, this far below its words. */
export function withNoise(voice: Float32Array, noise: Float32Array, belowDb: number): Float32Array {
  const factor = 10 ** ((levelDb(voice, wordsOf(voice)) - levelDb(noise) - belowDb) / 20);
  return voice.map((sample, index) => sample + factor * (noise[index] as number));
}

export interface Cleaned {
  /** How much less noise there is between the words. */
  readonly lessDb: number;
  /** What the words have lost of their loudness. */
  readonly lostDb: number;
  /** How much nearer the words are to the voice without noise, over stretches of 50 ms. */
  readonly nearerDb: number;
}

export function judge(voice: Float32Array, noisy: Float32Array, cleaned: Float32Array): Cleaned {
  const inWords = wordsOf(voice);
  const inPauses = pausesOf(voice);
  let nearer = 0;
  let stretches = 0;
  for (let from = 0; from + STRETCH <= voice.length; from += STRETCH) {
    if (!inWords(from)) continue;
    const part = (samples: Float32Array) => samples.subarray(from, from + STRETCH);
    nearer += errorDb(part(voice), part(noisy)) - errorDb(part(voice), part(cleaned));
    stretches += 1;
  }
  return {
    lessDb: levelDb(noisy, inPauses) - levelDb(cleaned, inPauses),
    lostDb: levelDb(noisy, inWords) - levelDb(cleaned, inWords),
    nearerDb: nearer / stretches,
  };
}

function errorDb(voice: Float32Array, sound: Float32Array): number {
  return levelDb(sound.map((sample, index) => sample - (voice[index] as number)));
}

/** Whether a sample lies in a loud stretch. */
function wordsOf(voice: Float32Array): (index: number) => boolean {
  const levels = stretchLevels(voice);
  const loudDb = levels.toSorted((a, b) => b - a)[Math.floor(levels.length / 10)] as number;
  return (index) => (levels[Math.floor(index / STRETCH)] ?? -Infinity) > loudDb - 25;
}

/** Whether a sample lies in silence, and not just beside a word. */
function pausesOf(voice: Float32Array): (index: number) => boolean {
  const levels = stretchLevels(voice);
  return (index) => {
    const at = Math.floor(index / STRETCH);
    return levels.slice(Math.max(0, at - 2), at + 3).every((level) => level < -80);
  };
}

function stretchLevels(voice: Float32Array): number[] {
  return Array.from({ length: Math.floor(voice.length / STRETCH) }, (_, at) =>
    levelDb(voice.subarray(at * STRETCH, (at + 1) * STRETCH)),
  );
}
