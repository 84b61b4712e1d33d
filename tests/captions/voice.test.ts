/*
 * Lays a caption file over an edit and checks which sound its lines then belong to. The first
 * three tests use an editor whose speechShare goes by the file's name: a sound that speaks takes
 * the lines with it, and where none does they stay with the project at the times of the file. The
 * last group writes generated sounds to real WAV files and measures them with speechShare,
 * heardLevels and voiceRuns, so the measuring is tested apart from the placing of lines.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { heardLevels } from '#main/captions/heardLevels';
import { speechShare } from '#main/captions/speechShare';
import { editLanguage } from '#shared/captions/editLanguage';
import { voiceRuns } from '#shared/captions/voiceRuns';
import type { CaptionCue } from '#shared/types/captions';
import { applyCaptionFile } from '#window/project/applyCaptionFile';
import { addCaptionFile } from '#window/state/ops/captions/files';
import { SPEAKING_SHARE } from '#window/state/ops/captions/places';
import { deleteFlaggedArea } from '#window/state/ops/cut/deleteRange';
import { type Editor, newEditor } from '../support/editor';
import { madeWords, RATE, soundOf, whiteNoise, withNoise, writeSamples } from '../support/noisySpeech';

vi.mock('#window/project/ask', () => ({}));

const LINES: CaptionCue[] = [
  { startSec: 1, endSec: 3, text: 'one' },
  { startSec: 7.9, endSec: 10.3, text: 'two' },
  { startSec: 12, endSec: 14, text: 'three' },
];

let edit: Editor;
const shown = () =>
  edit.store.captions().map(({ startSec, endSec, text }) => {
    // toFixed hides the rounding noise of moved times, and Number drops the zeros again, so 1.000
    // is written as 1.
    const sec = (value: number) => Number(value.toFixed(3));
    return `${text} ${sec(startSec)}-${sec(endSec)}`;
  });
const apply = () => applyCaptionFile(edit.store, addCaptionFile(edit.store, '/voice.it_IT.srt', LINES).id);

/** Two films with wind in their sound, one of them used twice; only songs speak. */
beforeEach(() => {
  edit = newEditor({ speechShare: async (path) => (path.includes('song') ? 0.95 : 0.02) });
  // The films lie at 0 to 9.5, 9.5 to 14.5 and 14.5 to 24 seconds, so the line from 7.9 to 10.3
  // runs across a join and shows whether lines are kept whole.
  edit.insert('movie', 9.5);
  edit.insert('movie', 5);
  edit.insert('movie', 9.5);
});

test('all lines of a file belong to the voice, whole and whatever is done to the films', async () => {
  edit.insert('song', 20, 0, 'a2');
  edit.select();
  // A cut of the voice itself parts no line.
  edit.select(edit.store.clipsOnTrack('a2')[0]?.id ?? '');
  // 8.5 lies inside the second line, which now spans two clips of the same song.
  edit.playhead(8.5);
  edit.cut();
  await apply();
  const whole = ['one 1-3', 'two 7.9-10.3', 'three 12-14'];
  expect(shown()).toEqual(whole);
  const [first, second] = edit.store.clipsOnTrack('v1').map(({ id }) => id) as [string, string];
  edit.select(first);
  edit.store.setSpeedForSelected(2);
  edit.select(second);
  await edit.delete();
  expect(shown()).toEqual(whole);
  const voice = edit.store.clipsOnTrack('a2').map(({ id }) => id);
  // Both halves are selected, so the whole song goes from 0 to 2 and each line with it: 7.9
  // becomes 9.9.
  edit.select(...voice);
  edit.move(voice[0] as string, 2);
  expect(shown()).toEqual(['one 3-5', 'two 9.9-12.3', 'three 14-16']);
});

test('where nothing speaks, lines stay whole where the file puts them, and go along with the edit', async () => {
  await apply();
  expect(shown()).toEqual(['one 1-3', 'two 7.9-10.3', 'three 12-14']);
  expect(edit.said().at(-1)).toBe(
    'Captions from voice.it_IT.srt: 3 lines on the timeline. 3 lines have no voice under them and stay at their times.',
  );
  expect(editLanguage(edit.store.project)).toBe('it');
  deleteFlaggedArea(edit.store, { startSec: 4, endSec: 5 });
  expect(shown()).toEqual(['one 1-3', 'two 6.9-9.3', 'three 11-13']);
  // None is shown, burned in or written for a time after the last picture.
  const [, , ...last] = edit.store.clipsOnTrack('v1').map(({ id }) => id);
  // The cut from 4 to 5 has parted the first film into two clips, which is why two are skipped.
  // Without the other films the picture ends at 9.5 - 1 = 8.5: the second line stops there and the
  // third, from 11 on, is not shown.
  edit.select(...last);
  await edit.delete();
  expect(shown()).toEqual(['one 1-3', 'two 6.9-8.5']);
  edit.undo();
  // What is then heard there after all takes their place.
  edit.store.setAssetCaptions('movie 5', [{ startSec: 1, endSec: 3, text: 'heard' }]);
  // This film now begins at 8.5, so its line from 1 to 3 is heard at 9.5 to 11.5. The line from 11
  // to 13 overlaps that and gives way, the one that ends at 9.3 does not.
  expect(shown()).toEqual(['one 1-3', 'two 6.9-9.3', 'heard 9.5-11.5']);
  edit.undo();
  edit.insert('song', 20, 0, 'a2');
  await apply();
  expect(edit.store.project.captions).toBeUndefined();
  expect(shown()).toHaveLength(3);
});

