/*
 * Pins down the small rules around recording as tables of input and result: the bit rate of a
 * picture, the stored settings, the words of a script, the folder for videos and the priority of
 * the process. The first four call plain functions with literal values and share nothing. The last
 * acts on the test's own process, so it runs on Linux only and sets the priority back at its end.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { constants, getPriority } from 'node:os';
import { expect, test } from 'vitest';
import { setTakePriority } from '#main/capture/priority';
import { videosFolderIn } from '#main/capture/videosFolder';
import { countWords, paragraphsOf, scriptFromFile } from '#window/capture/prompterScript';
import { videoBitsPerSecond } from '#window/capture/recorderOptions';
import { readRecordSettings } from '#window/capture/recordSettings';

// The first row is 0.2 bits a pixel: 1920 * 1080 * 30 * 0.2 = 12,441,600. 50 fps is counted as 60
// and 45 as 30. 3840 x 2160 would come to 49,766,400 and is held at 40 million, 320 x 240 would
// come to 460,800 and is raised to 1.5 million. A picture of unknown size counts as 1920 x 1080 at
// 30.
test.each([
  [1920, 1080, 30, 12_441_600],
  [1920, 1080, 50, 24_883_200],
  [1920, 1080, 45, 12_441_600],
  [3840, 2160, 30, 40_000_000],
  [320, 240, 30, 1_500_000],
  [undefined, undefined, undefined, 12_441_600],
])('a picture of %s x %s at %s fps is recorded at %s bits a second', (width, height, fps, bps) => {
  expect(videoBitsPerSecond(width, height, fps)).toBe(bps);
});

test('what is stored wrongly of the record settings has its default', () => {
  const all = { screen: true, camera: true, voice: true };
  const defaults = { sources: all, assist: 'none', prompterPath: null };
  // Nothing stored, text that does not parse, and JSON of the wrong shape all end the same way. An
  // empty path counts as no path.
  for (const text of [null, 'no JSON', '[]', '{"sources":3,"prompterPath":""}']) {
    expect(readRecordSettings(text)).toEqual(defaults);
  }
  // Each value is judged by itself, so one bad value does not cost the good ones: camera stays
  // false, voice is no boolean and falls back to true, and screen is absent and becomes true.
  const stored = { sources: { camera: false, voice: 'no' }, assist: 'dance', prompterPath: '/talk.md' };
  expect(readRecordSettings(JSON.stringify(stored))).toEqual({
    sources: { ...all, camera: false },
    assist: 'none',
    prompterPath: '/talk.md',
  });
});

test('a script is read in paragraphs, of caption files only the words', () => {
  // A single line break joins lines with a space, and a run of empty lines parts paragraphs only
  // once.
  const text = 'one two\r\nthree\r\n\r\n\r\n four \n';
  expect(paragraphsOf(text)).toEqual(['one two three', 'four']);
  expect(countWords(text)).toBe(4);
  expect(countWords("It's a state-of-the-art, easy-to-use camera")).toBe(5);
  // Japanese puts no spaces between words: parting at white space would find 2 here, not 7.
  expect(countWords('今日は、いい天気です。\nสวัสดีครับ')).toBe(7);
  // The number and the time line of a caption go. The ending counts in capitals, too.
  const srt = '1\n00:00:01,000 --> 00:00:02,000\nHello there.\n';
  expect(scriptFromFile('/talk.SRT', srt)).toBe('Hello there.');
  expect(scriptFromFile('/talk.txt', ' \n')).toBe('');
});

test('recordings go where the desktop keeps videos', () => {
  expect(videosFolderIn('XDG_MUSIC_DIR="$HOME/Musik"\nXDG_VIDEOS_DIR="$HOME/Filme"\n', '/home/ada')).toBe(
    '/home/ada/Filme',
  );
  // The slash at the end goes, so that paths can be joined to the result.
  expect(videosFolderIn('XDG_VIDEOS_DIR="/data/clips/"', '/home/ada')).toBe('/data/clips');
  // So it stands there when the user has no such folder.
  expect(videosFolderIn('XDG_VIDEOS_DIR="$HOME/"', '/home/ada')).toBeNull();
});

test.runIf(process.platform === 'linux')(
  'a take goes before other programs with all its threads',
  async () => {
    const { PRIORITY_ABOVE_NORMAL, PRIORITY_NORMAL } = constants.priority;
    // Where the processor is shared by sessions, the session's counts, too. The system's first session has none.
    const sessions = '/proc/self/autogroup';
    // Takes the number that ends a line, so the session's own number further left in it is passed
    // over. Without the file, or without a match, the list is empty and adds nothing to the
    // priorities.
    const ofSession = () =>
      existsSync(sessions) ? (/-?\d+$/m.exec(readFileSync(sessions, 'utf8')) ?? []).map(Number) : [];
    // On Linux each thread has a priority of its own. The Set leaves each value once, so a list of
    // one value means that all threads and the session agree.
    const priorities = () => {
      const ofThreads = readdirSync('/proc/self/task').map((thread) => getPriority(Number(thread)));
      return [...new Set([...ofThreads, ...ofSession()])];
    };
    const before = priorities();
    const report = await setTakePriority([{ id: process.pid, type: 'main' }], true);
    // Raising a priority needs a right that many accounts lack. A refusal is a valid outcome, but
    // then nothing may have moved, neither here nor when it is set back.
    const isRefused = report.includes('refused');
    expect(priorities()).toEqual(isRefused ? before : [PRIORITY_ABOVE_NORMAL]);
    await setTakePriority([{ id: process.pid, type: 'main' }], false);
    expect(priorities()).toEqual(isRefused ? before : [PRIORITY_NORMAL]);
  },
);
