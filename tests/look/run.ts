import { mkdir, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Page } from 'puppeteer-core';
import { startProgram } from '../support/program';

/** Saves pictures of the editor to build/look: every state, in both layouts, in both sizes. */

const FOLDER = resolve(import.meta.dirname, '../../build/look');
const SIZES = [
  { width: 1680, height: 950 },
  { width: 1100, height: 700 },
];
const LAYOUTS = ['tall', 'wide'] as const;

interface State {
  readonly name: string;
  /** Brings a fresh window into this state. */
  readonly arrange: (page: Page) => Promise<void>;
}

const STATES: readonly State[] = [{ name: 'empty', arrange: async () => {} }];

async function showLayout(page: Page, layout: (typeof LAYOUTS)[number]): Promise<void> {
  await page.$eval('#app', (app, wide) => app.classList.toggle('layout-wide', wide), layout === 'wide');
}

await rm(FOLDER, { recursive: true, force: true });
await mkdir(FOLDER, { recursive: true });
for (const { name, arrange } of STATES) {
  await using program = await startProgram();
  const { page } = program;
  await arrange(page);
  for (const size of SIZES) {
    await page.setViewport(size);
    for (const layout of LAYOUTS) {
      await showLayout(page, layout);
      const path = join(FOLDER, `${name}-${layout}-${size.width}x${size.height}.png`) as `${string}.png`;
      await page.screenshot({ path });
      console.log(path);
    }
  }
  for (const error of program.errors) console.warn(`${name}: ${error}`);
}
