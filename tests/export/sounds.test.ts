/*
 * Renders small projects of generated waves to samples and measures these for clicks, level and
 * length. FFmpeg writes the waves into a folder that is made before the tests and removed after
 * them, so their paths exist just inside a test. Most tests go through heard, which lays clips on
 * one track, renders the export plan and keeps one channel. The samples are then compared with
 * another render or held against a bound that follows from the wave.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { buildExportPlan } from '#shared/export/exportPlan';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { renderSound } from './render';

// FFmpeg itself runs the graphs here.

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

function tone(name: string, sampleRate = 48000): Promise<string> {
  return sound(name, '0.5*sin(2*PI*220*t)', sampleRate);
}

/**
 * FFmpeg picks the file format by the extension of the name. Tests that run at the same time need
 * names of their own, or they would write to one path.
 */
async function sound(name: string, wave: string, sampleRate = 48000): Promise<string> {
  const path = join(folder, name);
  await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc=${wave}:d=20:s=${sampleRate}`, path]);
  return path;
}

/** The left channel's samples of clips of which each begins where the one before it ends. */
async function heard(path: string, clips: Partial<Clip>[]): Promise<Float32Array> {
  const project = aProject();
  project.assets.push(anAsset({ id: 'tone', kind: 'audio', hasVideo: false, path, durationSec: 20 }));
  let atSec = 0;
  for (const changes of clips) {
    // The changes come last, so a clip that names its own timelineStartSec can leave a gap, and
    // the next one follows its end.
    const clip = aClip({ assetId: 'tone', trackId: 'a1', timelineStartSec: atSec, ...changes });
    project.clips.push(clip);
    atSec = clipEndSec(clip);
  }
  // The samples of the two channels alternate, so the even places are the left one, at 48000 a
  // second.
  return (await renderSound(buildExportPlan(project))).filter((_, index) => index % 2 === 0);
}

test.concurrent.each([
  ['tone.wav', 48000, 7 / 30],
  ['cd.wav', 44100, 0.2471],
  ['tone.m4a', 48000, 0.2471],
  ['phone.m4a', 44100, 7 / 30],
  ['tone.mp3', 44100, 0.2471],
  ['tone.webm', 48000, 7 / 30],
])(
  'a running tone from %s at %d Hz that is cut 50 times sounds uncut',
  async (name, sampleRate, lengthSec) => {
    const path = await tone(name, sampleRate);
    // The pieces reach 1 + 50 * 0.2471 = 13.36 s at most, within the 20 s of the file. The two
    // volumes differ by 0.5 * 0.0001 = 0.00005 at the peak, far below the 0.002 allowed.
    const pieces = Array.from({ length: 50 }, (_, index) => ({
      sourceInSec: 1 + index * lengthSec,
      sourceOutSec: 1 + (index + 1) * lengthSec,
      // Equal pieces would be played as one.
      volume: index % 2 ? 1 : 0.9999,
    }));
    const cut = await heard(path, pieces);
    const whole = await heard(path, [{ sourceInSec: 1, sourceOutSec: 1 + 50 * lengthSec }]);
    expect(cut.length).toBe(whole.length);
    const difference = cut.reduce((most, value, at) => Math.max(most, Math.abs(value - (whole[at] ?? 0))), 0);
    expect(difference).toBeLessThan(0.002);
  },
);

test('a wave that is cut off at its height does not click', async () => {
  // A quarter of a wave, about 1.14 ms. A second holds 220 whole waves, so the first clip ends at
  // the peak of 0.5 and the second begins at the trough of -0.5, a jump of 1 if nothing smoothed
  // it. The third begins at a peak after half a second of silence.
  const height = 1 / 220 / 4;
  const samples = await heard(await tone('cut off.wav'), [
    { sourceInSec: 1 + height, sourceOutSec: 2 + height },
    { sourceInSec: 5 - height, sourceOutSec: 6 - height },
    { timelineStartSec: 2.5, sourceInSec: 7 + height, sourceOutSec: 8 },
  ]);
  expect(sharpestCorner(samples)).toBeLessThan(0.0015);
});

/**
 * Takes the second difference, which is small along a smooth wave and large at a jump or a kink.
 * The tone reaches 0.5 * (2 * PI * 220 / 48000)^2 = 0.0004 and the chord about 0.0005, so a bound
 * of 0.0015 lets the wave pass but not a click. The first two samples lack two before them and
 * count as 0.
 */
function sharpestCorner(samples: Float32Array): number {
  return samples
    .map((value, at) =>
      at < 2 ? 0 : Math.abs(value - 2 * (samples[at - 1] as number) + (samples[at - 2] as number)),
    )
    .reduce((a, b) => Math.max(a, b));
}

/** Filters that change the tempo find their way into a single tone more easily. */
const CHORD = '0.3*sin(2*PI*220*t)+0.2*sin(2*PI*277.2*t)';

/** No whole number of waves, which would hide a fault at the cuts. */
const PIECE_SEC = 0.533;

/** So many clips of a sound that runs on. */
function cutSound(pieces: number, speed: number, changes: (index: number) => Partial<Clip>): Partial<Clip>[] {
  // A piece takes PIECE_SEC on the timeline at any speed, because its stretch of source grows with
  // the speed: 1.066 s at speed 2.
  return Array.from({ length: pieces }, (_, index) => ({
    speed,
    sourceInSec: 1 + index * PIECE_SEC * speed,
    sourceOutSec: 1 + (index + 1) * PIECE_SEC * speed,
    ...changes(index),
  }));
}

test.concurrent.each<[string, Partial<Clip>[]]>([
  ['cut and muted here and there', cutSound(12, 1, (index) => ({ muted: index % 3 === 1 }))],
  ['cut and changed in volume', cutSound(12, 1, (index) => ({ volume: index % 2 ? 1 : 0.5 }))],
  ['cut and filtered here and there', cutSound(12, 1, (index) => ({ lowCutHz: index % 2 ? 300 : 0 }))],
  ['slowed down and cut', cutSound(15, 0.5, () => ({}))],
  ['slowed down, cut and changed in volume', cutSound(12, 0.5, (index) => ({ volume: index % 2 ? 1 : 0.9 }))],
  ['sped up and cut', cutSound(15, 1.5, () => ({}))],
  ['sped up, cut and changed in volume', cutSound(12, 2, (index) => ({ volume: index % 2 ? 1 : 0.9 }))],
  [
    'sped up from a cut on',
    [...cutSound(1, 1, () => ({})), { sourceInSec: 1 + PIECE_SEC, sourceOutSec: 5, speed: 1.5 }],
  ],
  [
    'gliding to a higher speed',
    [{ sourceInSec: 1, sourceOutSec: 12, events: [anEvent(0.5, 4, { speed: 2 })] }],
  ],
  [
    'gliding to a lower speed',
    [{ sourceInSec: 1, sourceOutSec: 8, events: [anEvent(0.5, 4, { speed: 0.5 })] }],
  ],
])('a chord that is %s does not click', async (name, clips) => {
  expect(sharpestCorner(await heard(await sound(`${name}.wav`, CHORD), clips))).toBeLessThan(0.0015);
});

test('a long sound runs on unchanged under many short ones', async () => {
  const path = await tone('long.wav');
  const project = aProject();
  project.assets.push(anAsset({ id: 'tone', kind: 'audio', hasVideo: false, path, durationSec: 20 }));
  const long = aClip({ assetId: 'tone', trackId: 'a1', sourceOutSec: 20, speed: 0.5, volume: 0.5 });
  const alone = await renderSound(buildExportPlan({ ...project, clips: [long] }));
  const short = Array.from({ length: 90 }, (_, index) => {
    const timelineStartSec = 1 + index * 0.4;
    return aClip({ assetId: 'tone', trackId: 'a2', timelineStartSec, sourceOutSec: 0.2 });
  });
  const together = await renderSound(buildExportPlan({ ...project, clips: [long, ...short] }));
  const isSame = (sec: number) => {
    const at = 2 * Math.round(sec * 48000);
    return Math.abs((together[at] as number) - (alone[at] as number)) < 0.001;
  };
  // These moments lie 0.1 s after a short sound ends and 0.1 s before the next begins, where the
  // long one has to be alone again.
  const between = short.map(({ timelineStartSec }) => timelineStartSec + 0.3);
  expect(together.length).toBe(40 * 96000);
  expect(between.filter((sec) => !isSame(sec))).toEqual([]);
  // Proves that the short sounds are there, by looking 0.1011 s into them: 22.24 waves, close to a
  // peak. At 0.1 s exactly the wave crosses zero and would seem absent.
  expect(between.filter((sec) => isSame(sec - 0.1989))).toEqual([]);
});

test.each([1, 2])('a sound of %d channels keeps its level', async (channels) => {
  const path = join(folder, `${channels}.wav`);
  const sides = Array(channels).fill('0.5*sin(2*PI*220*t)').join('|');
  await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc=${sides}:d=1:s=48000`, path]);
  const samples = await heard(path, [{ sourceOutSec: 1 }]);
  expect(samples.reduce((a, b) => Math.max(a, Math.abs(b)), 0)).toBeCloseTo(0.5, 2);
});

