import { describe, expect, test, vi } from 'vitest';
import type { TimeRange } from '#shared/project/time';
import { type HeardMoments, heardMoments } from '#shared/sound/heardMoments';
import { SPECTRUM_BANDS, SPECTRUM_FLOOR_DB, SPECTRUM_MAX_HZ, SPECTRUM_MIN_HZ } from '#shared/spectrum/levels';
import { SpectrumAccumulator } from '#shared/spectrum/spectrumAccumulator';
import type { SpectrumLevels } from '#shared/types/media';
import { createEmptyProject } from '#shared/types/project';
import { speedUpQuietAction } from '#window/state/ops/quietCommand';
import { audibleClips, findQuietParts } from '#window/state/ops/quietParts';
import { speedUpRanges } from '#window/state/ops/speedUpOps';
import { aClip, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';
import { levelDb, madeWords, RATE, whiteNoise } from '../support/noisySpeech';

type Span = readonly [fromSec: number, toSec: number];

const PER_SEC = 40;

/** A recording with sound in these spans, and silence or even noise between them. */
function recording(lengthSec: number, sounds: readonly Span[], noiseLevel = 0): SpectrumLevels {
  const levels = new Uint8Array(lengthSec * PER_SEC * SPECTRUM_BANDS).fill(noiseLevel);
  const placeOf = (sec: number) => Math.round(sec * PER_SEC) * SPECTRUM_BANDS;
  for (const [fromSec, toSec] of sounds) levels.fill(200, placeOf(fromSec), placeOf(toSec));
  return {
    ...{ colsPerSec: PER_SEC, bands: SPECTRUM_BANDS, floorDb: SPECTRUM_FLOOR_DB, levels },
    ...{ minHz: SPECTRUM_MIN_HZ, maxHz: SPECTRUM_MAX_HZ },
  };
}

const heard = (...recorded: Parameters<typeof recording>) => heardMoments(recording(...recorded));

/** To a twentieth of a second: sounds are known a fortieth of one at a time. */
const near = ({ startSec, endSec }: TimeRange) => [startSec, endSec].map((sec) => Math.round(sec * 20) / 20);

const KEY_CLICKS = Array.from({ length: 24 }, (_, index): Span => [6 + index / 2, 6.05 + index / 2]);

describe('the quiet parts of a recording of 30 s', () => {
  test.each<{ sounds: Span[]; quiet: Span[] }>([
    {
      sounds: [
        [0, 5],
        [6, 10],
        [20, 30],
      ],
      quiet: [[10.15, 19.85]],
    },
    { sounds: [[0, 5], ...KEY_CLICKS, [20, 30]], quiet: [[5.15, 19.85]] },
    { sounds: [[0, 22]], quiet: [[22.15, 29.85]] },
    { sounds: [[3.1, 30]], quiet: [[0.15, 2.95]] },
    {
      sounds: [
        [0, 10],
        [12.9, 30],
      ],
      quiet: [],
    },
    { sounds: [], quiet: [[0.15, 29.85]] },
    { sounds: [[0, 30]], quiet: [] },
  ])('with sound in $sounds: $quiet', ({ sounds, quiet }) => {
    const clip = aClip({ sourceOutSec: 30 });
    expect(findQuietParts([clip], new Map([['movie', heard(30, sounds)]])).map(near)).toEqual(quiet);
  });
});

test('a few words in minutes of noise are no part of it', () => {
  const sounds = new Map([['movie', heard(600, [[300, 305]], 100)]]);
  expect(findQuietParts([aClip({ sourceOutSec: 600 })], sounds).map(near)).toEqual([
    [0.15, 299.85],
    [305.15, 599.85],
  ]);
});

function quietOver(voice: Float32Array, noise: Float32Array, noiseDb: number): TimeRange[] {
  const factor = 10 ** ((noiseDb - levelDb(noise)) / 20);
  const spectrum = new SpectrumAccumulator(RATE);
  const samples = Int16Array.from(voice, (sample, at) => 32768 * (sample + factor * (noise[at] as number)));
  spectrum.push(new Uint8Array(samples.buffer));
  const clip = aClip({ sourceOutSec: voice.length / RATE });
  return findQuietParts([clip], new Map([['movie', heardMoments(spectrum.finish())]]));
}

const swaying = (sec: number) => 2 ** Math.sin(2 * Math.PI * 0.13 * sec);

test.each([
  { what: 'traffic that swells and sinks', levelsDb: [-60, -48, -40, -34], softness: 0, loudness: swaying },
  { what: 'a loud room', levelsDb: [-38, -34, -30], softness: 0.7, loudness: () => 1 },
])('a few words in $what are no part of it', ({ levelsDb, softness, loudness }) => {
  const { voice } = madeWords(3);
  const talk = new Float32Array(40 * RATE);
  talk.set(voice, 20 * RATE);
  const next = whiteNoise();
  let [first, second] = [0, 0];
  const noise = talk.map((_, at) => {
    first = softness * first + (1 - softness) * next();
    second = softness * second + (1 - softness) * first;
    return loudness(at / RATE) * second;
  });
  for (const noiseDb of levelsDb) {
    const parts = quietOver(talk, noise, noiseDb);
    expect(parts, `noise at ${noiseDb} dB`).toHaveLength(2);
    expect(parts[0]?.endSec).toBeLessThan(20.2);
    expect(parts[1]?.startSec).toBeGreaterThan(22.7);
  }
});

test('more noise makes pauses no harder to find, and no word plays fast', () => {
  const { voice, consonants } = madeWords(3);
  const [firstSec, lastSec] = [consonants[0]?.[0] ?? 0, consonants.at(-1)?.[1] ?? 0].map(
    (at) => at / RATE,
  ) as [number, number];
  const next = whiteNoise();
  const talk = new Float32Array(15 * RATE);
  const startsSec = [0, 6, 12];
  for (const sec of startsSec) talk.set(voice.subarray(0, lastSec * RATE), Math.round(sec * RATE));
  const noise = talk.map(next);
  for (let noiseDb = -70; noiseDb <= -30; noiseDb += 1) {
    const parts = quietOver(talk, noise, noiseDb);
    expect(parts, `noise at ${noiseDb} dB`).toHaveLength(2);
    for (const [at, { startSec, endSec }] of parts.entries()) {
      expect(startSec).toBeGreaterThan((startsSec[at] ?? 0) + lastSec);
      expect(endSec).toBeLessThan((startsSec[at + 1] ?? 0) + firstSec);
    }
  }
});

test('the quiet of a clip lies where its speeds and its neighbours put it', () => {
  const sounds = new Map([
    [
      'movie',
      heard(60, [
        [0, 10],
        [40, 60],
      ]),
    ],
    ['song', heard(60, [[0, 2]])],
  ]);
  const movie = aClip({ timelineStartSec: 5, sourceOutSec: 60, events: [anEvent(10, 0, { speed: 5 })] });
  expect(findQuietParts([movie], sounds).map(near)).toEqual([[15.15, 20.85]]);
  const song = aClip({ assetId: 'song', timelineStartSec: 16.5, sourceOutSec: 4 });
  const unread = aClip({ assetId: 'photo', timelineStartSec: 100 });
  expect(findQuietParts([movie, song, unread], sounds)).toEqual([]);
  expect(findQuietParts([unread], sounds)).toEqual([]);
});

test('only clips that can be heard are listened to', () => {
  const clips = [
    aClip({ trackId: 'a1' }),
    aClip({ trackId: 'a1', muted: true }),
    aClip({ trackId: 'a1', volume: 0 }),
    aClip({ trackId: 'a1', volume: 0, events: [anEvent(1, 1, { volume: 1 })] }),
    aClip({ trackId: 'a2' }),
    aClip({ trackId: 'v1', assetId: 'photo' }),
  ];
  const project = aProject(clips);
  for (const track of project.tracks) track.muted = track.id === 'a2';
  expect(audibleClips(project)).toEqual([clips[0], clips[3]]);
});

describe('a range that plays faster', () => {
  test('is cut out on every unlocked track, and all after it follows', () => {
    const edit = newEditor();
    edit.insert('movie', 30);
    edit.insert('song', 30, 0, 'a2');
    const { result } = speedUpRanges(edit.store.project, [{ startSec: 10, endSec: 20 }], 5);
    expect(result).toEqual({ ranges: 1, clips: 3, savedSec: 8 });
    for (const track of ['v1', 'a1', 'a2']) expect(edit.layout(track)).toBe('0-10 10-12 12-22');
    const [, picture, last] = edit.store.clipsOnTrack('v1');
    const [, sound] = edit.store.clipsOnTrack('a1');
    expect([picture?.speed, last?.speed, last?.sourceInSec]).toEqual([5, 1, 20]);
    expect(picture?.linkGroupId).toBe(sound?.linkGroupId);
  });

  test('leaves locked tracks whole, and nothing changes for no range or factor', () => {
    const edit = newEditor();
    edit.insert('movie', 30);
    const { project } = edit.store;
    const before = edit.text();
    const speedUp = (endSec: number, factor: number) =>
      speedUpRanges(project, [{ startSec: 10, endSec }], factor).result;
    expect([speedUp(20, 1).clips, speedUp(10.00005, 5).clips]).toEqual([0, 0]);
    expect(edit.text()).toBe(before);
    for (const track of project.tracks) track.locked = track.id === 'a1';
    speedUp(20, 5);
    expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-10 10-12 12-22', '0-30']);
  });

  test('moves the later ranges, and every moment with its picture', () => {
    const edit = newEditor();
    edit.insert('film', 30);
    const ranges = [
      { startSec: 2, endSec: 7 },
      { startSec: 15, endSec: 25 },
    ];
    const { result, time } = speedUpRanges(edit.store.project, ranges, 5);
    expect(result).toEqual({ ranges: 2, clips: 2, savedSec: 12 });
    expect(edit.layout('v1')).toBe('0-2 2-3 3-11 11-13 13-18');
    const moved = [1, 4.5, 10, 16, 30].map((sec) => time.timeAfter(sec));
    expect(moved.map((sec) => Number(sec.toFixed(6)))).toEqual([1, 2.5, 6, 11.2, 18]);
  });
});

describe('Speed Up Quiet', () => {
  const talk = heard(30, [
    [0, 5],
    [6, 10],
    [20, 30],
  ]);

  test('is one undo step and keeps the playhead on its picture', async () => {
    const edit = newEditor({ getHeardMoments: async () => talk });
    edit.insert('movie', 30);
    edit.playhead(25);
    const before = edit.text();
    await speedUpQuietAction(edit.store, edit.clock, null);
    expect(edit.said()).toEqual([
      'Speed up quiet: listening...',
      'Speed up quiet: 1 quiet part now play 5x. 0:30 -> 0:22. Z undoes it.',
    ]);
    expect(edit.store.clipsOnTrack('a1').map(({ speed }) => speed)).toEqual([1, 5, 1]);
    expect(edit.store.playheadSec).toBeCloseTo(25 - 9.7 * 0.8, 1);
    edit.undo();
    expect(edit.text()).toBe(before);
  });

  test.each([
    {
      name: 'nothing sounds',
      media: 'film',
      answer: talk,
      says: 'there is no clip with sound to listen to.',
    },
    { name: 'no file can be read', media: 'movie', says: 'the sound of those clips could not be read.' },
    {
      name: 'it is never quiet',
      media: 'movie',
      answer: heard(30, [[0, 30]]),
      says: 'no quiet stretch of 3 s or more was found.',
    },
    {
      name: 'all tracks are locked',
      media: 'movie',
      answer: talk,
      locked: true,
      says: 'the quiet stretches are only on locked tracks.',
    },
  ] as const)('says so when $name', async ({ name, media, says, ...rest }) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const answer = 'answer' in rest ? Promise.resolve(rest.answer) : undefined;
    const edit = newEditor(answer ? { getHeardMoments: () => answer } : {});
    edit.insert(media, 30);
    for (const asset of edit.store.project.assets) asset.path = `/media/${name}`;
    for (const track of edit.store.project.tracks) track.locked = 'locked' in rest;
    const [before, steps] = [edit.text(), edit.store.history.undoStack.length];
    await speedUpQuietAction(edit.store, null, null);
    expect(edit.said().at(-1)).toBe(`Speed up quiet: ${says}`);
    expect([edit.text(), edit.store.history.undoStack.length]).toEqual([before, steps]);
  });

  test('hears what is cut and placed while it listens', async () => {
    const answers = new Map<string, (sound: HeardMoments) => void>();
    const edit = newEditor({
      getHeardMoments: (path) => new Promise((resolve) => void answers.set(path, resolve)),
    });
    edit.insert('movie', 30);
    edit.insert('movie', 30);
    for (const asset of edit.store.project.assets) asset.path = '/media/cut meanwhile';
    edit.store.selectClip(null);
    const done = speedUpQuietAction(edit.store, null, null);
    edit.playhead(2);
    edit.cut();
    edit.insert('song', 20, 35, 'a2');
    answers.get('/media/cut meanwhile')?.(talk);
    await vi.waitFor(() => expect(answers.size).toBe(2));
    answers.get('/media/song 20')?.(heard(20, [[0, 20]]));
    await done;
    const fast = edit.store.clipsOnTrack('a1').filter(({ speed }) => speed === 5);
    expect(fast.map((clip) => Math.round(clip.timelineStartSec))).toEqual([10]);
  });

  test('listens to nothing but the picked clip and its pieces, whatever is placed meanwhile', async () => {
    let arrive: (sound: HeardMoments) => void = () => {};
    const edit = newEditor({ getHeardMoments: () => new Promise((resolve) => (arrive = resolve)) });
    const picked = edit.insert('movie', 30);
    for (const asset of edit.store.project.assets) asset.path = '/media/picked';
    edit.insert('song', 20, 40, 'a1');
    edit.select(picked);
    const done = speedUpQuietAction(edit.store, null, null);
    edit.playhead(2);
    edit.cut();
    edit.insert('song', 20, 80, 'a1');
    arrive(talk);
    await done;
    const fast = edit.store.clipsOnTrack('a1').filter(({ speed }) => speed === 5);
    expect(fast.map((clip) => Math.round(clip.timelineStartSec))).toEqual([10]);
  });

  test('waits for the sound, while edits and other projects go on', async () => {
    let arrive: (sound: HeardMoments) => void = () => {};
    const edit = newEditor({ getHeardMoments: () => new Promise((resolve) => (arrive = resolve)) });
    const listenTo = (path: string) => {
      edit.insert('movie', 30);
      for (const asset of edit.store.project.assets) asset.path = path;
      return speedUpQuietAction(edit.store, null, null);
    };
    const first = listenTo('/media/late answer');
    edit.said();
    await speedUpQuietAction(edit.store, null, null);
    expect(edit.said()).toEqual(['Speed up quiet: still listening to the last press.']);
    // Undo and redo replace every clip.
    edit.store.addTrack('video');
    edit.undo();
    arrive(talk);
    await first;
    expect(edit.store.clipsOnTrack('a1')).toHaveLength(3);

    edit.store.loadProject(createEmptyProject('Second', 'portrait_1080p'), null);
    const second = listenTo('/media/too late');
    const arriveSecond = arrive;
    edit.store.loadProject(createEmptyProject('Third', 'portrait_1080p'), null);
    const third = listenTo('/media/in time');
    const before = edit.text();
    arriveSecond(talk);
    await second;
    expect(edit.text()).toBe(before);
    arrive(talk);
    await third;
    expect(edit.store.clipsOnTrack('a1')).toHaveLength(3);
  });
});
