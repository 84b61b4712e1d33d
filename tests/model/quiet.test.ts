/*
 * Covers the way from a recording's peaks to faster stretches in the edit. First the quiet parts
 * are looked for in made-up peaks, then in written sound files with noise, soft voices and other
 * sounds, and then in clips with speeds and neighbours. After that come the speed-up of ranges and
 * the whole command, which waits for its waveforms while the edit may change. The helpers at the
 * top build the peaks and place them under one clip, so that times in the recording are also times
 * on the timeline.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { Waveforms } from '#main/media/waveform';
import type { TimeRange } from '#shared/project/time';
import type { WaveformPeaks } from '#shared/types/media';
import { createEmptyProject } from '#shared/types/project';
import { speedUpQuietAction } from '#window/state/ops/speed/quietCommand';
import { audibleClips, findQuietParts } from '#window/state/ops/speed/quietParts';
import { speedUpRanges } from '#window/state/ops/speed/speedUp';
import { aClip, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';
import {
  levelDb,
  madeTalk,
  madeWords,
  RATE,
  soundOf,
  whiteNoise,
  writeSamples,
} from '../support/noisySpeech';

type Span = readonly [fromSec: number, toSec: number, peak?: number];

/** A recording with sound in these spans, and silence or even noise between them. */
function recording(lengthSec: number, sounds: readonly Span[], noise = 0): WaveformPeaks {
  const peaks = new Array<number>(lengthSec * 100).fill(noise);
  // Spans are written in order and a later one replaces an earlier one where they overlap, so a
  // loud second inside a soft stretch has to come after it.
  for (const [fromSec, toSec, peak = 0.5] of sounds) {
    peaks.fill(peak, Math.round(fromSec * 100), Math.round(toSec * 100));
  }
  return { peaksPerSec: 100, peaks };
}

function quietOf(waveform: WaveformPeaks): TimeRange[] {
  // The clip is as long as its peaks: 3000 values at 100 per second make 30 s. The map's key has
  // to be the clip's asset id, or no waveform is found for it.
  const clip = aClip({ sourceOutSec: waveform.peaks.length / waveform.peaksPerSec });
  return findQuietParts([clip], new Map([['movie', waveform]]));
}

const rounded = ({ startSec, endSec }: TimeRange) => [startSec, endSec].map((sec) => Number(sec.toFixed(6)));

/**
 * Twenty-four clicks of 30 ms, one each half second, from 6 s to 17.53 s.
 */
const KEY_CLICKS = Array.from({ length: 24 }, (_, index): Span => [6 + index / 2, 6.03 + index / 2]);
const WORDS: Span[] = [
  [0, 5],
  [6, 10],
  [20, 30],
];

describe('the quiet parts of a recording of 30 s', () => {
  // Each quiet part keeps 0.15 s clear of the sound on both sides, and of the recording's ends as
  // well: silence from 10 to 20 s gives 10.15 to 19.85. The second between 5 and 6 s is too short
  // to count, as is a gap of 2.99 s. Short syllables right after speech still belong to it, so the
  // quiet there begins at 5.36 + 0.15 = 5.51 s, while the clicks that follow do not interrupt it.
  test.each<{ sounds: Span[]; quiet: Span[]; noise?: number }>([
    { sounds: WORDS, quiet: [[10.15, 19.85]] },
    { sounds: WORDS, quiet: [[10.15, 19.85]], noise: 0.01 },
    { sounds: WORDS, quiet: [[10.15, 19.85]], noise: 0.1 },
    { sounds: [[0, 5], ...KEY_CLICKS, [20, 30]], quiet: [[5.15, 19.85]] },
    // A word's last syllables are short in a noisy room; what is typed after it is no word.
    { sounds: [[0, 5], [5.1, 5.15], [5.3, 5.36], ...KEY_CLICKS], quiet: [[5.51, 29.85]] },
    {
      sounds: [
        [0, 5, 0.05],
        [20, 30, 0.008],
      ],
      quiet: [[5.15, 19.85]],
    },
    { sounds: [[0, 22]], quiet: [[22.15, 29.85]] },
    { sounds: [[3, 30]], quiet: [[0.15, 2.85]] },
    {
      sounds: [
        [0, 10],
        [12.99, 30],
      ],
      quiet: [],
    },
    { sounds: [], quiet: [[0.15, 29.85]] },
    { sounds: [[0, 30]], quiet: [] },
  ])('with sound in $sounds: $quiet', ({ sounds, quiet, noise }) => {
    expect(quietOf(recording(30, sounds, noise)).map(rounded)).toEqual(quiet);
  });
});

