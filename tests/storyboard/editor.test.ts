/*
 * Drives the running program with real mouse and key presses to check that drawings, labels and
 * pictures on a storyboard page are saved, undone and restored. The tests share one program and
 * one data folder and run in order, so each starts from the project that the one before left, and
 * some undo their change at the end for that reason. What the page shows is read from the
 * document, what was saved from `vellocDebug.store`. The last tests carry on with a page that an
 * earlier one left open.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from '#window/startup/debugHandle';
import { STORYBOARD_HINT } from '#window/ui/storyboard/storyboardHint';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import { drag, dropFiles, giveUpWord, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

const PAGE = '.storyboard-page';

let program: RunningProgram;
let folder: string;
/** Started again, it finds what the run before left. */
const start = () => startProgram({ VELLOC_DATA_DIR: join(folder, 'data') });
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  program = await start();
  await program.page.setViewport({ width: 1400, height: 900 });
  await program.page.click('.media-key--board');
  await program.page.waitForFunction('vellocDebug.store.project.clips.length === 1');
});
// The program stops first, so that it no longer writes into the folder while that is removed.
afterAll(async () => {
  await program.stop();
  await rm(folder, { recursive: true });
});

/**
 * Takes shares of the page from 0 to 1 and measures afresh at each call, so a place holds only
 * until the page is laid out anew.
 */
const at = (x: number, y: number) => placeIn(program.page, PAGE, { x, y });
/**
 * The asset crosses from the browser as a copy, so one that is kept as `before` does not change
 * with the store.
 */
const board = () => program.page.evaluate(() => vellocDebug.store.project.assets[0]);
const isOpen = () => program.page.evaluate(() => document.querySelector('.storyboard-editor') !== null);

async function open(): Promise<void> {
  const { x, y } = await placeIn(program.page, '#timeline', { x: 0.3, y: 0.3 });
  // Double clicks at heights 20 pixels apart, up to 140 below the start, until one hits the clip.
  // If none does, the wait for the page fails the test.
  for (let row = 0; row < 8 && !(await isOpen()); row++) {
    await program.page.mouse.click(x, y + row * 20, { count: 2 });
  }
  await program.page.waitForSelector(PAGE);
}

async function answer(label: string): Promise<void> {
  // The locator waits for the key to appear, so this may be called before the dialog is up.
  await program.page.locator(`.dialog__keys ::-p-text(${label})`).click();
}

/** The rows and columns that hold anything bright, in shares of the picture. */
async function inked(png: Uint8Array): Promise<number[]> {
  const scaled = ['-vf', 'scale=540:960,format=gray', '-f', 'rawvideo', 'pipe:1'];
  // One byte for each point, row after row, at half the size of a 1080 by 1920 page. Byte 1085 is
  // therefore column 5 of row 2.
  const light = await runFfmpeg(['-i', 'pipe:0', ...scaled], png);
  const points = [...light.keys()].filter((index) => (light[index] as number) > 150);
  const xs = points.map((index) => index % 540);
  const ys = points.map((index) => Math.floor(index / 540));
  // Gives the least and greatest column, then the least and greatest row, as pixels of the scaled
  // picture. With nothing bright each pair is 999 and 0. There may be 518,400 points, too many to
  // spread into one call of `Math.min`.
  return [xs, ys].flatMap((along) => [
    along.reduce((least, one) => Math.min(least, one), 999),
    along.reduce((most, one) => Math.max(most, one), 0),
  ]);
}

test('a double click on its picture opens the page, as the picture says', async () => {
  const { page } = program;
  const { x, y } = await placeIn(page, '.preview-frame');
  await page.mouse.click(x, y, { count: 2 });
  await page.waitForSelector(PAGE);
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => !document.querySelector('.storyboard-editor'));
});

test('what is drawn and written is saved as it stands on the page, and an undo brings back the page before', async () => {
  const { page, errors } = program;
  const before = await board();
  await open();
  await page.click('[aria-label="Tool: Text"]');
  await page.keyboard.type('Ägyp');
  // Comes in the middle of the word: both halves, "Ägyp" and "ten", have to end up in one label.
  await giveUpWord(page);
  await page.keyboard.type('ten');
  // This Escape ends the writing and leaves the page open. The one after choosing the pen leaves
  // the page and brings the question that `answer` settles.
  await page.keyboard.press('Escape');
  const shown = await (await page.$(PAGE))?.screenshot();
  await page.click('[aria-label="Tool: Pen"]');
  await page.keyboard.press('Escape');
  await answer('Save');
  await page.waitForFunction(() => !document.querySelector('.storyboard-editor'));

  const saved = await board();
  // The saved picture is laid over black at full page size, so that its clear parts count as dark
  // when the edges are compared.
  const picture = await runFfmpeg([
    ...['-f', 'lavfi', '-i', 'color=black:s=1080x1920', '-i', saved?.path ?? ''],
    ...['-filter_complex', 'overlay', '-frames:v', '1', '-c:v', 'png', '-f', 'image2pipe', 'pipe:1'],
  ]);
  const [onPage, onPicture] = [await inked(shown ?? new Uint8Array()), await inked(picture)];
  for (const [index, place] of onPage.entries()) {
    // Two points at half size are four on the page of 1080, which leaves room for the rounding of
    // both scalings.
    expect(Math.abs(place - (onPicture[index] as number))).toBeLessThanOrEqual(2);
  }
  expect(saved?.storyboard?.texts).toMatchObject([{ text: 'Ägypten' }]);
  await page.evaluate(() => vellocDebug.store.undo());
  expect(await board()).toEqual(before);
  expect(errors).toEqual([]);
});

