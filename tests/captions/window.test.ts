// @module-tag compiler
import { mkdir, readFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { FILLER_PROMPT } from '#main/captions/transcribe';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { writeScriptedModel } from '../support/scriptedModel';
import { speechEngineFolder } from '../support/speechEngine';
import { timelineForAll } from '../timeline/timelinePage';

beforeAll(async () => {
  // The engine's folder comes first, so its program is found before one of the same name that is
  // installed. The hook has fifteen minutes.
  process.env.PATH = [await speechEngineFolder(), process.env.PATH].join(delimiter);
}, 900_000);

/**
 * All tests here share one page and one project and build on each other: the captions made in the
 * first are exported in the second, then corrected and deleted in the third. They have to run in
 * this order.
 */
const timeline = timelineForAll();
const { said } = timeline;

/** Says "One two." and "Three four." and is heard from the edit's third second on, at double speed. */
beforeAll(async () => {
  const path = await clip('h264', { seconds: 6, sound: 'speech' });
  // Six seconds of sound at double speed fill 3 to 6 on the timeline, so a source time t is heard
  // at 3 + t / 2.
  const project = aProject([
    aClip({ assetId: 'talk', timelineStartSec: 3, sourceOutSec: 6, speed: 2 }),
    aClip({ assetId: 'talk', timelineStartSec: 3, sourceOutSec: 6, speed: 2, trackId: 'a1' }),
  ]);
  project.assets = [anAsset({ id: 'talk', name: 'talk.mp4', path, durationSec: 6 })];
  await timeline.load(project);
  const models = join(timeline.program.dataFolder, 'whisper/models');
  await mkdir(models, { recursive: true });
  // The model lies in the program's data folder under a real model's name, and its script gives
  // the words. Their leading spaces part them when they are joined to "One two.".
  await writeScriptedModel(join(models, 'ggml-small.en.bin'), FILLER_PROMPT, [
    [0, null],
    [0.5, ' One'],
    [1, ' two'],
    [2, '.'],
    [2.5, null],
    [2.5, null],
    [3.5, ' Three'],
    [4.5, ' four'],
    [5, '.'],
    [5.5, null],
  ]);
});

const captions = async () => {
  const cues = await timeline.run<{ startSec: number; endSec: number; text: string }[]>('store.captions()');
  return cues.map(({ startSec, endSec, text }) => `${text} ${startSec.toFixed(1)}-${endSec.toFixed(1)}`);
};
/**
 * Gives null while the overlay is hidden, also when only its CSS visibility hides it. The element
 * itself has to exist, as $eval throws without it.
 */
const overPreview = () =>
  timeline.page.$eval('.caption-overlay', (overlay) =>
    overlay.checkVisibility({ checkVisibilityCSS: true }) ? overlay.ariaLabel : null,
  );

test('one pick from a menu gives the edit its captions', async () => {
  const { page } = timeline;
  await page.click('[data-asset-id="talk"]', { button: 'right' });
  await (await page.waitForSelector('.fw-menu.is-open ::-p-text(Make Captions)'))?.click();
  // Whoever leaves the project meanwhile is asked.
  await page.keyboard.down('Control');
  await page.keyboard.press('KeyN');
  await page.keyboard.up('Control');
  await (await page.waitForSelector('::-p-text(Keep Listening)'))?.click();
  await expect.poll(said, { timeout: 120_000 }).toMatch(/^Captions for talk.mp4: 2 lines/);
  expect(await captions()).toEqual(['One two. 3.0-3.8', 'Three four. 4.5-5.4']);
  await timeline.run('store.setPlayhead(3.5)');
  expect(await overPreview()).toBe('One two.');
}, 180_000);

test('the export page saves them as captions and as a text to read from', async () => {
  const { page, program } = timeline;
  const inFolder = (name: string) => join(program.dataFolder, name);
  await page.click('.panel-modes [data-value="export"]');
  // The answers are used up in the order of the two saves below. The captions file gets its
  // language into the name, talk.srt becoming talk.en_US.srt, while the text keeps the name it was
  // given.
  await program.dialogs.answer(inFolder('talk.srt'), inFolder('talk.txt'));
  for (const [key, name] of [
    ['Save Captions As SRT', 'talk.en_US.srt'],
    ['Save Captions As Text', 'talk.txt'],
  ]) {
    await page.locator(`.export-page [aria-label="${key}"]`).click();
    // Waiting for the name tells that the file is written, and waiting for the list to go keeps it
    // from covering the next button.
    await page.waitForSelector(`.dialog__files::-p-text(${name})`);
    await page.keyboard.press('Escape');
    await page.waitForSelector('.dialog__files', { hidden: true });
  }
  expect(await readFile(inFolder('talk.en_US.srt'), 'utf8')).toContain('00:00:03,000 --> 00:00:03,820');
  expect(await readFile(inFolder('talk.txt'), 'utf8')).toBe('One two.\nThree four.\n');
  expect((await program.dialogs.asked()).at(-1)?.join(' ')).toContain('talk.txt');
});

test('a line is corrected, deleted and hidden in the strip', async () => {
  const { page } = timeline;
  const tile = async (sec: number) => {
    const { x, y } = await timeline.place(sec);
    return [x, y + 30] as const;
  };
  await page.mouse.click(...(await tile(3.5)), { count: 2 });
  // What is typed replaces the old words, and the spaces around and between are reduced, which
  // leaves "Eins zwei".
  await page.keyboard.type('  Eins   zwei ');
  await page.keyboard.press('Enter');
  expect(await said()).toBe('Caption changed to "Eins zwei".');
  expect(await overPreview()).toBe('Eins zwei');

  // Words that are longer than their field show their beginning.
  await timeline.run("store.project.assets[0].captions[0].text = 'Eins zwei '.repeat(20).trim()");
  await page.mouse.click(...(await tile(3.5)), { count: 2 });
  await timeline.drawn();
  expect(await page.$eval('.inline-field', (field) => field.scrollLeft)).toBe(0);
  await page.keyboard.type('Eins, zwei');
  // No Enter is pressed here: turning the wheel over the strip ends the field and keeps what was
  // typed.
  await page.mouse.move(...(await tile(1)));
  await page.mouse.wheel({ deltaX: 40 });
  await expect.poll(said).toBe('Caption changed to "Eins, zwei".');

  await page.mouse.click(...(await tile(3.5)), { count: 2 });
  await page.keyboard.type('dropped');
  // Escape drops the typed word, so the first line still reads "Eins, zwei" below. The click at 5
  // then picks the other line, which lies at 4.5 to 5.4.
  await page.keyboard.press('Escape');
  await page.mouse.click(...(await tile(5)));
  await page.keyboard.press('Delete');
  expect([await captions(), await said()]).toEqual([
    ['Eins, zwei 3.0-3.8'],
    'Removed the caption "Three four.".',
  ]);

  // Puts the playhead back on the remaining line. Hiding takes the captions off the preview only;
  // the store still has them.
  await timeline.run('store.setPlayhead(3.5)');
  await page.click('[aria-label^="Captions: Shown"]');
  expect([await overPreview(), await captions()]).toEqual([null, ['Eins, zwei 3.0-3.8']]);
  await (await page.waitForSelector('[aria-label^="Captions: Hidden"]'))?.click();
  expect(await overPreview()).toBe('Eins, zwei');
});
