/*
 * Runs the program once and drives its media bin through the page with clicks, keys, drags and
 * dropped files, then reads the rows, the status line and the project in the store. The tests
 * share that one program, so a known project is loaded before each of them, and the counts they
 * expect start from it: one clip and three rows. What follows an action with some delay is polled;
 * what has to hold at once is read directly. The last test needs no page and calls the usage rule
 * on plain data.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { assetUsage } from '#window/ui/mediaBin/usage';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { drag, dropFiles, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

let program: RunningProgram;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
});

afterAll(() => program.stop());

/** A movie with a clip on the timeline, an unused sound, and a caption file. */
beforeEach(async () => {
  // This is the only clip, so clipCount starts at 1 in each test and the movie is the only file in
  // use.
  const project = aProject([aClip({ assetId: 'movie' })]);
  // The tags in the movie's name are there on purpose. Were a row to take the name as markup, its
  // text would lose them and the first test would fail.
  project.assets = [
    anAsset({ id: 'movie', name: 'Tiger <b>1</b>.mp4', durationSec: 65, width: 1080, height: 1920 }),
    anAsset({ id: 'song', name: 'song.wav', durationSec: 65, kind: 'audio', width: null, height: null }),
  ];
  // The cue starts at 1 and ends at 51, so a row that shows 0:51 gives the end of the last line
  // and not its length of 50 seconds.
  const cues = [{ startSec: 1, endSec: 51, text: 'Hello' }];
  project.captionFiles = [{ id: 'words', path: '/words.srt', name: 'words.srt', cues }];
  // The project goes in as an argument because the function runs inside the page, where the
  // variables of the test do not exist.
  await page.evaluate((project) => vellocDebug.store.loadProject(project, null), project);
});

const rows = () =>
  page.$$eval('.media-item__words', (all) =>
    all.map(({ children }) => [...children].map((line) => line.textContent).join('\n')),
  );
const said = () => page.$eval('#footer-status', (line) => line.textContent);
const clipCount = () => page.evaluate(() => vellocDebug.store.project.clips.length);
/**
 * Waits until a button of that accessible name exists, so it can follow straight after the step
 * that brings the button up.
 */
