/*
 * Follows a project through several runs of the program: import, save, crash, restore and close.
 * Each test has a temporary folder of its own, and each start within the test uses the same data
 * folder inside it, so a later run finds what an earlier one left behind. Runs are ended by
 * signals or by closing the window, and the files on disk are read back to confirm what the status
 * line claims. Answers to file dialogs are queued before the step that opens the dialog.
 */
import { copyFile, mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { dropFiles, placeIn } from '../support/gestures';
import { startProgram } from '../support/program';

let folder: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-life-'));
});

afterEach(() => rm(folder, { recursive: true }));

/** Started again, it finds what the run before left. The user's language is none that this system has installed. */
const start = () => startProgram({ VELLOC_DATA_DIR: join(folder, 'data'), LC_ALL: 'xx_XX.UTF-8' });

async function press(page: Page, letter: 'I' | 'N' | 'O' | 'S'): Promise<void> {
  await page.keyboard.down('Control');
  await page.keyboard.press(`Key${letter}`);
  await page.keyboard.up('Control');
}

/**
 * Looks only inside the open question, so a button of the same name elsewhere in the window is not
 * pressed.
 */
async function answer(page: Page, key: string): Promise<void> {
  await (
    await page.waitForSelector(`[role="alertdialog"] ::-p-aria([name="${key}"][role="button"])`)
  )?.click();
}

/**
 * Polls because importing, saving and restoring end some time after the key press that began them.
 */
async function hears(page: Page, message: string): Promise<void> {
  const said = () => page.$eval('#footer-status', (line) => line.textContent);
  await expect.poll(said).toBe(message);
}

const binNames = (page: Page) =>
  page.$$eval('.media-item__name', (names) => names.map((name) => name.textContent));

const readSaved = async (path: string) => JSON.parse(await readFile(path, 'utf8')) as Project;

test('a project lives from its first import to its restored work after a crash', async () => {
  // The umlauts in the song's name go with the uninstalled language set at the start: the name
  // must come through import and display unharmed.
  const [movie, song] = [await clip('h264'), join(folder, 'Frühstück.mp3')];
  await copyFile(await clip('mp3'), song);
  const [movieName, songName] = [movie, song].map((path) => path.split('/').at(-1));
  const path = join(folder, 'holiday.velloc.json');
  {
    // Each block is one run of the program. Leaving the block disposes of it before the next one
    // starts on the same folder.
    await using program = await start();
    const { page, dialogs } = program;
    // Two answers in the order they are needed: the movie for the import, then the path for the
    // save.
    await dialogs.answer([movie], path);
    await press(page, 'I');
    await hears(page, 'Imported 1 file. Placed the movie on the empty timeline.');
    await dropFiles(page, await placeIn(page, '#media-bin'), [movie, song]);
    // The movie came in with the first import, so of the two files dropped only the song is new.
    await hears(page, `Imported 1 file. Already in the media bin, not added again: ${movieName}.`);
    expect(await binNames(page)).toEqual([movieName, songName]);

    // Folds the bin so that the run after the crash can show that this was remembered too.
    await page.click('::-p-aria([name="Media Bin as Icons"])');
    await press(page, 'S');
    await hears(page, `Saved to ${path}`);
    expect((await readSaved(path)).clips).toHaveLength(2);

    // A third clip, placed after the save. It is in the autosave but not in the project file,
    // which makes the two differ.
    await dropFiles(page, await placeIn(page, '#preview'), [song]);
    await hears(page, `Placed ${songName} at the playhead.`);
    // What the clock does every minute.
    await page.evaluate('velloc.autosaveWrite(vellocDebug.store.project, vellocDebug.store.projectPath)');
    // SIGKILL cannot be caught, so the program has no chance to save or to ask.
    program.process.kill('SIGKILL');
  }
  {
    await using program = await start();
    const { page } = program;
    await page.waitForSelector('::-p-text(before holiday.velloc.json was saved)');
    expect(await page.$('#media-bin.is-narrow')).not.toBeNull();
    await answer(page, 'Restore');
    await hears(page, 'Restored the unsaved work. Save it to keep it.');
    expect(await page.evaluate(() => vellocDebug.store.project.clips.length)).toBe(3);
    await press(page, 'S');
    // No dialog answer is queued in this run, so the restored project must still know the path it
    // belongs to.
    await hears(page, `Saved to ${path}`);
    expect((await readSaved(path)).clips).toHaveLength(3);
    expect(program.errors).toEqual([]);
  }
  await using program = await start();
  // The restored work was saved, so a third start has nothing left to offer.
  expect(await program.page.$('[role="alertdialog"]')).toBeNull();
});

test('who is logged out finds the unsaved work at the next start', async () => {
  {
    await using program = await start();
    await program.page.evaluate(() => vellocDebug.store.addTrack('video'));
    // Systems send both at once.
    program.process.kill('SIGTERM');
    program.process.kill('SIGHUP');
    await program.page.waitForSelector('[role="alertdialog"]');
    // The folder may not exist yet when it is first read; that counts as empty and the poll goes
    // on.
    const autosaves = () => readdir(join(folder, 'data/autosave')).catch(() => []);
    await expect.poll(autosaves).toContainEqual(expect.stringMatching(/\.json$/));
    // Ends the program with its question still unanswered. By then the autosave is on disk, and
    // the next start depends on nothing else.
    program.process.kill('SIGKILL');
  }
  await using program = await start();
  await answer(program.page, 'Restore');
  await hears(program.page, 'Restored the unsaved work. Save it to keep it.');
});

test('closing with unsaved work asks, and only goes when the work is saved or let go', async () => {
  await using program = await start();
  const { page, dialogs } = program;
  // exitCode is null for as long as the process has not exited by itself, as it does here after
  // the last answer.
  const isRunning = () => program.process.exitCode === null;
  const close = () => page.evaluate(() => window.close());
  await page.evaluate(() => vellocDebug.store.addTrack('video'));

  await close();
  await answer(page, 'Cancel');
  // null cancels the file dialog that Save opens for a project without a path.
  await dialogs.answer(null);
  await close();
  await answer(page, 'Save');
  // Shows that Save really came to the file dialog. Only then does the check that the program
  // still runs say something about the cancelled save.
  await expect.poll(() => dialogs.asked()).toHaveLength(1);
  expect(isRunning()).toBe(true);

  // Not heard before the cancelled save has come to its end.
  await expect.poll(async () => close().then(() => page.$('[role="alertdialog"]'))).not.toBeNull();
  await answer(page, "Don't Save");
  await expect.poll(isRunning).toBe(false);
});
