/*
 * Copies the frame under the playhead to the clipboard in the running program, then takes it back
 * out as a picture file and looks at its content. The first test follows the status line from an
 * empty project, through a refused second press, to the finished copy; the second checks the
 * colour in the middle of a frame that has a shape over its film. Each test starts a program of
 * its own, which is stopped when the test's scope ends, also after a failure.
 */
import { expect, test } from 'vitest';
import { defaultShape } from '#shared/types/shape';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';
import { dropFiles, placeIn } from '../support/gestures';
import { startProgram } from '../support/program';

test('the frame under the playhead goes to the clipboard, one at a time', async () => {
  await using program = await startProgram();
  const { page } = program;
  const said = () => page.$eval('#footer-status', (line) => line.textContent);
  const copyFrame = async () => {
    // Both modifiers have to be down before C is pressed, and they are let go in the reverse
    // order.
    for (const key of ['Control', 'Shift'] as const) await page.keyboard.down(key);
    await page.keyboard.press('KeyC');
    for (const key of ['Shift', 'Control'] as const) await page.keyboard.up(key);
  };
  await copyFrame();
  await expect.poll(said).toBe('Copy Frame: there is no picture under the playhead.');

  const film = await clip('h264', { width: 270, height: 480 });
  await dropFiles(page, await placeIn(page, '#media-bin'), [film]);
  await expect.poll(said).toContain('Imported 1 file.');
  // Seven steps of one frame lead to frame 7, the number read from the pasted picture at the end.
  for (let frame = 0; frame < 7; frame += 1) await page.keyboard.press('ArrowRight');
  // So quickly after each other that the first one can't be done, however fast or busy the machine.
  const refusal = await page.evaluate(() => {
    // Both clicks and the reading of the status line happen in one go, with no await between them,
    // so no answer to the first copy can come in before the second click.
    const key = document.querySelector<HTMLElement>('button[aria-label="Copy Frame"]');
    for (let press = 0; press < 2; press += 1) key?.click();
    return document.querySelector('#footer-status')?.textContent;
  });
  expect(refusal).toBe('Copy Frame: still copying the last one.');
  // The film measures 270 x 480, yet the copy is four times as large each way: its size does not
  // follow from the film.
  const copied = 'Frame copied to the clipboard (1080 x 1920). Paste it into any app.';
  await expect.poll(said).toBe(copied);
  const path = (await page.evaluate('velloc.pasteClipboardPicture()')) as string;
  expect(await frameNumbers(path)).toEqual([7]);
  expect(program.errors).toEqual([]);
});

test('a copied frame has the shapes that lie over its film', async () => {
  await using program = await startProgram();
  const project = aProject([
    aClip({ assetId: 'film', sourceOutSec: 4 }),
    aClip({ assetId: 'box', trackId: 'v2', shape: { ...defaultShape(), boxH: 960, fillColor: '#ff8000' } }),
  ]);
  const path = await clip('png');
  const shape = { kind: 'image', hasAudio: false, shape: 'rect' } as const;
  project.assets = [
    anAsset({ id: 'film', path: await clip('h264') }),
    anAsset({ id: 'box', path, ...shape }),
  ];
  const shot = await program.page.evaluate(async (opened) => {
    vellocDebug.store.loadProject(opened, null);
    // The click and the wait both run in the page. The loop has no limit of its own, so a copy
    // that never finishes ends with the test's timeout.
    document.querySelector<HTMLElement>('button[aria-label="Copy Frame"]')?.click();
    while (!document.querySelector('#footer-status')?.textContent?.startsWith('Frame copied')) {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    return velloc.pasteClipboardPicture();
  }, project);
  // Without a position, crop takes the middle. Four pixels of three bytes come back, and the first
  // three bytes are the colour of the first pixel.
  const middle = ['-vf', 'crop=2:2', '-f', 'rawvideo', '-pix_fmt', 'rgb24', 'pipe:1'];
  const [red, green, blue] = await runFfmpeg(['-i', shot as string, ...middle]);
  // A precision of -1 allows a difference of less than 5, enough for rounding in the colour
  // conversion. The values are those of #ff8000.
  expect([red, green, blue]).toEqual([255, 128, 0].map((value) => expect.closeTo(value, -1)));
});