test('a talk in which one second is loud keeps its speed', () => {
  // The loud second is fifty times the level of the rest. If it set the measure for what is quiet,
  // the soft talk around it would be taken for a pause; only 50 to 60 s may be found.
  const talk = recording(120, [
    [0, 50, 0.02],
    [60, 120, 0.02],
    [70, 71, 1],
  ]);
  expect(quietOf(talk).map(rounded)).toEqual([[50.15, 59.85]]);
});

describe('somebody speaks three times, with pauses of 5 s', () => {
  let folder: string;
  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  });
  afterAll(() => rm(folder, { recursive: true }));

  const EVERY_SEC = 7.5;
  // The voices are made while the tests are being collected, because test.each needs their names
  // then. The folder exists only once beforeAll has run, so nothing out here may use it.
  const VOICES = {
    'a voice that hisses its consonants': madeWords(3).voice.subarray(0.2 * RATE, 2.7 * RATE),
    'a voice that sways': madeTalk(3).subarray(RATE),
  };

  function talkOf(voice: Float32Array): Float32Array {
    // The turns begin at 0, 7.5 and 15 s in 22.5 s of samples. Silence follows the last turn too,
    // which is why three pauses are expected and not two.
    const talk = new Float32Array(3 * EVERY_SEC * RATE);
    for (const turn of [0, 1, 2]) talk.set(voice, turn * EVERY_SEC * RATE);
    return talk;
  }

  async function quietIn(name: string, samples: Float32Array): Promise<TimeRange[]> {
    // The name becomes a file name and has to differ from call to call, so that no recording
    // overwrites another in the shared folder.
    const path = join(folder, `${name}.wav`);
    await writeSamples(path, samples);
    return quietOf(await new Waveforms(join(folder, 'waveforms')).getWaveform(path));
  }

  function expectPauses(parts: readonly TimeRange[], voice: Float32Array, where: string): void {
    expect(parts, where).toHaveLength(3);
    for (const [turn, { startSec, endSec }] of parts.entries()) {
      // Both limits guard the voice: a pause may reach at most 0.15 s into the turn before or
      // after it. With a voice of 2.5 s, the second pause has to start after 9.85 s and end before
      // 15.15 s. A pause that is found too short passes.
      expect(startSec, where).toBeGreaterThan(turn * EVERY_SEC + voice.length / RATE - 0.15);
      expect(endSec, where).toBeLessThan((turn + 1) * EVERY_SEC + 0.15);
    }
  }

  test.each(Object.entries(VOICES))('%s: all pauses are found in any room', async (name, voice) => {
    const talk = talkOf(voice);
    // Drawn once and then only scaled, so the rooms of one voice differ in loudness and in nothing
    // else.
    const noise = talk.map(whiteNoise());
    for (let noiseDb = -70; noiseDb <= -35; noiseDb += 5) {
      // Decibels turn into a factor on the samples: noise that is 20 dB louder than wanted is
      // multiplied by 10 ** (-20 / 20) = 0.1.
      const factor = 10 ** ((noiseDb - levelDb(noise)) / 20);
      const noisy = talk.map((sample, at) => sample + factor * (noise[at] as number));
      const parts = await quietIn(`${name} ${noiseDb}`, noisy);
      expectPauses(parts, voice, `noise at ${noiseDb} dB`);
    }
  });

  test.each(Object.entries(VOICES))('%s: pauses alone are found where it is soft', async (name, voice) => {
    const peak = voice.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0);
    for (const peakDb of [-20, -30, -36]) {
      // Dividing by the peak brings the loudest sample to 1 before it is lowered, so -20 dB leaves
      // it at 0.1 whatever the voice's own level was.
      const soft = talkOf(voice).map((sample) => (sample * 10 ** (peakDb / 20)) / peak);
      expectPauses(await quietIn(`${name} ${peakDb}`, soft), voice, `peaks of ${peakDb} dB`);
    }
  });

  const hiss = whiteNoise(3);
  // The rain is steady. The sea swells between half and twice its level about every 7.7 s. The pan
  // is struck every 0.7 s and dies away almost to nothing between strokes, so each stroke leaves a
  // soft moment that must not pass for a pause.
  test.each<[string, (sec: number) => number]>([
    ['rain', hiss],
    ['the sea', (sec) => 2 ** Math.sin(2 * Math.PI * 0.13 * sec) * hiss()],
    ['a pan', (sec) => Math.exp(-8 * (sec % 0.7)) * Math.sin(2 * Math.PI * 1100 * sec)],
  ])('%s as loud as the voice plays on as it is', async (name, soundAt) => {
    const voice = VOICES['a voice that sways'];
    const talk = talkOf(voice);
    const sound = soundOf(EVERY_SEC, soundAt);
    const factor = 10 ** ((levelDb(voice) - levelDb(sound)) / 20);
    // Fills the whole second turn, voice and pause alike, from 7.5 to 15 s. Two pauses are left,
    // one before the sound and one after the third turn.
    talk.set(
      sound.map((sample) => factor * sample),
      EVERY_SEC * RATE,
    );
    const parts = await quietIn(name, talk);
    expect(parts).toHaveLength(2);
    expect(parts[0]?.endSec).toBeLessThan(EVERY_SEC);
    expect(parts[1]?.startSec).toBeGreaterThan(2 * EVERY_SEC);
  });
});

