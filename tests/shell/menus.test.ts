/*
 * Drives the menu bar of one running program by keyboard and mouse and reads back which title is
 * open, which entries are lit and what the status line says. The program is started once and never
 * reset, so the tests lean on their order: undo finds nothing to undo and the marker count is zero
 * because no test before them has edited the project. Open Recent starts empty, is filled by
 * saving three projects and is cleared at the end. The last line then checks the errors gathered
 * over the whole run.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { KeyInput, Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

let program: RunningProgram;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
});

afterAll(() => program.stop());

async function press(...keys: readonly KeyInput[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/**
 * The modifier stays down while the key is pressed and is let go afterwards, so chords can be
 * nested inside another held key, as with Shift below.
 */
async function chord(modifier: KeyInput, key: KeyInput): Promise<void> {
  await page.keyboard.down(modifier);
  await page.keyboard.press(key);
  await page.keyboard.up(modifier);
}

/** The title that looks open, and the lit entries of its menu and of the menu beside that. */
const lit = () =>
  page.evaluate(() => [
    document.querySelector('.menubar__title[aria-expanded="true"]')?.textContent ?? 'closed',
    ...[...document.querySelectorAll('.fw-menu .is-hot .fw-menu__name')].map((name) => name.textContent),
  ]);

const said = () => page.$eval('#footer-status', (line) => line.textContent);
const pointAt = (entry: string) => page.hover(`.fw-menu ::-p-text(${entry})`);

/** The entries of the open menu, dividers as lines. */
const entries = () =>
  page.$$eval('.fw-menu.is-open > *', (rows) =>
    rows.map((row) => (row.role === 'separator' ? '-' : row.querySelector('.fw-menu__name')?.textContent)),
  );

test('the menus hold what can be done now, and their dividers always part something', async () => {
  await chord('Alt', 'KeyF');
  for (const title of ['File', 'Edit', 'Insert', 'View', 'Playback', 'Help']) {
    expect((await lit())[0]).toBe(title);
    // The entries are joined by commas and framed by two dashes. A divider at either end then
    // reads as '--' and two in a row as '-,-', and the pattern finds both, while '-Undo,-,Redo-'
    // passes.
    expect(`-${(await entries()).join()}-`).not.toMatch(/-,?-/);
    await press('ArrowRight');
  }
  // Six steps to the right from File wrap round to File. Stepping sideways lights no entry,
  // whereas Alt and a letter lights the first one, as the next test shows.
  expect(await lit()).toEqual(['File']);
  await press('ArrowLeft', 'ArrowDown', 'ArrowDown', 'ArrowUp');
  expect(await lit()).toEqual(['Help', 'Sorvane Web Site...']);
  await press('Escape');
  expect(await lit()).toEqual(['closed']);
});

test('Alt and a letter opens a menu, but not in a text field', async () => {
  await chord('Alt', 'KeyE');
  expect(await lit()).toEqual(['Edit', 'Undo']);
  // Undo can be chosen with nothing to undo; it then closes the menu and says so.
  await press('Enter');
  expect([await lit(), await said()]).toEqual([['closed'], 'Undo: nothing to undo.']);

  // A bare input stands in for any text field. It is removed at the end so that it does not keep
  // the focus and swallow the keys of later tests.
  await page.evaluate(() =>
    document.body.append(Object.assign(document.createElement('input'), { id: 'field' })),
  );
  await page.focus('#field');
  await chord('Alt', 'KeyE');
  expect(await lit()).toEqual(['closed']);
  await page.$eval('#field', (field) => field.remove());
});

test('an open menu keeps the hotkeys quiet, and a press outside closes it and still arrives', async () => {
  await page.click('.menubar__title');
  // M would add a marker if it got through; the count of 0 below shows that it did not.
  await press('KeyM');
  const at = await placeIn(page, '#timeline', { y: 0.02 });
  await page.mouse.click(at.x, at.y);
  expect(await lit()).toEqual(['closed']);
  const { markers, playheadSec } = await page.evaluate(() => ({
    markers: vellocDebug.store.project.markers.length,
    playheadSec: vellocDebug.store.playheadSec,
  }));
  expect(markers).toBe(0);
  // The playhead has left 0, so the same press that closed the menu also reached the timeline.
  expect(playheadSec).toBeGreaterThan(0);
});

test('Open Recent tells projects of one name apart, opens and forgets them', async () => {
  await page.click('.menubar__title');
  await pointAt('Open Recent');
  await page.waitForSelector('::-p-text(No recent projects yet)');
  // The list holds only a note, so going in and pressing Enter lights nothing there and leaves the
  // menu open.
  await press('ArrowRight', 'Enter');
  expect(await lit()).toEqual(['File', 'Open Recent']);
  await press('Escape');

  const paths = ['Winter/Trip', 'Summer/Trip', 'Talk'].map((name) =>
    join(program.dataFolder, 'films', `${name}.velloc.json`),
  );
  for (const path of paths) {
    await mkdir(join(path, '..'), { recursive: true });
    // The answer is laid ready before the shortcut opens the dialog that takes it.
    await program.dialogs.answer(path);
    await page.keyboard.down('Shift');
    await chord('Control', 'KeyS');
    await page.keyboard.up('Shift');
    // Each save is finished before the next begins, which fixes the order of the list: the latest
    // comes first.
    await expect.poll(said).toBe(`Saved to ${path}`);
  }
  await page.click('.menubar__title');
  await pointAt('Open Recent');
  await page.waitForSelector('::-p-text(Clear Recent Projects)');
  // Only the two projects called Trip get their folder added; Talk needs none.
  expect((await entries()).slice(-5)).toEqual([
    'Talk',
    'Trip  (Summer)',
    'Trip  (Winter)',
    '-',
    'Clear Recent Projects',
  ]);
  await press('ArrowRight', 'ArrowDown');
  expect(await lit()).toEqual(['File', 'Open Recent', 'Trip  (Summer)']);
  await press('ArrowLeft');
  expect(await lit()).toEqual(['File', 'Open Recent']);
  await press('Enter');
  await page.waitForSelector('.menubar-side .is-hot');
  // Going in lights Talk, the first entry. One step up wraps round to Clear Recent Projects, and
  // the second skips the divider and lands on the Trip in Winter, which is the first path.
  await press('ArrowUp', 'ArrowUp', 'Enter');
  await expect.poll(said).toBe(`Opened ${paths[0]}`);

  await chord('Alt', 'KeyF');
  await pointAt('Open Recent');
  await (await page.waitForSelector('::-p-text(Clear Recent Projects)'))?.click();
  await expect.poll(said).toBe('Recent projects cleared. The project files are untouched.');
  expect(await page.evaluate(() => velloc.recentProjects())).toEqual([]);
  expect(program.errors).toEqual([]);
});
