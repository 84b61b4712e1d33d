import { describe, expect, test, vi } from 'vitest';
import { peakInRange, quietThreshold } from '#shared/sound/peakMath';
import type { WaveformPeaks } from '#shared/types/media';
import { createEmptyProject } from '#shared/types/project';
import { speedUpQuietAction } from '#window/state/ops/quietCommand';
import { audibleClips, findQuietParts } from '#window/state/ops/quietParts';
import { speedUpRanges } from '#window/state/ops/speedUpOps';
import { aClip, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

type Span = readonly [fromSec: number, toSec: number];

/** A recording with sound in these spans and silence between them. */
function recording(lengthSec: number, sounds: readonly Span[], quiet = 0): WaveformPeaks {
  const peaks = Array.from({ length: lengthSec * 100 }, (_, index) =>
    sounds.some(([fromSec, toSec]) => index >= fromSec * 100 && index < toSec * 100) ? 0.5 : quiet,
  );
  return { peaksPerSec: 100, peaks };
}

const KEY_CLICKS = Array.from({ length: 24 }, (_, index): Span => [6 + index / 2, 6.03 + index / 2]);

describe('the quiet parts of a recording of 30 s', () => {
  test.each<{ heard: Span[]; quiet: Span[]; noise?: number }>([
    {
      heard: [
        [0, 5],
        [6, 10],
        [20, 30],
      ],
      quiet: [[10.15, 19.85]],
    },
    {
      heard: [
        [0, 5],
        [6, 10],
        [20, 30],
      ],
      quiet: [[10.15, 19.85]],
      noise: 0.01,
    },
    { heard: [[0, 5], ...KEY_CLICKS, [20, 30]], quiet: [[5.15, 19.85]] },
    {
      // A word's last syllables are short in a noisy room; what is typed right after it is no word.
      heard: [
        [0, 5],
        [5.1, 5.15],
        [5.3, 5.36],
        ...KEY_CLICKS.map(([from, to]): Span => [from - 0.45, to - 0.45]),
      ],
      quiet: [[5.51, 29.85]],
    },
    { heard: [[0, 22]], quiet: [[22.15, 29.85]] },
    { heard: [[3, 30]], quiet: [[0.15, 2.85]] },
    {
      heard: [
        [0, 10],
        [12.99, 30],
      ],
      quiet: [],
    },
    { heard: [], quiet: [[0.15, 29.85]] },
    { heard: [[0, 30]], quiet: [] },
  ])('heard in $heard: $quiet', ({ heard, quiet, noise }) => {
    const clip = aClip({ sourceOutSec: 30 });
    const parts = findQuietParts([clip], new Map([['movie', recording(30, heard, noise)]]));
    const rounded = parts.map(({ startSec, endSec }) =>
      [startSec, endSec].map((sec) => Number(sec.toFixed(6))),
    );
    expect(rounded).toEqual(quiet);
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
  const movie = aClip({ timelineStartSec: 5, sourceOutSec: 60, events: [anEvent(10, 0, { speed: 5 })] });
  expect(findQuietParts([movie], waveforms)).toEqual([{ startSec: 15.15, endSec: 20.85 }]);
  const song = aClip({ assetId: 'song', timelineStartSec: 16.5, sourceOutSec: 4 });
  const unread = aClip({ assetId: 'photo', timelineStartSec: 100 });
  expect(findQuietParts([movie, song, unread], waveforms)).toEqual([]);
  expect(findQuietParts([unread], waveforms)).toEqual([]);
});

test('what counts as sound depends on the file', () => {
  const dB = (waveform: WaveformPeaks) => Math.round(20 * Math.log10(quietThreshold(waveform)));
  // Music that is loud all the time is no silence.
  expect(dB(recording(10, [[0, 10]]))).toBe(-50);
  expect(dB(recording(10, [[0, 5]]))).toBe(-50);
  expect(dB(recording(10, [[0, 5]], 0.01))).toBe(-26);
  // The softer words of a voice in a noisy room are no silence either.
  expect(dB(recording(10, [[0, 5]], 0.09))).toBe(-15);
  expect(quietThreshold({ peaksPerSec: 100, peaks: [] })).toBe(1);
  const waveform = { peaksPerSec: 1, peaks: [0.1, 0.9, 0.3] };
  expect([peakInRange(waveform, 2.5, 1), peakInRange(waveform, 2, 99), peakInRange(waveform, 3, 9)]).toEqual([
    0.9, 0.3, 0,
  ]);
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
  const talk = recording(30, [
    [0, 5],
    [6, 10],
    [20, 30],
  ]);

  test('is one undo step and keeps the playhead on its picture', async () => {
    const edit = newEditor({ getWaveform: async () => talk });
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
    const answer = 'answer' in rest ? Promise.resolve(rest.answer) : undefined;
    const edit = newEditor(answer ? { getWaveform: () => answer } : {});
    edit.insert(media, 30);
    for (const asset of edit.store.project.assets) asset.path = `/media/${name}`;
    for (const track of edit.store.project.tracks) track.locked = 'locked' in rest;
    const [before, steps] = [edit.text(), edit.store.history.undoStack.length];
    await speedUpQuietAction(edit.store, null, null);
    expect(edit.said().at(-1)).toBe(`Speed up quiet: ${says}`);
    expect([edit.text(), edit.store.history.undoStack.length]).toEqual([before, steps]);
  });

  test('waits for the sound, while edits and other projects go on', async () => {
    let arrive: (waveform: WaveformPeaks) => void = () => {};
    const edit = newEditor({ getWaveform: () => new Promise((resolve) => (arrive = resolve)) });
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