test('the quiet of a clip lies where its speeds and its neighbours put it', () => {
  const waveforms = new Map([
    [
      'movie',
      recording(60, [
        [0, 10],
        [40, 60],
      ]),
    ],
    ['song', recording(60, [[0, 2]])],
  ]);
  // Source seconds 10 to 40 are silent and play at 5x, so they take 6 s on the timeline, from 15
  // to 21 s. The margin of 0.15 s is taken there and not in the source.
  const movie = aClip({ timelineStartSec: 5, sourceOutSec: 60, events: [anEvent(10, 0, { speed: 5 })] });
  expect(findQuietParts([movie], waveforms).map(rounded)).toEqual([[15.15, 20.85]]);
  // Sounds from 16.5 to 18.5 s and leaves 1.5 s of quiet before it and 2.5 s after it, both too
  // short to count.
  const song = aClip({ assetId: 'song', timelineStartSec: 16.5, sourceOutSec: 4 });
  // No waveform is known for this asset. Such a clip must not pass for silence, not even when it
  // stands alone.
  const unread = aClip({ assetId: 'photo', timelineStartSec: 100 });
  expect(findQuietParts([movie, song, unread], waveforms)).toEqual([]);
  expect(findQuietParts([unread], waveforms)).toEqual([]);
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
    // Ten seconds at 5x take 2 s and save 8. The count of 3 is one fast piece for each track.
    const { result } = speedUpRanges(edit.store.project, [{ startSec: 10, endSec: 20 }], 5);
    expect(result).toEqual({ ranges: 1, clips: 3, savedSec: 8 });
    for (const track of ['v1', 'a1', 'a2']) expect(edit.layout(track)).toBe('0-10 10-12 12-22');
    const [, picture, last] = edit.store.clipsOnTrack('v1');
    const [, sound] = edit.store.clipsOnTrack('a1');
    expect([picture?.speed, last?.speed, last?.sourceInSec]).toEqual([5, 1, 20]);
    // The fast picture and the fast sound have to stay linked to each other after the split.
    expect(picture?.linkGroupId).toBe(sound?.linkGroupId);
  });

  test('leaves locked tracks whole, and nothing changes for no range or factor', () => {
    const edit = newEditor();
    edit.insert('movie', 30);
    const { project } = edit.store;
    const before = edit.text();
    const speedUp = (endSec: number, factor: number) =>
      speedUpRanges(project, [{ startSec: 10, endSec }], factor).result;
    // A factor of 1 changes no speed, and a range of 0.00005 s is too short to cut out. Both must
    // leave the document's text as it was.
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
    // The first range shrinks from 5 s to 1 s and pulls the second one forward to 11 s. So 4.5 s
    // becomes 2 + 2.5 / 5 = 2.5, and 16 s becomes 11 + 1 / 5 = 11.2.
    const moved = [1, 4.5, 10, 16, 30].map((sec) => time.timeAfter(sec));
    expect(moved.map((sec) => Number(sec.toFixed(6)))).toEqual([1, 2.5, 6, 11.2, 18]);
  });
});

