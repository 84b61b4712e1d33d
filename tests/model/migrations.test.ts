/*
 * Checks that stored projects of formats 1 to 8 open as format 8, that foreign or newer files are
 * refused, and that damaged ones open with what can be saved. Sample projects are built for a
 * given format, damaged where a test needs it, and passed to readProject, which returns the
 * project and the names of lost clips. Migration and the cleaning of tint tracks are also called
 * on their own. Some results go on into an editor or the event lines, to show that they can be
 * used and not merely parsed.
 */
import { describe, expect, test } from 'vitest';
import { eventTransform } from '#shared/lines/placementLines';
import { migrateProject } from '#shared/migrations/migrateProject';
import { readProject } from '#shared/project/readProject';
import { cleanTintTrack } from '#shared/tint/cleanTintTrack';
import { defaultChromaKey } from '#shared/types/key';
import { type Clip, createEmptyProject, defaultTransform } from '#shared/types/project';
import { neutralLook } from '#shared/types/tint';
import { anAsset } from '../support/documents';
import { newEditor } from '../support/editor';
import { faults } from '../support/faults';

const keyframes = [
  { kind: 'scale', atSec: 1, scale: 1 },
  { kind: 'scale', atSec: 3, scale: 2 },
];
/**
 * What the two keyframes must become: it starts at 1 s with the first, lasts 3 - 1 = 2 s up to the
 * second, and aims at the second's scale of 2. The id is fixed, as the tests expect the same event
 * whether it was migrated or stored.
 */
const event = { id: 'ev-c1-0', atSec: 1, durSec: 2, scale: 2, x: 0, y: 0 };

/** One clip at twice its speed that grows, as each version of the program stored it. */
function storedProject(version: number) {
  // An empty project of today already has the newer lists, so they are taken off here and put back
  // below from the format that brought them. A new format needs its members added here under a
  // version condition.
  const { guides: _, captionFiles: __, markers: ___, ...first } = createEmptyProject('Old', 'portrait_1080p');
  const clip = {
    id: 'c1',
    assetId: 'asset',
    trackId: 'v1',
    timelineStartSec: 0,
    sourceInSec: 0,
    sourceOutSec: 10,
    volume: 1,
    muted: false,
    transform: defaultTransform(),
    ...(version >= 2 && { speed: 2, linkGroupId: 'link' }),
    ...(version >= 3 && version < 7 && { keyframes }),
    ...(version >= 4 && { lowCutHz: 80, highCutHz: 9000 }),
    ...(version >= 7 && { events: [event] }),
  };
  return {
    ...first,
    formatVersion: version,
    assets: [anAsset({ id: 'asset' })],
    clips: [clip],
    ...(version >= 5 && { guides: [{ id: 'guide', axis: 'h', at: 0.5 }] }),
    ...(version >= 6 && { captionFiles: [{ id: 'srt', path: '/a.srt', name: 'a.srt', cues: [] }] }),
    ...(version >= 8 && { markers: [{ id: 'mk', atSec: 1 }] }),
  };
}

describe('a stored project opens', () => {
  test.each([1, 2, 3, 4, 5, 6, 7, 8])('from format %i', (version) => {
    // The trip through JSON hands the reader a fresh copy, as if from disk, so it cannot alter the
    // keyframes and event shared by the tests.
    const { project } = readProject(JSON.parse(JSON.stringify(storedProject(version))));
    expect(project).toMatchObject({ formatVersion: 8, name: 'Old' });
    // Members a format did not know get neutral values: speed 1, no link, filters at 0 and 20000
    // Hz, no events. The comparison is complete, so keyframes left behind on a clip would fail it.
    expect(project.clips).toEqual([
      {
        ...storedProject(1).clips[0],
        speed: version >= 2 ? 2 : 1,
        linkGroupId: version >= 2 ? 'link' : null,
        lowCutHz: version >= 4 ? 80 : 0,
        highCutHz: version >= 4 ? 9000 : 20000,
        events: version >= 3 ? [event] : [],
      },
    ]);
    expect(project.guides).toHaveLength(version >= 5 ? 1 : 0);
    expect(project.captionFiles).toHaveLength(version >= 6 ? 1 : 0);
    expect(project.markers).toHaveLength(version >= 8 ? 1 : 0);
  });

  test('without a version as one of the first', () => {
    // With no formatVersion the reader has to start from format 1 and run through the whole chain
    // of changes.
    const { formatVersion: _, ...oldest } = storedProject(1);
    expect(readProject(oldest).project.clips[0]).toMatchObject({ speed: 1, events: [] });
  });

  test('without its guides, caption files and markers', () => {
    const { guides: _, captionFiles: __, markers: ___, ...bare } = storedProject(8);
    expect(readProject(bare).project).toMatchObject({ guides: [], captionFiles: [], markers: [] });
  });

  test('and opens again as the very same text', () => {
    // A hue of 400 gives the first reading something to correct. The second must find nothing left
    // to do, and comparing text also catches members that change their order.
    const text = JSON.stringify(readProject({ ...storedProject(5), tint: { base: { hue: 400 } } }).project);
    expect(JSON.stringify(readProject(JSON.parse(text)).project)).toBe(text);
  });
});

