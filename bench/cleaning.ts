/*
 * Measures noise reduction on a voice with a known noise mixed in, so that the result can be
 * judged against the voice alone. Each noise is written to a file, cleaned at amounts 50 and 100,
 * and set beside the best that FFmpeg reaches on the same file. The hums get one more row for the
 * notch filters alone, and a last row times the cleaning of a minute of stereo. The noisy files
 * lie in a temporary folder that is removed at the end, also after an error.
 */
import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CleanCopies } from '#main/denoise/cleanCopies';
import { findHumTones, HumProfile } from '#main/denoise/gate/humTones';
import { QUIET_SHARE } from '#main/denoise/gate/noiseProfile';
import { NotchBank, notchesFor } from '#main/denoise/gate/notchBank';
import { type Denoise, defaultDenoise } from '#shared/types/denoise';
import { clip } from '../tests/support/clips';
import { runFfmpeg } from '../tests/support/ffmpeg';
import {
  type Cleaned,
  judge,
  levelDb,
  madeTalk,
  RATE,
  readSamples,
  soundOf,
  whiteNoise,
  withNoise,
  writeSamples,
} from '../tests/support/noisySpeech';
import { ms, type Row, type Subject } from './row';

/** Read sentences, where Debian's pocketsphinx-testdata is installed. */
const SPEECH = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-';
const SENTENCES = ['0870', '0880', '0890', '0930'];
/**
 * Silence of 0.7 seconds, as a new typed array holds zeros.
 */
const PAUSE = new Float32Array(0.7 * RATE);

/** How far the noise lies below the words. */
const BELOW_DB = 20;

/**
 * The length is handed to `make` because the noise has to last as long as the voice it is mixed
 * with.
 */
interface Noise {
  readonly name: string;
  readonly make: (seconds: number) => Promise<Float32Array>;
  /** Wanted between the words at amounts 50 and 100. */
  readonly barsDb: readonly [number, number];
}

const NOISES: readonly Noise[] = [
  { name: 'hiss', make: async (seconds) => soundOf(seconds, whiteNoise()), barsDb: [11, 20] },
  { name: 'a fan', make: fan, barsDb: [11, 15] },
  { name: 'hum of 50 Hz', make: async (seconds) => hum(seconds, 50), barsDb: [11, 25] },
  { name: 'hum of 60 Hz', make: async (seconds) => hum(seconds, 60), barsDb: [11, 25] },
];

async function fan(seconds: number): Promise<Float32Array> {
  // The fixed seed gives the same noise on each run, so that figures from different runs can be
  // compared.
  const source = 'anoisesrc=color=pink:sample_rate=48000:seed=3:amplitude=0.5,lowpass=f=1200:p=1';
  const bytes = await runFfmpeg(['-f', 'lavfi', '-i', source, '-t', `${seconds}`, '-f', 'f32le', 'pipe:1']);
  // The copy gets a buffer of its own that starts at the first byte. A Node Buffer can be a view
  // into a larger shared one, whose `buffer` would bring foreign bytes along.
  return new Float32Array(new Uint8Array(bytes).buffer);
}

function hum(seconds: number, hz: number): Float32Array {
  const next = whiteNoise();
  return soundOf(seconds, (sec) => {
    // The base tone and its next four multiples: 50 Hz gives 50, 100, 150, 200 and 250 Hz. Adding
    // `at` shifts each tone's phase, so that they do not all start at zero together. The sum below
    // begins with a little white noise instead of zero.
    const tones = [1, 0.5, 0.7, 0.3, 0.4].map(
      (level, at) => level * Math.sin(2 * Math.PI * hz * (at + 1) * sec + at),
    );
    return tones.reduce((sum, tone) => sum + tone, 0.01 * next());
  });
}

/** What noise reduction does to speech, beside FFmpeg's own, and how long it takes. */
export const cleaning: Subject = async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  try {
    const copies = new CleanCopies(folder, () => {});
    const clean = async (path: string, changes: Partial<Denoise>) => {
      const denoise = { ...defaultDenoise(), ...changes };
      const result = await copies.prepare({ path, denoise, removed: false });
      // A failed cleaning ends the whole benchmark instead of leaving a row without a true figure.
      if (!result.ok) throw new Error(result.why);
      return result.path;
    };

    const voice = await speech();
    const rows: Row[] = [];
    for (const { name, make, barsDb } of NOISES) {
      const noisy = withNoise(voice, await make(voice.length / RATE), BELOW_DB);
      const path = join(folder, `${name}.wav`);
      await writeSamples(path, noisy);
      // Both amounts are cleaned at the same time from the same file. Promise.all keeps the order
      // of its input, so `half` belongs to 50 and `all` to 100.
      const [half, all] = await Promise.all(
        [50, 100].map(async (amount) =>
          judge(voice, noisy, await readSamples(await clean(path, { amount }))),
        ),
      );
      const ffmpeg = await bestOfFfmpeg(path, voice, noisy);
      rows.push(
        {
          what: `${name}, amount 50`,
          figure: words(half),
          bar: `${barsDb[0]} dB less, words -1.5 dB`,
          best: '',
        },
        { what: `${name}, amount 100`, figure: words(all), bar: `${barsDb[1]} dB less`, best: words(ffmpeg) },
      );
      if (name.startsWith('hum')) rows.push(underWords(name, voice, noisy));
    }
    // The timing comes last, when the cleanings above have finished and no longer take a share of
    // the machine.
    return [...rows, await speed(clean)];
  } finally {
    await rm(folder, { recursive: true });
  }
};

