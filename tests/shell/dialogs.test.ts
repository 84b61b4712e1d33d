/*
 * Builds the dialog functions into a script of their own, runs it in the page of the started
 * program and works the dialogs with key presses and clicks. Callbacks inside the page push words
 * into a list of answers, which the tests compare along with the titles on screen. The tests share
 * one page that is not reloaded between them, so each has to clear away its own dialogs and
 * elements; the hook before a test empties only the answers.
 */
import { join } from 'node:path';
import type { KeyInput, Page } from 'puppeteer-core';
import { build } from 'vite';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

declare global {
  var dialogs: typeof import('./dialogs');
  /** What the user answered since the test began. */
  var answers: string[];
}

let program: RunningProgram;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
  const entry = join(import.meta.dirname, 'dialogs.ts');
  const lib = { entry, formats: ['iife' as const], name: 'dialogs' };
  const built = await build({ configFile: false, logLevel: 'error', build: { write: false, lib } });
  // Vite can return one result, an array of them or a watcher. Flattening covers the first two,
  // and the check for output rules out the watcher.
  const [bundle] = [built].flat();
  if (!bundle || !('output' in bundle)) throw new Error('There are no dialogs.');
  await page.evaluate(bundle.output[0].code);
});

afterAll(() => program.stop());

beforeEach(() =>
  page.evaluate(() => {
    globalThis.answers = [];
  }),
);