test('each press with the text tool adds a label, also after another one, and one without words goes again', async () => {
  const { page } = program;
  await open();
  await page.click('[aria-label="Tool: Text"]');
  // The window's height becomes 820, 870 and 890 in turn, so each press meets a new layout and
  // `at` has to be asked again. The third label gets no words.
  for (const [y, words] of [
    [0.2, 'First'],
    [0.7, 'Text'],
    [0.9, ''],
  ] as const) {
    await page.mouse.click(...(Object.values(await at(0.2, y)) as [number, number]));
    await page.keyboard.type(words);
    // The page is laid out anew.
    await page.setViewport({ width: 1400, height: 800 + 100 * y });
  }
  await page.keyboard.press('Escape');
  await page.keyboard.press('Enter');
  await expect.poll(isOpen).toBe(false);
  const texts = (await board())?.storyboard?.texts.map(({ text }) => text);
  // The hint is back through the undo in the test before. Choosing the tool alone leaves it alone
  // here, as each text is typed only after a press elsewhere.
  expect(texts).toEqual([STORYBOARD_HINT, 'First', 'Text']);
  await page.setViewport({ width: 1400, height: 900 });
  await page.evaluate(() => void vellocDebug.store.undo());
});

test('a drag draws one line, Ctrl+Z takes it back, and the eraser takes what it touches', async () => {
  const { page } = program;
  await open();
  await drag(page, await at(0.2, 0.2), await at(0.5, 0.1), await at(0.8, 0.2));
  // A press without a move makes a dot. Ctrl+Z then takes away the dot and Ctrl+Y brings it back,
  // while the line stays.
  await page.mouse.click(...(Object.values(await at(0.5, 0.8)) as [number, number]));
  await page.keyboard.down('Control');
  await page.keyboard.press('z');
  await page.keyboard.press('y');
  await page.keyboard.up('Control');
  await page.click('[aria-label="Tool: Eraser"]');
  // Goes down the middle from 0.05 to 0.2 and so crosses the line, which passes there at 0.1. The
  // dot at 0.8 is out of reach.
  await drag(page, await at(0.5, 0.05), await at(0.5, 0.2));
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => !document.querySelector('.storyboard-editor'));
  const strokes = (await board())?.storyboard?.strokes;
  // Points are kept as x and y in one flat list, so a single stroke with two numbers is the dot.
  expect(strokes?.map(({ points }) => points.length)).toEqual([2]);
});

test('what is changed while a page is being saved is saved with it', async () => {
  const { page } = program;
  await open();
  const before = (await board())?.storyboard?.strokes ?? [];
  await drag(page, await at(0.2, 0.6), await at(0.8, 0.6));
  await drag(page, await at(0.2, 0.7), await at(0.8, 0.7));
  // Both presses are sent within one call in the browser, so the undo arrives before the save can
  // have finished. Sent one by one from here, it might come too late.
  await page.evaluate(() => {
    for (const key of ['s', 'z']) {
      const code = `Key${key.toUpperCase()}`;
      const press = new KeyboardEvent('keydown', {
        key,
        code,
        ctrlKey: true,
        bubbles: true,
        cancelable: true,
      });
      document.body.dispatchEvent(press);
    }
  });
  await page.waitForFunction(() => !document.querySelector('.storyboard-editor'));
  // Two lines were drawn and the undo took one, so one more than before must be saved.
  expect((await board())?.storyboard?.strokes).toHaveLength(before.length + 1);
});

test('a line that is being drawn when a save ends is finished and saved with it', async () => {
  const { page } = program;
  await open();
  const before = (await board())?.storyboard?.strokes ?? [];
  const [from, to] = [await at(0.2, 0.4), await at(0.8, 0.4)];
  await page.mouse.move(from.x, from.y);
  await page.keyboard.down('Control');
  // Sent together, so that the line begins just as the save does.
  await Promise.all([page.keyboard.press('s'), page.mouse.down()]);
  await page.keyboard.up('Control');
  await page.mouse.move((from.x + to.x) / 2, to.y, { steps: 5 });
  // The mouse rests halfway with its button down, to give the save time to end in the middle of
  // the line.
  await new Promise((resolve) => setTimeout(resolve, 700));
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await page.mouse.up();
  await page.waitForFunction(() => !document.querySelector('.storyboard-editor'));
  const strokes = (await board())?.storyboard?.strokes ?? [];
  expect(strokes).toHaveLength(before.length + 1);
  // The last two numbers are the x and y of the line's end. Cut off at the save it would end near
  // 0.5; finished, it ends within 0.05 of 0.8.
  const [endX = 0] = strokes.at(-1)?.points.slice(-2) ?? [];
  expect(endX / 1080).toBeCloseTo(0.8, 1);
});