test('a volume with hundreds of events is followed to the end', async () => {
  const events = Array.from({ length: 200 }, (_, index) =>
    anEvent(index * 0.05, 0.01, { volume: index % 2 ? 1 : 0 }),
  );
  const samples = await heard(await tone('loud.wav'), [{ sourceOutSec: 10, events }]);
  // A window of 0.02 s holds more than four waves, so it meets a peak if the tone is on. At 9.83 s
  // event 196 rules, which began at 9.8 s and is even, so silent; 197 is loud from 9.85 s.
  const loudest = (fromSec: number) =>
    samples.subarray(fromSec * 48000, (fromSec + 0.02) * 48000).reduce((a, b) => Math.max(a, Math.abs(b)), 0);
  expect([9.83, 9.88, 9.93, 9.98].map(loudest).map((value) => value > 0.4)).toEqual([
    false,
    true,
    false,
    true,
  ]);
});

test.each<[string, Partial<Clip>]>([
  ['sped up', { sourceInSec: 2, sourceOutSec: 10, speed: 4 }],
  ['sampled', { sourceInSec: 0, sourceOutSec: 20, speed: 20 }],
  ['gliding in speed', { sourceInSec: 1, sourceOutSec: 9, events: [anEvent(0.5, 1, { speed: 5 })] }],
])('a sound that is %s lasts as long as its clip', async (_, clip) => {
  const end = clipEndSec(aClip(clip));
  // The second clip keeps the export going past the first, so a sound that runs over shows in the
  // silent second between them. The search stops 0.1 s before that clip begins.
  const samples = await heard(await tone(`for-${end}.wav`), [
    clip,
    { timelineStartSec: end + 1, sourceOutSec: 0.1 },
  ]);
  const last = samples.subarray(0, (end + 0.9) * 48000).findLastIndex((value) => Math.abs(value) > 0.05);
  expect(Math.abs(last / 48000 - end)).toBeLessThan(0.02);
});
