/*
 * Checks the small helpers that the rest of the program builds on, each by itself: new projects,
 * ids, clip and track lookups, frame snapping, paths and number formats. The tests share no state,
 * and most list inputs beside the expected answers, picked at the edges where rounding or
 * comparing could go either way.
 */
import { expect, test } from 'vitest';
import { newId } from '#shared/ids';
import { fileNameOf, folderOf, joinPath, pathKey, samePath } from '#shared/paths';
import { clipContains, clipsOnTrack } from '#shared/project/clips';
import { snapToFrame } from '#shared/project/time';
import { isTrackLocked, removeTrackIfEmpty, setTrackVisible } from '#shared/project/tracks';
import { CANVAS_PRESETS, createEmptyProject } from '#shared/types/project';
import { formatDuration, plural, shortNumber } from '#shared/words';
import { aClip, aProject } from '../support/documents';

test('a new project has two tracks of each kind and a canvas of its own', () => {
  const project = createEmptyProject('Untitled', 'landscape_1080p');
  expect(project.tracks.map(({ id, name }) => `${id} ${name}`)).toEqual([
    'v2 Video 2',
    'v1 Video 1',
    'a1 Audio 1',
    'a2 Audio 2',
  ]);
  // The project must hold a copy of the preset; otherwise one changed canvas would alter each
  // project made later.
  project.canvas.fps = 60;
  expect(CANVAS_PRESETS.landscape_1080p.fps).toBe(30);
});

test('new ids tell their kind, the time and a random part', () => {
  const ids = Array.from({ length: 500 }, () => newId('clip'));
  expect(ids.every((id) => /^clip_[0-9a-z]{8}[0-9a-z]{6}$/.test(id))).toBe(true);
  // The 500 ids are made almost at the same moment, so they differ mainly by their random part.
  expect(new Set(ids).size).toBe(500);
});

test('a clip holds its start but not its end', () => {
  const clip = aClip({ timelineStartSec: 1, sourceOutSec: 4 });
  // The clip runs from 1 to 5, but both edges lie a hair earlier: 0.99995 is already inside and
  // 4.99995 no longer. With the same shift at both ends, a moment at a join belongs to one clip,
  // not to both or neither.
  const moments = [0.9998, 0.99995, 1.00005, 1.0002, 4.9998, 4.99995];
  expect(moments.map((sec) => clipContains(clip, sec))).toEqual([false, true, true, true, true, false]);
});

test("a track's clips come in the order in which they play", () => {
  const clips = [5, 1, 3].map((timelineStartSec) => aClip({ timelineStartSec }));
  const found = clipsOnTrack(aProject([...clips, aClip({ trackId: 'v2' })]), 'v1');
  expect(found.map(({ timelineStartSec }) => timelineStartSec)).toEqual([1, 3, 5]);
});

test('tracks are hidden, muted and removed only when that changes something', () => {
  const project = aProject([aClip()]);
  expect(setTrackVisible(project, 'v1', true)).toBe(false);
  expect(setTrackVisible(project, 'v1', false)).toBe(true);
  // Hiding a sound track mutes it: in the list below, a1 has `muted` set and not `hidden`.
  expect(setTrackVisible(project, 'a1', false)).toBe(true);
  expect(project.tracks.map(({ hidden, muted }) => [hidden, muted])).toEqual([
    [false, false],
    [true, false],
    [false, true],
    [false, false],
  ]);
  // v1 still holds a clip and v9 does not exist, so neither is removed.
  expect(['v1', 'v2', 'v9'].map((id) => removeTrackIfEmpty(project, id))).toEqual([false, true, false]);
  expect(isTrackLocked(project, 'v9')).toBe(false);
});

test('times land on the nearest frame of the project', () => {
  // In frames at 30 per second, 0.016 is 0.48 and goes down to 0, 0.017 is 0.51 and goes up to 1,
  // and 4.0137 is 120.4 and lands on 120, which is 4 seconds. Negative times become 0.
  expect([-1, 0.016, 0.017, 4.0137].map((sec) => snapToFrame(sec, 30))).toEqual([0, 0, 1 / 30, 4]);
});

test('paths are compared as each purpose needs it', () => {
  expect(['/a/b.mp4', 'C:\\a\\b.mp4', 'b.mp4'].map(fileNameOf)).toEqual(['b.mp4', 'b.mp4', 'b.mp4']);
  expect(joinPath(folderOf('E:\\a.mp4'), 'b.mp4')).toBe('E:\\b.mp4');
  // The last argument says whether case is ignored; either kind of slash matches the other.
  expect(samePath('C:\\Work\\a.json', 'c:/work/a.json', true)).toBe(true);
  expect(samePath('/Work/a.json', '/work/a.json', false)).toBe(false);
  // The Windows key loses outer spaces, doubled separators and capitals, while the Linux key keeps
  // its capitals.
  expect(pathKey(' C:\\Clips\\\\One.MP4 ', 'win32')).toBe('c:/clips/one.mp4');
  expect(pathKey('/clips/One.mp4', 'linux')).toBe('/clips/One.mp4');
  // The same letter ä, once as a plus a combining mark and once as a single character; on macOS
  // both must give one key.
  expect(pathKey('/clips/Ka\u0308se.mp4', 'darwin')).toBe(pathKey('/clips/K\u00e4se.mp4', 'darwin'));
});

test('numbers read as a person would write them', () => {
  expect([0, 1, 3].map((count) => plural(count, 'clip'))).toEqual(['0 clips', '1 clip', '3 clips']);
  // A value that rounds to zero loses its minus sign.
  expect([2, 0.625, 1.504, -0.001].map((value) => shortNumber(value))).toEqual(['2', '0.63', '1.5', '0']);
  // Parts of a second are cut off, not rounded, and minutes run on past 59 instead of turning into
  // hours.
  expect([0, 59.99, 75.9, 3600].map(formatDuration)).toEqual(['0:00', '0:59', '1:15', '60:00']);
});
