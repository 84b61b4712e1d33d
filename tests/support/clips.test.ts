/*
 * Makes each kind of test clip and asks ffprobe and `frameNumbers` whether it holds the expected
 * streams and pictures.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { clip } from './clips';
import { frameNumbers } from './frameNumber';
import type { ClipKind } from './recipes';

const CLIPS: readonly [ClipKind, codecs: string][] = [
  ['h264', 'h264 aac'],
  ['phone', 'h264 aac'],
  ['hevc', 'hevc aac'],
  ['prores', 'prores pcm_s16le'],
  ['vp9', 'vp9 opus'],
  ['vp9Alpha', 'vp9 opus'],
  ['liveWebm', 'vp9 opus'],
  ['transportStream', 'h264 ac3'],
  ['avi', 'mpeg4 mp3'],
  ['mp3WithCover', 'mp3 mjpeg'],
  ['png', 'png'],
  ['jpeg', 'mjpeg'],
];

test.concurrent.each(CLIPS)(
  'a %s clip holds %s and its pictures tell their numbers',
  async (kind, codecs) => {
    // Starting at 250,000 shows that large numbers can be read back from the pictures too.
    const path = await clip(kind, { seconds: 1, firstFrame: 250_000 });
    const probe = execFileSync('ffprobe', ['-v', 'error', '-show_streams', '-of', 'json', path]);
    const { streams } = JSON.parse(probe.toString()) as { streams: { codec_name: string }[] };
    // The order of the streams counts as well.
    expect(streams.map((stream) => stream.codec_name).join(' ')).toBe(codecs);
    const numbers = await frameNumbers(path);
    expect(numbers).toEqual(numbers.map((_, index) => 250_000 + index));
    // One second at 30 pictures a second gives 30; a still gives 1. This also catches an empty
    // list, which would pass the line above.
    expect([1, 30]).toContain(numbers.length);
  },
);
