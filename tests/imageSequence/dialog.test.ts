/*
 * Walks through the image sequence dialog as a user would, from the File menu to the finished film
 * in the media bin. The pictures are made by ffmpeg, the system's folder dialog is answered by the
 * test, and each step is judged by the text on the page.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { runFfmpeg } from '../support/ffmpeg';
import { giveUpWord } from '../support/gestures';
import { startProgram } from '../support/program';

test('a folder of pictures becomes a film in the media bin, under the name and at the rate that were typed', async () => {
  const root = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  await using program = await startProgram();
  const { page, dialogs } = program;
  const folder = join(root, 'Walk Cycle');
  await mkdir(folder);
  // 0.4 s at 10 frames a second make four pictures, shot1.png to shot4.png.
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc=s=64x64:d=0.4:r=10', join(folder, 'shot%d.png')]);
  const text = (selector: string) => page.$eval(selector, (element) => element.textContent);
  const pressKey = (label: string) => page.click(`.dialog button::-p-text(${label})`);

  await page.click('::-p-text(File)');
  await page.click('::-p-text(Import Image Sequence...)');
  expect(await page.$('.fw-tip.is-shown')).toBeNull();
  // Pressed before a folder is picked, which has to give a hint and leave the dialog open for the
  // steps below.
  await pressKey('Make Video');
  expect(await text('.sequence-say')).toBe('Pick the folder of pictures first.');
  await page.type('[aria-label="Video name"]', 'mine');
  await giveUpWord(page);
  // The answer has to be ready before Browse asks for it.
  await dialogs.answer(folder);
  await pressKey('Browse');
  await expect.poll(() => text('.sequence-found')).toMatch(/^4 PNG pictures: shot1.png/);
  // Three clicks select the old number, so that typing replaces it. The comma counts as a decimal
  // point, and 4 pictures at 12.5 fps last 0.32 s, shown as 0.3 s.
  await page.click('.dialog [aria-label="Speed"]', { count: 3 });
  await page.keyboard.type('12,5');
  expect(await text('.sequence-found')).toBe('4 PNG pictures: shot1.png to shot4.png, 0.3 s at 12.5 fps');

  await page.keyboard.down('Control');
  await page.keyboard.press('Enter');
  await page.keyboard.up('Control');
  await page.waitForSelector('.dialog', { hidden: true });
  expect(await text('#footer-status')).toBe(
    'Made mine.mp4 from 4 pictures at 12.5 fps. Added to the media bin.',
  );
  expect(await text('#media-bin')).toContain('mine.mp4');
  expect(program.errors).toEqual([]);
  await rm(root, { recursive: true });
});