test('keyframes play on as events, from the place where they started', () => {
  const stored = storedProject(6);
  const clip = {
    ...stored.clips[0],
    transform: { ...defaultTransform(), scale: 7, x: 9 },
    keyframes: [
      { kind: 'scale', atSec: 9, scale: 0.5 },
      { kind: 'scale', atSec: 1, scale: 1 },
      { kind: 'position', atSec: 1.00005, x: 0, y: 0 },
      { kind: 'scale', atSec: 3, scale: 2 },
      { kind: 'position', atSec: 3, x: 100, y: 0 },
      { kind: 'speed', atSec: 4, speed: 3 },
      { kind: 'scale', atSec: 8, scale: 2 },
    ],
  };
  const migrated = migrateProject({ ...stored, clips: [clip] }).clips[0] as unknown as Clip;
  expect(migrated).not.toHaveProperty('keyframes');
  expect(migrated.transform).toMatchObject({ scale: 1, x: 0 });
  // From 3 to 8 the scale stays at 2, so there is no event for that stretch. The second event
  // starts at 8 and lasts until 9.
  expect(migrated.events.map(({ atSec, durSec }) => [atSec, durSec])).toEqual([
    [1, 2],
    [8, 1],
  ]);
  // The clip starts at 0, so these seconds are also offsets into it. At 8.5 the scale is halfway
  // from 2 to 0.5, while x holds its 100 because no position follows.
  const shown = [0, 2, 6, 8.5, 9.5].map((sec) => eventTransform(migrated, sec));
  expect(shown.map(({ scale }) => scale)).toEqual([1, 1.5, 2, 1.25, 0.5]);
  expect(shown.map(({ x }) => x)).toEqual([0, 50, 100, 100, 100]);
});

test('a project from a newer version is refused and left as it was', () => {
  // The tint is nonsense for format 8, yet the version must be what gets reported, so it has to be
  // tested before the content is read.
  const newer = { formatVersion: 9, tint: 'unknown' };
  expect(() => readProject(newer)).toThrow(
    new Error('Project was saved by a newer version of Velloc (format 9).'),
  );
  expect(newer).toEqual({ formatVersion: 9, tint: 'unknown' });
});

test.each([
  null,
  7,
  'text',
  [],
  {},
  { name: 'package', version: '1.0.0' },
  { ...storedProject(8), tracks: {} },
  { ...storedProject(8), clips: undefined },
])('other JSON and damaged projects are refused: %j', (raw) => {
  expect(() => readProject(raw)).toThrow(new Error('This file is damaged or not a Velloc project.'));
});

