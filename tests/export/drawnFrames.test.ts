import { expect, test, vi } from 'vitest';
import { frameReading } from '#shared/export/frameReading';
import { FrameDrawers } from '#window/drawn/frames/frameDrawers';
import { aProject } from '../support/documents';

/** What FFmpeg makes of the frames it reads; its versions count the frames before a loop in two ways. */
function shown(looks: readonly string[], maxKept: number, countsFrom: 0 | 1): string {
  const { read, loops } = frameReading(looks, maxKept);
  let frames = read.map((frame) => looks[frame]);
  for (const { start, size, times } of loops) {
    const first = start - countsFrom;
    const body = frames.slice(first, first + size);
    frames = [
      ...frames.slice(0, first + size),
      ...Array(times).fill(body).flat(),
      ...frames.slice(first + size),
    ];
  }
  return frames.join('');
}

test.each([
  ['rests throughout', 'a'.repeat(900), 2],
  ['comes on, repeats and leaves', `xyz${'abcdefghij'.repeat(9)}abcuvw`, 19],
  ['rests between repeated bursts', `${`abcd${'-'.repeat(40)}`.repeat(8)}ab`, 8],
  ['never repeats', 'abcdefghijklmnopqrstuvwxyz', 26],
  ['repeats too much to keep', 'abcdefghijklmnopqrstuvwxyz'.repeat(4), 104],
])('a clip that %s is read as seldom as can be and shown whole', (_what, text, reads) => {
  const looks = [...text];
  expect([shown(looks, 20, 0), shown(looks, 20, 1)]).toEqual([text, text]);
  expect(frameReading(looks, 20).read).toHaveLength(reads);
});

test('an export that was cancelled does not wait for frames that it asks for afterwards', async () => {
  class SilentWorker {
    postMessage(): void {}
    terminate(): void {}
  }
  vi.stubGlobal('Worker', SilentWorker);
  vi.stubGlobal('navigator', { hardwareConcurrency: 4 });
  const drawers = new FrameDrawers(aProject());
  vi.unstubAllGlobals();
  const asked = drawers.plan('ring');
  drawers.end();
  await expect(asked).rejects.toThrow('ended');
  await expect(drawers.draw('ring', 0, { x: 0, y: 0, w: 2, h: 2 })).rejects.toThrow('ended');
});