async function press(...keys: readonly KeyInput[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/**
 * Taking the answers out also empties the list, so a later call in the same test sees only what
 * came since.
 */
const answered = () => page.evaluate(() => globalThis.answers.splice(0));
const key = (name: string) => `::-p-aria([name="${name}"][role="button"])`;
const focused = () => page.evaluate(() => document.activeElement?.textContent);
const titles = () => page.$$eval('.dialog__title', (all) => all.map((title) => title.textContent));

/**
 * The callbacks are made inside the page because functions cannot be passed into it; only the
 * label crosses over. Without a label the spread adds neither saveLabel nor onSave.
 */
function ask(saveLabel?: string): Promise<void> {
  return page.evaluate((label) => {
    const answer = (text: string) => () => void globalThis.answers.push(text);
    globalThis.dialogs.showDestructiveConfirm({
      question: 'Delete <b>it</b>?',
      info: 'It goes.',
      destructiveLabel: 'Delete',
      ...(label && { saveLabel: label, onSave: answer('saved') }),
      onConfirm: answer('deleted'),
      onCancel: answer('cancelled'),
    });
  }, saveLabel);
}

test('a confirm does harm only on a click, and all else from the keyboard too', async () => {
  for (const answer of ['Enter', 'Escape', 'Space'] as const) {
    await ask();
    expect([await titles(), await focused()]).toEqual([['Delete <b>it</b>?'], 'Cancel']);
    // M and Delete come first to show that the open dialog keeps them from the editor: M would add
    // a marker, which the end of this test looks for.
    await press('KeyM', 'Delete', answer);
    expect([await answered(), await titles()]).toEqual([['cancelled'], []]);
  }
  await ask('Save');
  // Round to the harmful key: the focus never leaves the dialog.
  await page.focus(key('Delete'));
  // With Delete in focus, Space does nothing and Enter cancels, so neither key sets off the harm.
  await press('Space');
  expect(await answered()).toEqual([]);
  await press('Enter');
  expect(await answered()).toEqual(['cancelled']);

  for (const answer of ['Enter', 'Space'] as const) {
    await ask('Save');
    await page.keyboard.down('Shift');
    await press('Tab');
    await page.keyboard.up('Shift');
    expect(await focused()).toBe('Save');
    await press(answer);
    expect(await answered()).toEqual(['saved']);
  }

  await ask('Save');
  // A click beside the dialog must neither close it nor answer: Save can still be clicked
  // afterwards, and no "cancelled" turns up among the answers.
  await page.mouse.click(5, 5);
  await page.click(key('Save'));
  await ask('Save');
  await page.click(key('Delete'));
  expect(await answered()).toEqual(['saved', 'deleted']);
  expect(await page.evaluate(() => vellocDebug.store.project.markers)).toEqual([]);
});

test('of dialogs above each other only the top one gets the keys', async () => {
  await ask();
  await page.evaluate(() => globalThis.dialogs.showExportComplete(['/films/old.mp4']));
  await page.evaluate(() => globalThis.dialogs.showExportComplete(['/films/a.mp4', '/films/a.srt']));
  // The second export dialog takes the place of the first, so the title stands there once and
  // old.mp4 is not in the text.
  expect(await titles()).toEqual(['Delete <b>it</b>?', 'Export Complete']);
  expect(await page.$$eval('.dialog--good p', (all) => all.map((one) => one.textContent))).toEqual([
    'a.mp4\na.srt',
    '/films',
  ]);
  await press('Escape');
  expect([await titles(), await answered()]).toEqual([['Delete <b>it</b>?'], []]);
  await press('Escape');
  expect([await titles(), await answered()]).toEqual([[], ['cancelled']]);
});

test('the status line opens its message in full, to be read and copied', async () => {
  await page.click('#footer-status');
  expect(await titles()).toEqual(['Message']);
  // Enter closes the message, so Z reaches the editor and runs undo. With nothing to undo, the
  // status line then holds a failure, which opens under another title.
  await press('Enter', 'KeyZ');
  await page.click('#footer-status');
  expect(await titles()).toEqual(['Could Not Do That']);
  await press('KeyM', 'Delete');
  await page.click(key('Copy'));
  await page.browserContext().overridePermissions(new URL(page.url()).origin, ['clipboard-read']);
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('Undo: nothing to undo.');
  await page.click(key('OK'));
  expect(await titles()).toEqual([]);
  expect(await page.evaluate(() => vellocDebug.store.project.markers)).toEqual([]);
});

test('a context menu opens inside the window, is worked by keys and closes when the window changes', async () => {
  const open = (x: number, y: number) =>
    page.evaluate(
      (at) => {
        const pick = (text: string) => () => void globalThis.answers.push(text);
        const items = ['First', 'Second', 'Third'].map((label) => ({
          icon: 'snap',
          label,
          onPick: pick(label),
        }));
        globalThis.dialogs.showContextMenu([...items.slice(0, 2), 'divider', ...items.slice(2)], at);
        const { left, top, right, bottom } =
          document.querySelector('.ctx-menu')?.getBoundingClientRect() ?? new DOMRect();
        return { left, top, right, bottom };
      },
      { x, y },
    );
  const size = await page.evaluate(() => ({ innerWidth, innerHeight }));
  expect(await open(100, 50)).toMatchObject({ left: 100, top: 50 });
  // Ten pixels from the corner there is no room to the right or below, so the menu ends at the
  // point instead of starting there.
  expect(await open(size.innerWidth - 10, size.innerHeight - 10)).toMatchObject({
    right: size.innerWidth - 10,
    bottom: size.innerHeight - 10,
  });
  // Down goes to First, and Up from there wraps round to Third.
  await press('ArrowDown', 'ArrowUp', 'Enter');
  await open(100, 50);
  await page.click('.ctx-menu ::-p-text(Second)');
  expect(await answered()).toEqual(['Third', 'Second']);

  const closers = [
    () => press('Escape'),
    async () => {
      const { x, y } = await placeIn(page, '#timeline');
      await page.mouse.click(x, y);
    },
    () => page.setViewport({ width: 1200, height: 800 }),
  ];
  for (const close of closers) {
    await open(100, 50);
    await close();
    await page.waitForSelector('.ctx-menu', { hidden: true });
  }
  expect(program.errors).toEqual([]);
});

test('whoever is typing when an export ends goes on, and is told when the field is left', async () => {
  await page.evaluate(() => {
    const [field, button] = [document.createElement('input'), document.createElement('button')];
    field.id = 'typed';
    button.id = 'next';
    button.style.cssText = field.style.cssText = 'position: fixed; top: 0; z-index: 9';
    button.style.left = '300px';
    button.onclick = () => void globalThis.answers.push('clicked');
    document.body.append(field, button);
    field.focus();
    globalThis.dialogs.showExportComplete(['/films/a.mp4']);
  });
  await page.keyboard.type('two words');
  expect(await page.$eval('#typed', (field) => (field as HTMLInputElement).value)).toBe('two words');
  expect(await titles()).toEqual([]);
  // The field loses focus when the mouse goes down, 100 ms before it comes up. A dialog that
  // opened in between could take the release, and the button would get no click.
  await page.click('#next', { delay: 100 });
  await expect.poll(titles).toEqual(['Export Complete']);
  expect(await answered()).toEqual(['clicked']);
  await press('Escape');
  await page.evaluate(() => {
    for (const element of document.querySelectorAll('#typed, #next')) element.remove();
  });
});

test('an exported file that is gone by now is named when it is to be shown', async () => {
  await page.evaluate(() => globalThis.dialogs.showExportComplete(['/films/a.mp4']));
  await press('Enter');
  const said = () => page.$eval('#footer-status', (line) => line.textContent);
  // The answer about the missing file comes back asynchronously, hence the poll.
  await expect.poll(said).toBe('Show in Folder: There is no "a.mp4" in /films.');
});

test('a dialog stays inside a window that is narrower than it', async () => {
  const width = 360;
  await page.setViewport({ width, height: 300 });
  await ask();
  const box = await (await page.$('.dialog'))?.boundingBox();
  // If the dialog has no box, the sum is 0 + 360, which is not below 360, so the test fails
  // instead of passing on nothing.
  expect((box?.x ?? 0) + (box?.width ?? width)).toBeLessThan(width);
  await press('Escape');
});