describe('a damaged project opens', () => {
  // Each entry is a path into the stored project, with list positions written as numbers, and its
  // last name is the member to be replaced.
  const members = [
    ...['clips.0.speed', 'clips.0.timelineStartSec', 'clips.0.sourceOutSec', 'clips.0.transform.scale'],
    ...['clips.0.events.0.atSec', 'clips.0.events.0.durSec', 'clips.0.events.0.scale', 'clips.0.trackId'],
    ...['canvas.fps', 'canvas.width', 'assets.0.durationSec', 'assets.0.width', 'markers.0.atSec'],
    ...['tracks.0.kind', 'tracks.2.kind', 'assets.0.kind', 'clips.0.events', 'clips.0.transform', 'markers'],
  ];
  test.each(members)('and can be edited whatever stands for %s', (member) => {
    // The values are JSON text because a file can hold numbers that parse oddly: 1e999 becomes
    // Infinity, while 1e300 stays finite but is far beyond any usable time.
    for (const damage of ['null', '0', '-1', '1e300', '1e999', '1e-300', '"text"', '{}', '[null]']) {
      const stored = JSON.parse(JSON.stringify(storedProject(8)));
      const names = member.split('.');
      const last = names.pop() as string;
      // Walks to the record that holds the member. The last name was popped before, since the
      // assignment needs the holder and not the value.
      const place = names.reduce((record, name) => record[name], stored);
      place[last] = JSON.parse(damage);

      const { project, lostClips } = readProject(stored);
      // The one clip must either open or be reported as lost; it may not vanish silently.
      expect([project.clips.length + lostClips.length, faults(project)]).toEqual([1, []]);
      const { store } = newEditor();
      store.loadProject(project, null);
      store.setPlayhead(1);
      // The sum is finite only if both parts are, so one check catches NaN or Infinity in the
      // duration and in the playhead.
      expect(Number.isFinite(store.timelineDurationSec() + store.playheadSec)).toBe(true);
    }
  });

  test('without the clips that nothing can be made of, which are named', () => {
    const [clip] = storedProject(8).clips;
    // The copy starts at an impossible time and is reported as movie.mp4 rather than by its id.
    // The null entry has no file to be named after.
    const clips = [clip, { ...clip, id: 'c2', timelineStartSec: 1e300 }, null];
    const { project, lostClips } = readProject({ ...storedProject(8), clips });
    expect(project.clips.map(({ id }) => id)).toEqual(['c1']);
    expect(lostClips).toEqual(['movie.mp4', 'a clip without a file']);
  });

  test('with what can be made out of its effects', () => {
    const stored = storedProject(8);
    // The null slot and the one whose plugin is a number are dropped. The middle one stays: 'loud'
    // is no boolean and becomes true, and the vendor that is absent becomes an empty text.
    const slots = [null, { plugin: { name: 'Verb' }, on: 'loud' }, { plugin: 3 }];
    Object.assign(stored.tracks[2] ?? {}, { fx: { slots } });
    Object.assign(stored.tracks[3] ?? {}, { fx: { on: true, slots: 'many' } });
    const [first, second] = readProject(stored).project.tracks.slice(2);
    expect(first?.fx).toMatchObject({
      on: true,
      slots: [{ plugin: { name: 'Verb', vendor: '' }, on: true }],
    });
    // Slots that are no list leave nothing to build on, so the whole fx member goes, even though
    // its switch was valid.
    expect(second).not.toHaveProperty('fx');
  });

  test('with what can be made out of its keys and colours', () => {
    const stored = storedProject(8);
    Object.assign(stored.clips[0] ?? {}, {
      key: { color: 5, tolerance: 'much', softness: 900, mode: 'odd' },
    });
    Object.assign(stored.tracks[0] ?? {}, { grade: 5 });
    const { clips, tracks } = readProject(stored).project;
    // Colour and tolerance fall back to the defaults, 900 is cut to 100 and the odd mode is
    // dropped. The stored key does not say that it is enabled, so it opens switched off.
    expect(clips[0]?.key).toEqual({ ...defaultChromaKey(), enabled: false, softness: 100 });
    expect(tracks[0]).not.toHaveProperty('grade');
  });

  test('with half a character in a path, of which an address could not be made', () => {
    // The escape is the first half of a surrogate pair, on which encodeURIComponent throws.
    // Reading replaces it by U+FFFD, which is EF BF BD in UTF-8.
    const assets = [anAsset({ id: 'asset', path: '/media/\ud83d.mp4' })];
    const { project } = readProject({ ...storedProject(8), assets });
    expect(encodeURIComponent(project.assets[0]?.path ?? '')).toBe('%2Fmedia%2F%EF%BF%BD.mp4');
  });
});

describe('a stored tint track', () => {
  test('loses what it cannot mean and keeps the rest within its limits', () => {
    // Hue 999 is limited to 180, while 'much' and 'red' fall back to the neutral look. The event
    // at 2 lies inside the one from 1 to 3 and is missing from the result, as is the one without a
    // usable time. The last starts exactly where 'first' ends and stays, its duration raised from
    // 0 to 0.001.
    const track = cleanTintTrack({
      base: { hue: 999, saturation: 'much', fillColor: 'red', washColor: '#ABCDEF' },
      events: [
        { atSec: 2, durSec: 1, look: {} },
        { id: 'first', atSec: 1, durSec: 2, ease: 'odd' },
        { atSec: 'soon', durSec: 1 },
        { atSec: 3, durSec: 0, ease: 'smooth' },
      ],
    });
    expect(track).toEqual({
      enabled: true,
      base: { ...neutralLook(), hue: 180, washColor: '#abcdef' },
      events: [
        { id: 'first', atSec: 1, durSec: 2, ease: 'linear', look: neutralLook() },
        { id: 'tint-3', atSec: 3, durSec: 0.001, ease: 'smooth', look: neutralLook() },
      ],
    });
  });

  test('is none when it is no record', () => {
    expect([null, 'on', [1]].map(cleanTintTrack)).toEqual([null, null, null]);
  });
});