async function speech(): Promise<Float32Array> {
  // The first sentence stands for all four. Without it a made talk is used, so figures from
  // machines with and without the recordings are about different voices.
  if (!existsSync(`${SPEECH}${SENTENCES[0]}.wav`)) return madeTalk(30);
  const sentences = await Promise.all(SENTENCES.map((name) => readSamples(`${SPEECH}${name}.wav`)));
  // A pause opens the sound and follows each sentence: four sentences make nine parts.
  const parts = [PAUSE, ...sentences.flatMap((sentence) => [sentence, PAUSE])];
  // A typed array cannot grow, so the whole length is summed first and the parts are then copied
  // in at a running offset.
  const voice = new Float32Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    voice.set(part, at);
    at += part.length;
  }
  return voice;
}

function words(cleaned: Cleaned | undefined): string {
  if (!cleaned) return '';
  const { lessDb, lostDb, nearerDb } = cleaned;
  // A loss is shown as a negative change: a `lostDb` of 1.5 reads "words -1.5 dB".
  return `${lessDb.toFixed(1)} dB less, words ${(-lostDb).toFixed(1)} dB, ${nearerDb.toFixed(1)} dB truer`;
}

/** FFmpeg's own noise reduction, at the settings that bring the words nearest to the voice without noise. */
async function bestOfFfmpeg(
  path: string,
  voice: Float32Array,
  noisy: Float32Array,
): Promise<Cleaned | undefined> {
  const tries: Cleaned[] = [];
  for (const reductionDb of [20, 60]) {
    for (const floorDb of [-30, -35, -40, -45, -50, -55]) {
      // It gives its sound 1200 samples late.
      const filter = `apad=pad_len=1200,afftdn=nr=${reductionDb}:nf=${floorDb},atrim=start_sample=1200`;
      // With 1200 samples added at the end and the first 1200 dropped, the sound is in step with
      // the voice again and none of its end is cut off.
      const bytes = await runFfmpeg(['-i', path, '-af', filter, '-f', 'f32le', 'pipe:1']);
      tries.push(judge(voice, noisy, new Float32Array(new Uint8Array(bytes).buffer)));
    }
  }
  // The highest `nearerDb` of the twelve tries comes first.
  return tries.sort((a, b) => b.nearerDb - a.nearerDb)[0];
}

/** What Remove Hum does while somebody speaks: its filters treat voice and hum apart, so the hum alone can be told. */
function underWords(name: string, voice: Float32Array, noisy: Float32Array): Row {
  const profile = new HumProfile();
  profile.push(noisy);
  // Where the profile has no spectrum to give, an empty one of zero blocks is passed on.
  const { power, blocks } = profile.spectrum(QUIET_SHARE) ?? { power: new Float64Array(0), blocks: 0 };
  const notches = notchesFor(findHumTones(power, blocks), 100);
  // The mix and the voice alone go through the same notches, but through a bank each, so that
  // nothing a filter remembers of one sound gets into the other.
  const [heard, spoken] = [noisy, voice].map((sound) => new NotchBank(notches).process(sound)) as [
    Float32Array,
    Float32Array,
  ];
  // What is left of the hum is the filtered mix minus the filtered voice; what there was is the
  // mix minus the voice. A `before` of -40 and a `left` of -62 give "22.0 dB less".
  const left = levelDb(heard.map((sample, at) => sample - (spoken[at] as number)));
  const before = levelDb(noisy.map((sample, at) => sample - (voice[at] as number)));
  const { nearerDb } = judge(voice, noisy, heard);
  return {
    what: `${name} under the words, Remove Hum`,
    figure: `${(before - left).toFixed(1)} dB less, ${nearerDb.toFixed(1)} dB truer`,
    bar: '20 dB less, truer',
    best: '',
  };
}

async function speed(clean: (path: string, changes: Partial<Denoise>) => Promise<string>): Promise<Row> {
  const path = await clip('m4a', { seconds: 60 });
  const stereo = path.replace('.m4a', '-stereo.m4a');
  await runFfmpeg(['-i', path, '-ac', '2', '-y', stereo]);
  const start = performance.now();
  const copy = await clean(stereo, {});
  const tookMs = performance.now() - start;
  await runFfmpeg(['-i', stereo, '-ar', '48000', '-c:a', 'flac', '-sample_fmt', 's32', '-y', `${copy}.flac`]);
  // The clock runs on from `start`, so the cleaning is taken off: 1100 ms in all with 900 ms of
  // cleaning leaves 200 ms for FFmpeg's plain conversion to FLAC.
  const bareMs = performance.now() - start - tookMs;
  return { what: 'a minute of stereo cleaned', figure: ms(tookMs), bar: '3000 ms', best: ms(bareMs) };
}
