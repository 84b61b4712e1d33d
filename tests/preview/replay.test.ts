/*
 * Plays and pauses a real clip many times and checks that the number of DOM nodes in the window
 * does not grow with it.
 */
import { expect, test } from 'vitest';
import { clip } from '../support/clips';
import { dropFiles, placeIn } from '../support/gestures';
import { startProgram } from '../support/program';

test('playing again and again leaves nothing in the window', async () => {
  await using program = await startProgram();
  const { page } = program;
  await dropFiles(page, await placeIn(page, '#preview'), [await clip('h264')]);
  await page.waitForFunction('vellocDebug.store.project.clips.length > 0');
  const browser = await page.createCDPSession();
  const nodesAfterPlaying = async (times: number) => {
    for (let at = 0; at < 2 * times; at += 1) {
      await page.keyboard.press('Space');
      await new Promise((next) => setTimeout(next, 60));
    }
    // Nodes that are detached but not yet collected would still be counted. The first five rounds
    // also serve as a warm-up, so only growth after them matters.
    await browser.send('HeapProfiler.collectGarbage');
    return (await page.metrics()).Nodes ?? Number.NaN;
  };
  const before = await nodesAfterPlaying(5);
  expect(await nodesAfterPlaying(20)).toBeLessThan(before + 20);
});
