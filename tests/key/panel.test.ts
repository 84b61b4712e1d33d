/*
 * Drives the key panel in a real page and checks what it does to the clip, what it announces and
 * what its state line says. All tests share one window, and each begins with a newly loaded
 * project whose single picture has no key and is selected. Buttons are pressed through the page,
 * while the resulting key is read from the store.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import type { ChromaKey } from '#shared/types/key';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { landed, placeIn } from '../support/gestures';
import { timelineForAll } from '../timeline/timelinePage';

const window = timelineForAll();
const { said } = window;

beforeAll(async () => {
  await window.run(`document.querySelector('#app').style.gridTemplateRows = '700px 62px 1fr'`);
});

beforeEach(async () => {
  const project = aProject([aClip({ id: 'one', assetId: 'photo' })]);
  const path = await clip('png');
  project.assets = [anAsset({ id: 'photo', path, kind: 'image', width: 320, height: 180, hasAudio: false })];
  await window.load(project);
  await window.run("store.selectClip('one')");
  // The tests click by position, so the page has to settle before they start.
  await landed(window.page);
});

const key = () => window.run<ChromaKey | undefined>('store.project.clips[0].key');
const state = () => window.page.$eval('.key__state', (line) => line.textContent);
async function press(name: string): Promise<void> {
  await landed(window.page);
  // Only the start of the label is matched, so text that follows the name does not matter.
  await window.page.click(`.key button[aria-label^="${name}"]`);
}

/**
 * ariaPressed is a string or null, so it is compared with 'true'; the string 'false' would count
 * as true by itself.
 */
const isPressed = (name: string) =>
  window.page.$eval(`.key button[aria-label^="${name}"]`, (button) => button.ariaPressed === 'true');

test('the key is switched on, off and on again, and taken off', async () => {
  expect(await state()).toBe('No key. Pick the screen colour to key out a green or blue screen.');
  await press('Chroma Key');
  expect(await said()).toMatch(/^Chroma key on \(#00b140\)\./);
  expect(await state()).toBe('Keyed: the tracks below show through the screen.');
  await press('Chroma Key');
  expect([await said(), await state()]).toEqual([
    'Chroma key off: the clip shows as shot.',
    'Key off: the clip shows as shot.',
  ]);
  await press('Remove Key');
  // Switching off and removing differ: a key that is off has its own state line, while a removed
  // one leaves the clip's key undefined. Removing again only says that there is none.
  expect(await key()).toBeUndefined();
  await press('Remove Key');
  expect(await said()).toBe('Remove Key: this clip has no chroma key.');
});

test('a colour is picked from the preview; Escape gives up', async () => {
  await press('Pick Screen Color');
  await window.page.keyboard.press('Escape');
  expect([await said(), await key()]).toEqual(['Pick Screen Color: stopped, nothing changed.', undefined]);
  await press('Pick Screen Color');
  const { x, y } = await placeIn(window.page, '.preview-frame');
  await window.page.mouse.click(x, y);
  // The pick may reach the store after the click returns. This wait works because the clip had no
  // key until now; with one already there it would end at once.
  await window.page.waitForFunction('vellocDebug.store.project.clips[0].key');
  const { color } = (await key()) as ChromaKey;
  expect(await said()).toContain(color);
  expect(await isPressed('Pick Screen Color')).toBe(false);
});

test('the matte shows for a key that is on, until another clip is shown', async () => {
  await press('Show Matte');
  expect(await said()).toMatch(/^Show Matte: this clip has no chroma key on\./);
  expect(await isPressed('Show Matte')).toBe(false);
  await press('Chroma Key');
  await press('Show Matte');
  expect(await isPressed('Show Matte')).toBe(true);
  // Selecting nothing and then the same clip is enough to end the matte view, though the clip
  // still has its key.
  await window.run('store.selectClip(null)');
  await window.run("store.selectClip('one')");
  expect(await isPressed('Show Matte')).toBe(false);
});

test('a still picture that moves says why it is not keyed', async () => {
  await press('Chroma Key');
  // The motion is set in the store while the key is on, so the state line has to follow a change
  // made outside the panel.
  await window.run(`store.edit(() => {
    store.project.clips[0].motion = { pulse: { amount: 40, speed: 1 } };
    return true;
  })`);
  expect(await state()).toBe(
    'Not keyed: motion effects switch the key off. Remove them to key this picture.',
  );
});