describe('Speed Up Quiet', () => {
  const talk = recording(30, WORDS);

  test('is one undo step and keeps the playhead on its picture', async () => {
    const edit = newEditor({ getWaveform: async () => talk });
    edit.insert('movie', 30);
    edit.playhead(25);
    const before = edit.text();
    await speedUpQuietAction(edit.store, edit.clock, null);
    expect(edit.said()).toEqual([
      'Speed up quiet: listening...',
      'Speed up quiet: 1 quiet part now plays 5x. 0:30 -> 0:22. Z undoes it.',
    ]);
    expect(edit.store.clipsOnTrack('a1').map(({ speed }) => speed)).toEqual([1, 5, 1]);
    // The quiet part lasts 9.7 s and four fifths of it are saved, which puts the playhead near
    // 17.24 s. One decimal place leaves room for edges that do not fall exactly there.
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
      answer: recording(30, [[0, 30]]),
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
    // Cases without an answer get an editor without a getWaveform of their own. The film gets an
    // answer it must not need, since it has no sound to listen to.
    const answer = 'answer' in rest ? Promise.resolve(rest.answer) : undefined;
    const edit = newEditor(answer ? { getWaveform: () => answer } : {});
    edit.insert(media, 30);
    for (const asset of edit.store.project.assets) asset.path = `/media/${name}`;
    for (const track of edit.store.project.tracks) track.locked = 'locked' in rest;
    // A refusal may neither change the document nor leave an undo step that does nothing.
    const [before, steps] = [edit.text(), edit.store.history.undoStack.length];
    await speedUpQuietAction(edit.store, null, null);
    expect(edit.said().at(-1)).toBe(`Speed up quiet: ${says}`);
    expect([edit.text(), edit.store.history.undoStack.length]).toEqual([before, steps]);
  });

  test('hears what is cut and placed while it listens', async () => {
    const answers = new Map<string, (sound: WaveformPeaks) => void>();
    const edit = newEditor({
      // Keeps each request open until the test answers it by path, which leaves time to edit in
      // between. Both movies share one path and so one answer.
      getWaveform: (path) => new Promise((resolve) => void answers.set(path, resolve)),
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
    // The song is asked for only after the first answer has arrived, so its resolver is not there
    // at once.
    await vi.waitFor(() => expect(answers.size).toBe(2));
    answers.get('/media/song 20')?.(recording(20, [[0, 20]]));
    await done;
    const fast = edit.store.clipsOnTrack('a1').filter(({ speed }) => speed === 5);
    // The song sounds from 35 to 55 s, over the pause of the second movie. That leaves the pause
    // at 10.15 s, which rounds to 10.
    expect(fast.map((clip) => Math.round(clip.timelineStartSec))).toEqual([10]);
  });

  test('listens to nothing but the picked clip and its pieces, whatever is placed meanwhile', async () => {
    let arrive: (sound: WaveformPeaks) => void = () => {};
    // Only the latest request can be answered. If a song were asked for as well, one request would
    // stay open and done would not settle.
    const edit = newEditor({ getWaveform: () => new Promise((resolve) => (arrive = resolve)) });
    const picked = edit.insert('movie', 30);
    for (const asset of edit.store.project.assets) asset.path = '/media/picked';
    edit.insert('song', 20, 40, 'a1');
    // Whoever picks a clip means it, muted or not.
    for (const clip of edit.store.project.clips) clip.muted = true;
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
    let arrive: (sound: WaveformPeaks) => void = () => {};
    const edit = newEditor({ getWaveform: () => new Promise((resolve) => (arrive = resolve)) });
    const listenTo = (path: string) => {
      edit.insert('movie', 30);
      for (const asset of edit.store.project.assets) asset.path = path;
      return speedUpQuietAction(edit.store, null, null);
    };
    const first = listenTo('/media/late answer');
    // Reading the messages also empties them, so the next check sees just the answer to the second
    // press.
    edit.said();
    await speedUpQuietAction(edit.store, null, null);
    expect(edit.said()).toEqual(['Speed up quiet: still listening to the last press.']);
    // Undo and redo replace every clip.
    edit.store.addTrack('video');
    edit.undo();
    arrive(talk);
    await first;
    // The clip objects from before the undo are gone by now, so the result has to be applied to
    // the clips that took their place.
    expect(edit.store.clipsOnTrack('a1')).toHaveLength(3);

    edit.store.loadProject(createEmptyProject('Second', 'portrait_1080p'), null);
    const second = listenTo('/media/too late');
    // The next request overwrites arrive, so the resolver of the second project is put aside
    // first.
    const arriveSecond = arrive;
    edit.store.loadProject(createEmptyProject('Third', 'portrait_1080p'), null);
    // A press in the new project goes through although the one before is still waiting; the late
    // answer must then leave this project untouched.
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
