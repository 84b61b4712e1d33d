import { once } from 'node:events';
import { mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Render, RenderCache } from '#main/media/renderCache';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterEach(() => rm(folder, { recursive: true }));

const key = (digit: number) => String(digit).repeat(16);

/** A render that takes until the test says so. */
function slowRender() {
  let finish = () => {};
  const finished = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const render = vi.fn<Render>(async (partPath, signal) => {
    // Whichever comes first ends the wait. The check after it throws when that was the abort, so a
    // render that was given up writes nothing.
    await Promise.race([finished, once(signal, 'abort')]);
    signal.throwIfAborted();
    await writeFile(partPath, 'sound');
  });
  return { render, finish };
}

test('a render is made once for all who ask, and given up when the last of them leaves', async () => {
  const cache = new RenderCache({ folder, extension: '.flac', keepBytes: 100 });
  const { render, finish } = slowRender();
  const [first, second] = [new AbortController(), new AbortController()];
  // Both requests are made before the render can finish, so the second has to join the first.
  const asked = [first, second].map(({ signal }) => cache.get(key(1), render, { signal }));
  first.abort(new Error('left'));
  await expect(asked[0]).rejects.toThrow('left');
  // Finished only after the first has left: had its leaving stopped the render, the second would
  // get no file.
  finish();
  expect(await asked[1]).toBe(join(folder, `${key(1)}.flac`));
  expect(render).toHaveBeenCalledTimes(1);

  const third = new AbortController();
  const other = slowRender();
  const given = cache.get(key(2), other.render, { signal: third.signal });
  // The render must have begun before the request is aborted, or there would be no signal to look
  // at.
  await expect.poll(() => other.render).toHaveBeenCalled();
  third.abort(new Error('left'));
  await expect(given).rejects.toThrow('left');
  expect(other.render.mock.lastCall?.[1].aborted).toBe(true);
  await expect.poll(() => readdir(folder)).toEqual([`${key(1)}.flac`]);
});

test('the oldest renders go with their notes, but one that was just used stays', async () => {
  // Room for two renders of 5 bytes; the third brings them to 15, so one has to go. The notes are
  // not reckoned in this sum.
  const cache = new RenderCache({ folder, extension: '.flac', keepBytes: 10 });
  for (const number of [1, 2]) {
    await writeFile(join(folder, `${key(number)}.flac`), 'sound');
    await writeFile(join(folder, `${key(number)}.json`), '{}');
    // Times of one and two seconds after 1970 make the first file the oldest on disk.
    await utimes(join(folder, `${key(number)}.flac`), number, number);
  }
  const { render, finish } = slowRender();
  finish();
  // Found in the folder, so nothing is rendered. Using it must renew its age, or it would be
  // deleted below instead of the second.
  await cache.get(key(1), render);
  expect(render).not.toHaveBeenCalled();
  await cache.get(key(3), render);
  await expect.poll(() => readdir(folder)).toEqual([`${key(1)}.flac`, `${key(1)}.json`, `${key(3)}.flac`]);
});

test('what somebody goes on using stays, however many newer ones there are', async () => {
  // The limit is smaller than a single render, so nothing but being held can keep a file.
  const cache = new RenderCache({ folder, extension: '.flac', keepBytes: 4 });
  const { render, finish } = slowRender();
  finish();
  for (const [number, holder] of [
    [1, 'first track'],
    [2, 'second track'],
    [3, 'second track'],
    [4, 'second track'],
  ] as const) {
    // A holder keeps only what it asked for last: 'second track' moves from 2 to 3 to 4 and lets
    // go of the earlier ones, while 'first track' still holds 1.
    await cache.get(key(number), render, { holder });
  }
  await expect.poll(() => readdir(folder)).toEqual([1, 4].map((one) => `${key(one)}.flac`));
});
