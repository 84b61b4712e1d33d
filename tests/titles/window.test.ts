/*
 * Drives the running program through its page, with real keys and mouse, and checks the title
 * panel and the preview. One program serves all tests, and they build on each other in order: the
 * first leaves one title clip, the next two return to that one, and the fourth adds the card whose
 * size the fifth drags. A test that leaves other clips behind therefore breaks those after it.
 * State is read from the store through vellocDebug, and pictures are compared as grey pixels from
 * preview().
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from '#window/startup/debugHandle';
import { runFfmpeg } from '../support/ffmpeg';
import { giveUpWord, landed, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

/**
 * Shared by the whole file, as starting it for each test would lose the project that later tests
 * rely on.
 */
let program: RunningProgram;
beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program.stop());

/**
 * Turns a screenshot of the preview into one byte of grey per pixel without any header. Two
 * results of the same size can so be compared byte by byte, and 255 means pure white.
 */
async function preview(): Promise<Buffer> {
  const frame = await program.page.$('.preview-frame');
  const png = await frame?.screenshot();
  return await runFfmpeg(
    ['-i', 'pipe:0', '-pix_fmt', 'gray', '-f', 'rawvideo', 'pipe:1'],
    Buffer.from(png ?? ''),
  );
}

test('typed words are on screen at once, and stay as they are when their picture is written', async () => {
  const { page, errors } = program;
  await page.click('[aria-label="New Title"]');
  await page.waitForSelector('.title-words__field:focus', { visible: true });
  // Its picture is not written before the draft has been looked at: the main process hears nothing until then.
  await page.evaluate(() => {
    const { send } = WebSocket.prototype;
    const held: (() => void)[] = [];
    // A function and not an arrow, because it needs the socket it is called on. That socket is
    // bound in the closure, so the message later goes out where it was meant to go.
    WebSocket.prototype.send = function (data) {
      held.push(() => send.call(this, data));
    };
    // Puts the real send back first, then sends what was held in its old order, so later messages
    // go straight out again.
    const letWrite = () => {
      WebSocket.prototype.send = send;
      for (const sendNow of held) sendNow();
    };
    // Made global since a later evaluate() can't reach the variables of this one.
    Object.assign(globalThis, { letWrite });
  });
  await page.keyboard.type('Summer');
  // Gives the page one frame to react to the keys before the draft is looked at.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  const isDraft = () => page.$eval('.title-draft', (draft) => !(draft as HTMLElement).hidden);
  expect(await isDraft()).toBe(true);
  const typed = await preview();
  // A pure white pixel shows that the words are there. It also keeps the sum that is divided by
  // below from being zero.
  expect(typed.includes(255)).toBe(true);

  await page.evaluate('letWrite()');
  await expect.poll(isDraft).toBe(false);
  const written = await preview();
  // The differences of all pixels are set against the brightness of the draft, not against the
  // number of pixels. A largely black picture would otherwise hide words that moved. If the
  // draft's bytes add up to 1,000,000, the written picture may differ by less than 100,000.
  const difference = written.reduce((sum, value, at) => sum + Math.abs(value - (typed[at] as number)), 0);
  expect(difference / typed.reduce((sum, value) => sum + value, 0)).toBeLessThan(0.1);
  expect(await page.evaluate(() => vellocDebug.store.project.assets.map(({ name }) => name))).toEqual([
    'Title: Summer',
  ]);
  expect(errors).toEqual([]);
});

test('Ctrl+Z in the words takes back what was typed in one go, not letter by letter', async () => {
  const { page } = program;
  await page.click('[aria-label="New Title"]');
  const words = await page.waitForSelector('textarea.title-words__field:focus', { visible: true });
  // What the window says of a new title goes with its first letter, its name has a length that must not break, and the
  // time goes on.
  await page.evaluate('vellocDebug.clock.play()');
  // The second round shows that the field still takes and undoes typing after the first undo.
  for (const word of ['In 10 seconds', 'Autumn']) {
    // With everything selected the word replaces the text, so one undo has to bring back "Title"
    // in full.
    await words?.evaluate((field) => (field as HTMLTextAreaElement).select());
    await page.keyboard.type(word);
    await page.keyboard.down('Control');
    await page.keyboard.press('KeyZ');
    await page.keyboard.up('Control');
    expect(await words?.evaluate(({ value }) => value)).toBe('Title');
  }
  await page.evaluate('vellocDebug.clock.pause()');
  // Leaves just the clip of the first test, which the next tests count on.
  await page.evaluate('while (vellocDebug.store.project.clips.length > 1) vellocDebug.store.undo()');
});