test('corrected lines go back to the sound that has them, also where no speech is heard in it', async () => {
  edit.store.setAssetCaptions('movie 5', [{ startSec: 1, endSec: 3, text: 'la la' }]);
  const corrected = edit.store.captions().map((line) => ({ ...line, text: 'la la la' }));
  // The film has a share of only 0.02, yet the line goes back to it because it already has one
  // there. The file says 10.5 to 12.5, which is 1 to 3 in a film that begins at 9.5.
  await applyCaptionFile(edit.store, addCaptionFile(edit.store, '/song.srt', corrected).id);
  expect(edit.store.project.captions).toBeUndefined();
  expect(edit.store.getAsset('movie 5')?.captions).toEqual([{ startSec: 1, endSec: 3, text: 'la la la' }]);
});

describe('a voice is told', () => {
  const hiss = whiteNoise();
  const noise = soundOf(12, () => 0.1 * hiss());
  // The exponent runs from -0.5 to 0.5, so the level swings 10 dB up and down, once in about 7.7
  // seconds.
  const traffic = soundOf(12, (sec) => 0.1 * 10 ** (0.5 * Math.sin(2 * Math.PI * 0.13 * sec)) * hiss());
  const chord = soundOf(
    12,
    (sec) => 0.1 * [262, 330, 392].reduce((sum, hz) => sum + Math.sin(2 * Math.PI * hz * sec), 0),
  );
  const { voice } = madeWords(12);

  // The folder goes only when the promise of use has settled, since the sound is read until then.
  async function asFile<T>(sound: Float32Array, use: (path: string) => Promise<T>): Promise<T> {
    const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
    const path = join(folder, 'sound.wav');
    await writeSamples(path, sound);
    return await use(path).finally(() => rm(folder, { recursive: true }));
  }

  test('from noise, from traffic that swells and from notes', async () => {
    const lines = [
      { startSec: 0, endSec: 2.5 },
      { startSec: 3, endSec: 6 },
    ];
    const speaks: boolean[] = [];
    for (const sound of [voice, withNoise(voice, noise, 10), noise, traffic, chord]) {
      speaks.push((await asFile(sound, (path) => speechShare(path, lines))) >= SPEAKING_SHARE);
    }
    expect(speaks).toEqual([true, true, false, false, false]);
  });

  test('from the click of a mouse after every word', async () => {
    const click = (sec: number) => 0.2 * Math.exp(-200 * sec) * Math.sin(2 * Math.PI * 2500 * sec);
    // The 0.1 puts each click at 0.9 of a second, when the word has been over since about 0.65.
    // Twelve runs mean that no click counts as a word and none joins two words.
    const sound = voice.map((sample, at) => sample + click((at / RATE + 0.1) % 1));
    const levels = await asFile(sound, (path) => heardLevels([['-i', path]]));
    expect(voiceRuns(levels).between(0, 12)).toHaveLength(12);
  });

  test.each([
    { what: 'silence', sound: voice },
    ...[30, 20, 10].flatMap((belowDb) => [
      { what: `noise ${belowDb} dB below it`, sound: withNoise(voice, noise, belowDb) },
      { what: `traffic ${belowDb} dB below it`, sound: withNoise(voice, traffic, belowDb) },
    ]),
  ])('word by word over $what', async ({ sound }) => {
    const levels = await asFile(sound, (path) => heardLevels([['-i', path]]));
    const words = voiceRuns(levels)
      .between(0, 12)
      .filter(({ startSec, endSec }) => endSec - startSec > 0.1);
    expect(words).toHaveLength(12);
    // The count is checked first because the index serves as the second a word belongs to: word 3
    // is expected from 3.25 to 3.65, give or take 0.12.
    for (const [second, { startSec, endSec }] of words.entries()) {
      expect(Math.abs(startSec - second - 0.25)).toBeLessThan(0.12);
      expect(Math.abs(endSec - second - 0.65)).toBeLessThan(0.12);
    }
  });
});
