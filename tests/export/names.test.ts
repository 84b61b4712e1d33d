/*
 * Pins how a taken path gets the next free number before its ending, with a plain list standing
 * for the files on disk.
 */
import { expect, test } from 'vitest';
import { nextFreeVideoPath } from '#shared/export/videoFiles';
import { nextFreePath, withNumber } from '#shared/numberedPath';

test.each([
  ['/v/talk.mp4', [], '/v/talk.mp4'],
  ['C:\\v\\talk.mp4', ['C:\\v\\talk.mp4'], 'C:\\v\\talk-1.mp4'],
  ['/v/talk.mp4', ['/v/talk.mp4', '/v/talk-1.mp4'], '/v/talk-2.mp4'],
  ['/v/talk-1.mp4', ['/v/talk-1.mp4'], '/v/talk-2.mp4'],
  ['/v/shot3.mp4', ['/v/shot3.mp4'], '/v/shot3-1.mp4'],
  ['/v/talk.mp4', ['/v/talk.en_US.srt'], '/v/talk-1.mp4'],
  ['/v/talk.mp4', ['/v/talk.mp4', '/v/talk-1-yt.txt'], '/v/talk-2.mp4'],
])('%s beside %j is written as %s', (path, taken, expected) => {
  // The inner path is the candidate being asked about, not the row's. Files that go with a video
  // block its name too: talk-1-yt.txt rules out talk-1.mp4.
  expect(nextFreeVideoPath(path, (path) => taken.includes(path))).toBe(expected);
});

test('only the last dot of the name itself makes an ending', () => {
  // The 2 gives way to the 3 instead of being followed by it.
  expect(withNumber('/v.x/a.b-2.mp3', 3)).toBe('/v.x/a.b-3.mp3');
  expect(nextFreePath('/v.x/frames', (path) => path === '/v.x/frames')).toBe('/v.x/frames-1');
});