const pressKey = async (name: string) =>
  (await page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`))?.click();

/**
 * The item is found by a piece of its text, so 'Remove Tiger' is enough and the markup in the
 * movie's name stays out of the selector.
 */
async function pickFromMenu(row: string, item: string): Promise<void> {
  await page.click(`[data-asset-id="${row}"]`, { button: 'right' });
  await (await page.waitForSelector(`.fw-menu.is-open ::-p-text(${item})`))?.click();
}

test('a row names its file as it is called, with length and size', async () => {
  // The row parts length and size with three no-break spaces; ordinary spaces here would not
  // match.
  const gap = '\u00a0'.repeat(3);
  expect(await rows()).toEqual([
    `Tiger <b>1</b>.mp4\n1:05${gap}1080 x 1920`,
    'song.wav\n1:05',
    `words.srt\n1 line${gap}0:51`,
  ]);
  // Captions go with the edit's time.
  await page.evaluate(() =>
    vellocDebug.store.edit(() => {
      const [file] = vellocDebug.store.project.captionFiles;
      if (file) file.cues = [{ startSec: 1, endSec: 41, text: 'Hello' }];
      return true;
    }),
  );
  // Read without polling: the row has to show the new end, 41 seconds, by the next call into the
  // page.
  expect((await rows()).at(-1)).toBe(`words.srt\n1 line${gap}0:41`);
});

test('a double-click appends, and a row dragged onto the preview lands at the playhead', async () => {
  await page.click('[data-asset-id="song"]', { count: 2 });
  expect(await clipCount()).toBe(2);
  await page.evaluate(() => vellocDebug.store.setPlayhead(200));
  await drag(page, await placeIn(page, '[data-asset-id="song"]'), await placeIn(page, '#preview'));
  await expect.poll(clipCount).toBe(3);
  expect(await page.evaluate(() => vellocDebug.store.project.clips.at(-1)?.timelineStartSec)).toBe(200);
  // Keys mean the new clip now, not its file.
  await page.keyboard.press('Delete');
  await expect.poll(clipCount).toBe(2);
  await page.click('[data-asset-id="song"]', { count: 2 });
  await page.keyboard.press('Delete');
  // The count was 2 before this double-click as well, so it proves little by itself. The message
  // tells that a clip was deleted and not the file.
  await expect.poll(said).toBe('Deleted 1 clip.');
  expect(await clipCount()).toBe(2);
});

test('a double click on a key that makes something makes one', async () => {
  const before = await clipCount();
  // Two keys get two presses each. With a start of 1 the count has to end at 3, where a clip for
  // each press would make 5.
  await page.click('#media-bin [aria-label="New Storyboard"]', { count: 2 });
  await page.click('#media-bin [aria-label="New Rectangle"]', { count: 2 });
  await expect.poll(clipCount).toBe(before + 2);
  // The poll passes as soon as the count is right, so this pause gives a surplus clip time to turn
  // up before the count is read again.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await clipCount()).toBe(before + 2);
});

test('a double-click on a caption file asks before it replaces the captions of the edit', async () => {
  // The edit needs a caption of its own first, since the question is about replacing that one
  // line.
  await page.evaluate(() => {
    const { store } = vellocDebug;
    store.insertAssetAt('song', 0);
    store.setAssetCaptions('song', [{ startSec: 0, endSec: 2, text: 'Old' }]);
  });
  await page.click('[data-caption-file-id="words"]', { count: 2 });
  await page.waitForSelector(
    '::-p-text(The 1 line of words.srt takes the place of the 1 line on the timeline.)',
  );
  await pressKey('Replace');
  await expect.poll(said).toBe('Captions from words.srt: 1 line on the timeline.');
  // 'Old' is gone and not merely joined by the new line.
  expect(await page.evaluate(() => vellocDebug.store.captions().map(({ text }) => text))).toEqual(['Hello']);
});

test('what comes into the bin is in sight, however much there is', async () => {
  const path = join(program.dataFolder, 'more.srt');
  await writeFile(path, '1\n00:00:01,000 --> 00:00:02,000\nHello\n');
  const bin = await placeIn(page, '.media-well');
  // Three rows are there at the start and each drop adds one, though the path is the same each
  // time. Waiting for the count keeps the drops from overlapping.
  for (const count of [4, 5, 6, 7, 8, 9, 10]) {
    await dropFiles(page, bin, [path]);
    await expect.poll(async () => (await rows()).length).toBe(count);
  }
  // Measures the last match in document order. toJSON turns the rectangle into a plain object that
  // can be handed from the page to the test.
  const place = (selector: string) =>
    page.$$eval(selector, (all) => all.at(-1)?.getBoundingClientRect().toJSON() as DOMRect);
  const well = await place('.media-well');
  // The newest caption row is the last one. Its bottom edge may not lie below that of the list, so
  // the list must have scrolled down to it.
  await expect.poll(async () => (await place('.media-item')).bottom).toBeLessThanOrEqual(well.bottom);

  // Media stand above the captions.
  await dropFiles(page, bin, [await clip('wav')]);
  await expect.poll(async () => (await rows()).length).toBe(11);
  // The new sound is the last row with an asset id but stands above the caption rows, so the list
  // has to scroll back up to show it.
  await expect.poll(async () => (await place('[data-asset-id]')).top).toBeGreaterThanOrEqual(well.top);

  // Scrolling to the end first puts the place of the new storyboard out of sight, so the check
  // below cannot pass by luck.
  await page.$eval('.media-well', (list) => list.scrollTo(0, list.scrollHeight));
  await page.click('#media-bin [aria-label="New Storyboard"]');
  await expect.poll(async () => (await rows()).length).toBe(12);
  await expect.poll(async () => (await place('[data-asset-id]')).top).toBeGreaterThanOrEqual(well.top);
});

test('removing a file asks only when clips would go along', async () => {
  // The song has no clip, so it goes without a question and the message can be read at once.
  await pickFromMenu('song', 'Remove song.wav From Project');
  expect(await said()).toBe(
    'Removed song.wav from the project. Undo brings it back; the file is not touched.',
  );
  await pickFromMenu('movie', 'Remove Tiger');
  await page.waitForSelector('::-p-text(and its 1 clip on the timeline?)');
  await pressKey('Cancel');
  expect(await clipCount()).toBe(1);
  await pickFromMenu('movie', 'Remove Tiger');
  await pressKey('Remove');
  await expect.poll(clipCount).toBe(0);
});

test('Delete on a row means that file, not what is selected on the timeline', async () => {
  // Selects the movie's clip, which Delete would remove if the selection counted for more than the
  // focused row. Two rows and one clip must be left.
  await page.evaluate(() => vellocDebug.store.selectAll());
  await page.focus('[data-asset-id="song"]');
  await page.keyboard.press('Delete');
  expect([await rows(), await clipCount()]).toEqual([[expect.any(String), expect.any(String)], 1]);
  expect(await said()).toMatch(/^Removed song.wav/);
});

test('the empty bin offers its big key until it is folded', async () => {
  const bigKey = '.media-start__key';
  expect(await page.$eval(bigKey, (key) => key.checkVisibility())).toBe(false);
  await page.evaluate(() => {
    vellocDebug.store.project.assets = [];
    vellocDebug.store.project.captionFiles = [];
    // The fields above are written directly, past the store's own methods, so the views have to be
    // told to draw again.
    vellocDebug.store.notify();
  });
  expect(await page.$eval(bigKey, (key) => key.checkVisibility())).toBe(true);
  await pressKey('Media Bin as Icons');
  expect(await said()).toBe('Media bin folded to icons. Hover a file for its name.');
  expect(await page.$eval(bigKey, (key) => key.checkVisibility())).toBe(false);
  await pressKey('Media Bin as Icons');
});

test('a file counts as selected when one of its clips is', () => {
  const clips = ['a', 'a', 'b'].map((assetId, index) => aClip({ id: `c${index}`, assetId }));
  expect([...assetUsage(clips, [])]).toEqual([
    ['a', 'used'],
    ['b', 'used'],
  ]);
  // c1 is the second clip of 'a'. One selected clip is enough to mark the file, even though c0 is
  // not selected, and 'b' stays 'used'.
  expect([...assetUsage(clips, ['c1'])]).toEqual([
    ['a', 'selected'],
    ['b', 'used'],
  ]);
});