test('a picture that another program has painted over is shown as it is now when the page is opened again', async () => {
  const { page } = program;
  const path = join(folder, 'note.png');
  const paint = (size: string) =>
    runFfmpeg(['-f', 'lavfi', '-i', `color=red:s=${size}`, '-frames:v', '1', '-y', path]);
  // The picture's own width tells which version is shown: 200 before and 300 after the repainting
  // under the same path. Until there is a picture it is 0.
  const width = () =>
    page.evaluate(() => document.querySelector<HTMLImageElement>('.page-picture')?.naturalWidth ?? 0);
  await paint('200x100');
  await open();
  await dropFiles(page, await at(0.5, 0.3), [path]);
  await expect.poll(width).toBe(200);
  await page.keyboard.press('Enter');
  await expect.poll(isOpen).toBe(false);
  await paint('300x100');
  await open();
  await expect.poll(width).toBe(300);
  await page.keyboard.press('Escape');
  await expect.poll(isOpen).toBe(false);
  // Takes the dropped picture off the board again for the tests that follow.
  await page.evaluate(() => void vellocDebug.store.undo());
});

test('dropped pictures can be moved at once, and other files are refused', async () => {
  const { page } = program;
  await open();
  const letter = join(folder, 'letter.txt');
  await writeFile(letter, 'Dear all');
  await dropFiles(page, await at(0.5, 0.3), [letter]);
  await page.waitForFunction(() => {
    const line = document.querySelector('#footer-status') as HTMLElement;
    const { x, y } = line.getBoundingClientRect();
    // Not under the page.
    const isSeen = document.elementFromPoint(x + 1, y + 1) === line;
    return isSeen && line.textContent.includes('could not be read as a picture');
  });
  await dropFiles(page, await at(0.5, 0.3), [await clip('png')]);
  await page.waitForSelector('.page-picked', { visible: true });
  const left = () => page.$eval('.page-picture', (picture) => (picture as HTMLElement).offsetLeft);
  const from = await left();
  // The picture is dragged without being clicked first, so it moves only if the drop has already
  // picked it. The page then stays open for the next test.
  await drag(page, await at(0.5, 0.3), await at(0.6, 0.3));
  expect(await left()).toBeGreaterThan(from + 20);
});

test('nothing that was drawn is lost by leaving the project', async () => {
  const { page } = program;
  await page.evaluate(() => void velloc.openProjectPath);
  const isAsked = () => page.evaluate(() => document.querySelector('.dialog__title')?.textContent ?? '');
  await page.keyboard.press('Escape');
  await expect.poll(isAsked).toContain('Save the changes to');
  await answer('Cancel');
  expect(await isOpen()).toBe(true);
  // The signal asks the program to end, but the open page has unsaved drawings. After Cancel the
  // page must still be there, and an exit code of null says that the process still runs.
  await program.process.kill('SIGINT');
  await expect.poll(isAsked).toContain('Storyboard');
  await answer('Cancel');
  expect([await isOpen(), program.process.exitCode]).toEqual([true, null]);
});

test('after a crash, what was drawn on the open page is restored with the project', async () => {
  // Counts the saved strokes only. The page is still open and unsaved, so the new line can reach
  // the project only through the autosave.
  const drawn = (await board())?.storyboard?.strokes.length ?? 0;
  await program.page.click('[aria-label="Tool: Pen"]');
  await drag(program.page, await at(0.2, 0.9), await at(0.8, 0.9));
  await program.page.click('[aria-label="Tool: Text"]');
  await program.page.keyboard.type('Then we');
  const autosaves = join(folder, 'data/autosave');
  // Sends the blur at each poll, since one autosave may come too early for the last letters. A
  // missing folder or file reads as empty text, so the polling goes on.
  const autosaved = async () => {
    // What the clock does every minute.
    await program.page.evaluate(() => window.dispatchEvent(new Event('blur')));
    const file = (await readdir(autosaves).catch(() => [])).find((name) => name.endsWith('.json'));
    return file ? await readFile(join(autosaves, file), 'utf8') : '';
  };
  await expect.poll(autosaved).toContain('Then we');
  // This signal cannot be caught, so the program gets no chance to save on its way out.
  program.process.kill('SIGKILL');
  await program.stop();

  program = await start();
  await answer('Restore');
  await expect.poll(async () => (await board())?.storyboard?.strokes.length).toBe(drawn + 1);
  expect((await board())?.storyboard?.texts.at(-1)?.text).toBe('Then we');
  await expect.poll(async () => (await board())?.version).toBeGreaterThan(0);
});
