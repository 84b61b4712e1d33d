import { mkdir, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { placeIn } from '../support/gestures';
import { startProgram } from '../support/program';
import { saveIcons } from './icons';
import { saveKit } from './kit';
import { arrangeSampleEdit } from './sampleEdit';

/** Saves pictures of the editor to build/look: every state, in both layouts, in both sizes. */

const FOLDER = resolve(import.meta.dirname, '../../build/look');
const SIZES = [
  { width: 1680, height: 950 },
  { width: 1100, height: 700 },
];
const LAYOUTS = { tall: 'portrait_1080p', wide: 'landscape_1080p' } as const;

interface State {
  readonly name: string;
  /** Brings a fresh window into this state. */
  readonly arrange: (page: Page) => Promise<unknown>;
}

const pressModeKey = (title: string) => async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.click(`#inspector [aria-label="Panel: ${title}"]`);
};

const openTrackPanel = (track: string, key: string) => async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.click(`[aria-label="${track}"] [aria-label^="${key}"]`);
};

const pressBinKey = (name: string) => async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.click(`#media-bin [aria-label="${name}"]`);
};

async function openStoryboard(page: Page): Promise<void> {
  await page.click('.media-key--board');
  await page.waitForFunction('vellocDebug.store.project.clips.length === 1');
  const { x, y } = await placeIn(page, '#timeline', { x: 0.2, y: 0.25 });
  await page.mouse.click(x, y, { count: 2 });
}

const openTint = async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.evaluate('vellocDebug.store.setPlayhead(2)');
  await page.keyboard.press('Escape');
  await page.keyboard.down('Shift');
  await page.keyboard.press('KeyE');
  await page.keyboard.up('Shift');
};

const STATES: readonly State[] = [
  { name: 'empty', arrange: async () => {} },
  { name: 'edit', arrange: arrangeSampleEdit },
  { name: 'grade', arrange: openTrackPanel('Video 2', 'Color Grade') },
  { name: 'effects', arrange: openTrackPanel('Audio 1', 'Effects') },
  { name: 'title', arrange: pressBinKey('New Title') },
  { name: 'storyboard', arrange: openStoryboard },
  { name: 'tint', arrange: openTint },
  { name: 'settings', arrange: pressModeKey('Settings') },
  { name: 'record', arrange: pressModeKey('Recording') },
  { name: 'export', arrange: pressModeKey('Export') },
];

/** Pictures, waveforms and filmstrips arrive after the edit. */
const ARRIVAL_MS = 2500;

async function showLayout(page: Page, layout: keyof typeof LAYOUTS): Promise<void> {
  await page.evaluate((preset) => vellocDebug.store.setCanvasPreset(preset), LAYOUTS[layout]);
  await wait(ARRIVAL_MS);
}

await rm(FOLDER, { recursive: true, force: true });
await mkdir(FOLDER, { recursive: true });
await saveKit(join(FOLDER, 'kit.png') as `${string}.png`);
await saveIcons(join(FOLDER, 'icons.png') as `${string}.png`);
for (const { name, arrange } of STATES) {
  await using program = await startProgram();
  const { page } = program;
  await arrange(page);
  for (const size of SIZES) {
    await page.setViewport(size);
    for (const layout of ['tall', 'wide'] as const) {
      await showLayout(page, layout);
      const path = join(FOLDER, `${name}-${layout}-${size.width}x${size.height}.png`) as `${string}.png`;
      await page.screenshot({ path });
      console.log(path);
    }
  }
  for (const error of program.errors) console.warn(`${name}: ${error}`);
}
