/*
 * Checks that frames drawn in the window are drawn and read no more often than needed.
 * `frameReading` picks the frames to read and the loops that stand for repeats, and `shown` plays
 * those back so that the result can be compared with the full run. `SharedFrames` does the like
 * between clips, and `FrameDrawers` is checked for giving up cleanly when an export ends.
 */
import { expect, test, vi } from 'vitest';
import { frameReading } from '#shared/export/frameReading';
import { ClipIndex } from '#shared/project/clipIndex';
import { defaultHighlight } from '#shared/types/highlight';
import { defaultTransform } from '#shared/types/project';
import { planFrames } from '#window/drawn/frames/clipFrames';
import { FrameDrawers } from '#window/drawn/frames/frameDrawers';
import { SharedFrames } from '#window/drawn/frames/sharedFrames';
import { aClip, anAsset, aProject } from '../support/documents';

/** What FFmpeg makes of the frames it reads; its versions count the frames before a loop in two ways. */
function shown(looks: readonly string[], maxKept: number, countsFrom: 0 | 1): string {
  // One letter stands for one look, so equal letters are frames that may replace each other.
  const { read, loops } = frameReading(looks, maxKept);
  let frames = read.map((frame) => looks[frame]);
  for (const { start, size, times } of loops) {
    // The two ways of counting move the loop by one frame. Both give the same result only if the
    // look just before the loop is also its last one. Loops are applied in turn to the grown list,
    // so a later start counts the repeats before it.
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

// The number is how many frames are read. A rest of 900 frames needs 2, while the alphabet repeats
// only after 26 frames, more than the 20 that may be kept, so all 104 are read.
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

test('a highlight that is shown again is drawn once, elsewhere and for longer too', () => {
  const light = (startSec: number, x: number, lengthSec: number) =>
    aClip({
      ...{ assetId: 'light', timelineStartSec: startSec, sourceOutSec: lengthSec },
      highlight: { ...defaultHighlight(), look: 'glow' },
      transform: { ...defaultTransform('custom'), x },
    });
  // The first three last equally long and differ in start and place, also by fractions; the last
  // one is 0.6 s longer.
  const clips = [light(0, 0, 2), light(9.1, 0, 2), light(20 + 1 / 3, -150.3, 2), light(30, 40.4, 2.6)];
  const project = aProject(clips);
  const asset = anAsset({ id: 'light', kind: 'image', highlight: true });
  project.assets.push(asset);
  const shared = new SharedFrames();
  const strips = clips.map((clip) => {
    const { box, reads } = planFrames(new ClipIndex(project), clip.id);
    return box && shared.add({ clip, asset }, box, reads);
  });
  // Equal numbers mean the same strip: the first three share one, and the longer clip gets its
  // own.
  expect(strips).toEqual([0, 0, 0, 1]);
  const drawnFor = clips.map((clip) => shared.pictures.filter((picture) => picture.clip === clip).length);
  expect(drawnFor.slice(1, 3)).toEqual([0, 0]);
  // The longer one differs only from where the others begin to leave.
  expect(drawnFor[3]).toBeLessThanOrEqual(78 - 47);
});

test('an export that was cancelled does not wait for frames that it asks for afterwards', async () => {
  // Never answers, so the question below can only be settled by `end`.
  class SilentWorker {
    postMessage(): void {}
    terminate(): void {}
  }
  vi.stubGlobal('Worker', SilentWorker);
  vi.stubGlobal('navigator', { hardwareConcurrency: 4 });
  const drawers = new FrameDrawers(aProject());
  vi.unstubAllGlobals();
  // One question is open when the drawers end and one comes after it; both have to fail rather
  // than wait.
  const asked = drawers.plan('ring');
  drawers.end();
  await expect(asked).rejects.toThrow('ended');
  await expect(drawers.draw('ring', 0, { x: 0, y: 0, w: 2, h: 2 }, null)).rejects.toThrow('ended');
});
