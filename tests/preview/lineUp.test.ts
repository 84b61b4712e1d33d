/*
 * Checks two aids for lining up a picture with an earlier one, the onion skin and the ghost. The
 * first test reckons on a plain document. The others press keys in a running program and read the
 * footer, the layers and the state of the key. They share one page, so each loads its project anew
 * before it touches the keyboard.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findOnionKey } from '#window/ui/preview/onionSkin/findOnionKey';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { frameNumberOnScreen } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';

const SIZE = { width: 360, height: 640 };

let program: RunningProgram;
let page: Page;
beforeAll(async () => {
  program = await startProgram();
  page = program.page;
});
afterAll(() => program.stop());

const said = () => page.$eval('#footer-status', (line) => line.textContent);

/** A film from 0 to 4 s with an event that ends at 2 s. */
async function open(): Promise<void> {
  const project = aProject([
    aClip({ assetId: 'film', sourceOutSec: 4, events: [anEvent(1, 1, { scale: 1 })] }),
  ]);
  project.assets = [anAsset({ id: 'film', path: await clip('h264', SIZE), durationSec: 4, ...SIZE })];
  await page.evaluate(
    (text) => vellocDebug.store.loadProject(JSON.parse(text), null),
    JSON.stringify(project),
  );
}

test('the onion skin is the nearest end of an event on the side that the keys ask for', () => {
  // Event times count from the start of the clip, which lies at 2 s. The first event therefore
  // ends at 2 + 1 + 2 = 5 s on the timeline, the others at 9 s and 15 s.
  const events = [anEvent(1, 2), anEvent(5, 2), anEvent(11, 2)];
  const project = aProject([aClip({ timelineStartSec: 2, sourceOutSec: 20, events })]);
  const found = (sec: number) =>
    (['prev', 'next'] as const).map((side) => findOnionKey(project, sec, side)?.timeSec ?? null);
  // At 9 s the playhead stands exactly on an end, which then counts for neither side: the answers
  // are 5 and 15.
  expect([4, 9, 12, 16].map(found)).toEqual([
    [null, 5],
    [5, 15],
    [9, 15],
    [15, null],
  ]);
  for (const track of project.tracks) track.hidden = true;
  expect(found(12)).toEqual([null, null]);
});

test('while Ctrl is held, the picture that the event before settles into shines through', async () => {
  await open();
  // The film is over at 4 s, so at 5 s a number can be read from the skin alone. The event ends at
  // 2 s, which is picture 60 at 30 a second.
  await page.evaluate(() => vellocDebug.store.setPlayhead(5));
  await page.addStyleTag({ content: '.preview-frame { filter: brightness(4) }' });
  const skin = () => page.$eval('.onion-skin', (layer) => layer.checkVisibility());
  await page.keyboard.down('Control');
  expect(await said()).toBe('Onion skin: the end of the event before the playhead, at 00:00:02:00.');
  await expect.poll(() => frameNumberOnScreen(page, '.preview-frame')).toBe(60);
  await page.keyboard.down('Shift');
  expect(await skin()).toBe(false);
  await page.keyboard.up('Shift');
  expect(await skin()).toBe(true);
  await page.keyboard.up('Control');
  expect(await skin()).toBe(false);
});

test('a ghost holds the outline of its frame until it is removed, and belongs to its project', async () => {
  await open();
  const outline = () =>
    page.$eval('.ghost-overlay', (layer) => {
      // An untouched canvas holds nothing but zeros, so one value above zero proves that something
      // was drawn.
      const surface = layer as HTMLCanvasElement;
      const { data } = surface.getContext('2d')?.getImageData(0, 0, surface.width, surface.height) ?? {};
      return surface.checkVisibility({ visibilityProperty: true }) && data?.some((value) => value > 0);
    });
  const isLit = () => page.$eval('[aria-label="Ghost"]', (key) => key.ariaPressed);

  await page.keyboard.press('KeyG');
  await page.keyboard.press('KeyG');
  await expect.poll(said).toContain('Ghost down: its outline stays on the preview.');
  expect([await outline(), await isLit()]).toEqual([true, 'true']);
  await page.keyboard.press('KeyG');
  expect([await said(), await outline(), await isLit()]).toEqual(['Ghost removed.', false, 'false']);

  await page.keyboard.press('KeyG');
  // A new project arrives while the ghost of the old one is still in the making, and must not
  // inherit it.
  await open();
  // The key is told when the ghost in the making has come to its end.
  await page.evaluate(
    () =>
      new Promise<void>((told) => {
        vellocDebug.store.subscribe((change) => change === 'window' && told());
      }),
  );
  expect([await outline(), await isLit()]).toEqual([false, 'false']);
  expect(program.errors).toEqual([]);
});