test('a new title does not wait for an idle moment of the window', async () => {
  const { page } = program;
  await page.evaluate(() => {
    // So it is on the window's own thread while the browser finds that busy.
    OffscreenCanvas.prototype.convertToBlob = () => new Promise(() => {});
  });
  await page.click('[aria-label="New Title"]');
  await page.waitForFunction(() => vellocDebug.store.project.clips.length === 2);
  // Back to one clip, as the next test waits for two again.
  await page.evaluate(() => vellocDebug.store.undo());
});

test('a new card at the end of the edit is on screen while its words are typed', async () => {
  const { page } = program;
  await page.click('[aria-label="New Title Card"]');
  await page.waitForFunction(() => vellocDebug.store.project.clips.length === 2);
  await page.waitForSelector('.title-words__field:focus', { visible: true });
  // Whoever clicks the words that are there to be replaced still replaces them.
  await page.click('.title-words__field', { offset: { x: 30, y: 15 } });
  await page.keyboard.type('The ');
  // Comes between two words on purpose: what is typed after it must go on in the same field,
  // behind "The ".
  await giveUpWord(page);
  await page.keyboard.type('end');
  expect(await page.$eval('.title-words__field', (field) => (field as HTMLTextAreaElement).value)).toBe(
    'The end',
  );
  // The title before is 5 seconds long, so the card begins there. The playhead has gone to it, or
  // the preview would not show the words being typed.
  expect(await page.evaluate(() => vellocDebug.store.playheadSec)).toBe(5);
  await expect.poll(async () => (await preview()).includes(255)).toBe(true);
});

test('an undo takes the size out of the hand that drags it', async () => {
  const { page } = program;
  // The second asset is the card from the test before.
  const size = () => page.evaluate(() => vellocDebug.store.project.assets[1]?.title?.size);
  const before = await size();
  const ruler = '.title-size .fw-ruler';
  // The mouse needs a place that is in view, and the place is read after landed(), so that it is
  // not one the ruler is still leaving.
  await page.$eval(ruler, (element) => element.scrollIntoView({ block: 'center' }));
  await landed(page);
  const { x, y } = await placeIn(page, ruler);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x - 40, y, { steps: 4 });
  // Dragging to the left makes the words larger. The wait makes sure that the drag has reached the
  // project, as the undo would otherwise take back an earlier step.
  await expect.poll(size).toBeGreaterThan(before as number);
  await page.evaluate(() => vellocDebug.store.undo());
  // The button is still down. After the undo the rest of this drag must change nothing.
  await page.mouse.move(x - 80, y, { steps: 4 });
  await page.mouse.up();
  // A late change would show up only after a moment, and comparing at once could pass too early.
  await sleep(500);
  expect(await size()).toBe(before);
});

test('while several clips show a title its panel says so', async () => {
  const { page } = program;
  await page.click('[aria-label="New Title"]');
  // Gives false while the note is hidden and its text while it is seen, so one call checks both.
  const note = () =>
    page.$eval('.title-words .setting-note', (line) => line.checkVisibility() && line.textContent);
  expect(await note()).toBe(false);
  await page.evaluate(() => {
    const { store } = vellocDebug;
    // One second into the clip, since a cut needs a place inside it. Both halves then show the
    // same asset, which is what the note is about.
    store.setPlayhead((store.selectedClips()[0]?.timelineStartSec ?? 0) + 1);
    store.cutAtPlayhead('selected');
  });
  expect(await note()).toBe(
    '2 clips show these words, and change together. Copy and paste one for words of its own.',
  );
  await page.evaluate(() => {
    const { store } = vellocDebug;
    const [shown] = store.selectedClips();
    // The other half is found by the asset they share. With it gone, one clip is left and the note
    // must disappear.
    const half = store.project.clips.find((one) => one.assetId === shown?.assetId && one !== shown);
    store.deleteClipIds([half?.id ?? ''], false);
  });
  expect(await note()).toBe(false);
});
