// @module-tag hostCompiler
// @module-tag hiddenScreen
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from '#window/startup/debugHandle';
import { clip } from '../support/clips';
import { type RunningProgram, startProgram } from '../support/program';
import { type Screen, startScreen, testPluginFolder } from '../support/testPlugin';

let program: RunningProgram;
let screen: Screen;

beforeAll(async () => {
  screen = await startScreen();
  program = await startProgram({ DISPLAY: screen.display });
  const folders = [await testPluginFolder()];
  await mkdir(program.dataFolder, { recursive: true });
  await writeFile(join(program.dataFolder, 'vst3-folders.json'), JSON.stringify({ folders }));
  const sound = await clip('wav');
  await program.page.evaluate(async (path) => {
    const { store } = vellocDebug;
    // The first time the plug-in host is built.
    await velloc.fxScan(false);
    store.insertAssetAt(store.addAssetFromProbe(await velloc.probeMedia(path)).id, 0);
    store.selectClip(null);
  }, sound);
});
afterAll(async () => {
  await program.stop();
  await screen[Symbol.asyncDispose]();
});

const see = (selector: string, text: string) =>
  program.page.waitForSelector(`${selector} ::-p-text(${text})`);
/** Waits until the key stands still: the panel slides in. */
const press = (name: string) => program.page.locator(`[aria-label^="${name}"]`).click();

/** The saved settings of an effect whose knob stands there. */
const knobAt = (place: number) => Buffer.from(new Float64Array([place]).buffer).toString('base64');
/** The saved settings of the track's only effect. */
const settings = () =>
  program.page.evaluate(() => vellocDebug.store.getTrack('a1')?.fx?.slots[0]?.component ?? null);

test('an effect is added, turned in its own window and heard; one turn is one step of undo', async () => {
  await press('Effects: None');
  await see('.fx-head', 'Add an effect');
  await press('Add Effect');
  (await see('.ctx-menu', 'Test Gain "Ü" - Tests (Tools)'))?.click();
  await see('.fx-head', 'Rendered: the preview');

  await press('Edit Effect');
  await see('.fx-row', 'editor open');
  // The plug-in turns its knob by itself.
  await expect.poll(settings).toBe(knobAt(0.25));
  await see('.fx-head', 'Rendered: the preview');
  await press('Defaults');
  await expect.poll(settings).toBe('');

  // Its window follows whatever changes the settings: it turns the knob on from there.
  await program.page.evaluate((component) => {
    vellocDebug.store.editLook((project) => {
      const slot = project.tracks.find(({ id }) => id === 'a1')?.fx?.slots[0];
      if (slot) slot.component = component;
      return true;
    });
  }, knobAt(0.75));
  await expect.poll(settings).toBe(knobAt(0.375));

  await press('Remove Effect');
  await see('.fx-list', 'No effects yet.');
  // Its window is still closing.
  await program.page.evaluate(() => vellocDebug.store.undo());
  await press('Edit Effect');
  await see('#footer-status', 'open in its own window');
  await see('.fx-row', 'editor open');
  expect(program.errors).toEqual([]);
});
