/*
 * Checks how volume and cut-off frequencies are set at a moment of a clip and read back there. The
 * model tests build a one-song project and send edits through setSoundAt, which changes the song
 * in place, so soundAtOffset and later edits see what earlier ones left. The last test goes
 * through an editor and its store instead, with a linked picture and sound.
 */
import { describe, expect, test } from 'vitest';
import { soundAtOffset } from '#shared/sound/soundLines';
import type { Clip } from '#shared/types/project';
import { addEventAction } from '#window/state/ops/events/commands';
import {
  editSoundAt,
  formatHz,
  formatVolume,
  type SoundKey,
  setSoundAt,
} from '#window/state/ops/sound/levels';
import { aClip, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

const EPS = 0.01;

/**
 * The closures share one song object, so the order of set calls within a test matters.
 */
function songWithEvent(changes: Partial<Clip> = {}) {
  const song = aClip({ assetId: 'song', trackId: 'a1', events: [anEvent(2, 1)], ...changes });
  const project = aProject([song]);
  return {
    song,
    set: (key: SoundKey, sec: number, value: number) => setSoundAt(project, [song.id], key, sec, EPS, value),
    at: (key: SoundKey, sec: number) => soundAtOffset(song, key, sec),
  };
}

test('the volume set after an event glides to it there, and the clip keeps its own before', () => {
  const { song, set, at } = songWithEvent();
  expect(set('volume', 5, 2)).toBe(true);
  // The event glides from second 2 to 3, so at 2.5 the volume is half way from 1 to 2.
  expect([song.volume, at('volume', 1), at('volume', 2.5), at('volume', 8)]).toEqual([1, 1, 1.5, 2]);
  set('volume', 1, 0.5);
  expect([at('volume', 1), at('volume', 2.5), at('volume', 8)]).toEqual([0.5, 1.25, 2]);
  // Volume is capped at 4, so setting 4 afterwards changes nothing and returns false.
  set('volume', 5, 9);
  expect(at('volume', 8)).toBe(4);
  expect(set('volume', 5, 4)).toBe(false);
});

test('a volume stops at the next event', () => {
  const { set, at } = songWithEvent({ events: [anEvent(2, 2), anEvent(8, 1)] });
  set('volume', 4.1, 2);
  expect([at('volume', 7), at('volume', 9)]).toEqual([2, 1]);
});

// Frequencies glide by ratio: half way from 100 to 400 is 200, where an even glide would give 250.
// The high cut asked for at 300 ends 3 Hz above the low cut of 400, and the clip's own high cut
// stays at 20000.
test('the cuts glide in pitch and stay apart at the time they are set', () => {
  const { song, set, at } = songWithEvent({ lowCutHz: 100 });
  set('lowCutHz', 5, 400);
  expect(at('lowCutHz', 2.5)).toBeCloseTo(200, 9);
  set('highCutHz', 5, 300);
  expect([editSoundAt(song, 'highCutHz', 5, EPS), song.highCutHz]).toEqual([403, 20000]);
});

// The two cuts keep 3 Hz between them, and the one being set gives way. With a high cut of 22 only
// 19 is left for the low cut, which drops to 0, as 20 does too.
describe('a cut-off frequency', () => {
  test.each([
    { has: { lowCutHz: 120 }, key: 'highCutHz', value: 100, gets: 123 },
    { has: { highCutHz: 8000 }, key: 'lowCutHz', value: 9000, gets: 7997 },
    { has: { highCutHz: 22 }, key: 'lowCutHz', value: 60, gets: 0 },
    { has: {}, key: 'lowCutHz', value: 20, gets: 0 },
    { has: {}, key: 'lowCutHz', value: 50000, gets: 19997 },
    { has: {}, key: 'highCutHz', value: 20000, gets: 20000 },
    { has: {}, key: 'highCutHz', value: 5, gets: 23 },
  ] as const)('with $has, $key $value becomes $gets', ({ has, key, value, gets }) => {
    const { song, set } = songWithEvent({ events: [], ...has });
    set(key, 1, value);
    expect(song[key]).toBe(gets);
  });

  test('reads as a musician writes it', () => {
    expect([120, 8000, 1250, 999.4].map(formatHz)).toEqual(['120 Hz', '8 kHz', '1.3 kHz', '999 Hz']);
    expect(formatVolume(1.005)).toBe('100 %');
  });
});

test('a speed set on the picture leaves the sound its volume', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  edit.playhead(2);
  addEventAction(edit.store);
  const [picture, sound] = edit.store.project.clips as [Clip, Clip];
  edit.playhead(5);
  // The selection is set through the view to hold one clip, because selectClip would bring in the
  // linked partner.
  edit.store.changeView({ selectedClipIds: [sound.id] });
  edit.store.setVolumeForSelected(3);
  edit.store.changeView({ selectedClipIds: [picture.id] });
  edit.store.setSpeedForSelected(2);
  expect(edit.clip(sound.id).events[0]).toMatchObject({ volume: 3, speed: 2 });
  expect(edit.clip(picture.id).events[0]).not.toHaveProperty('volume');
  expect(edit.layout('a1')).toBe(edit.layout('v1'));
});
