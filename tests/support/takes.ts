import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { expect } from 'vitest';
import { findBrowser } from '#desktop/host/programs';
import { measureTimes } from '#main/media/measure';
import { landed } from './gestures';
import { type RunningProgram, startProgram } from './program';

/** The browser's own camera, microphone and screen. */
const TEST_DEVICES =
  '--use-fake-device-for-media-stream=fps=30,display-media-type=monitor --use-fake-ui-for-media-stream';

export interface Studio extends AsyncDisposable {
  /** Where its recordings go. */
  readonly videos: string;
  /** Each start finds what the one before has left. */
  start(): Promise<RunningProgram>;
}

/** A user with a camera, a microphone and a screen. */
export async function openStudio(): Promise<Studio> {
  const home = await mkdtemp(join(tmpdir(), 'velloc-test-studio-'));
  const browser = join(home, 'browser');
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" "$@" ${TEST_DEVICES}\n`, { mode: 0o755 });
  const videos = join(home, 'Videos/Sorvane');
  await mkdir(videos, { recursive: true });
  return {
    videos,
    async start() {
      return await startProgram({
        HOME: home,
        XDG_CONFIG_HOME: '',
        VELLOC_BROWSER: browser,
        VELLOC_DATA_DIR: join(home, 'data'),
      });
    },
    [Symbol.asyncDispose]: () => rm(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }),
  };
}

/** Also when it is on screen already. */
export async function openRecordPage(page: Page): Promise<void> {
  await page.evaluate(async () => {
    document.querySelector<HTMLElement>('.panel-modes [data-value="record"]')?.click();
    // Its columns find their places as it is drawn.
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  });
  await landed(page);
}

/** Presses Record, and Record again in the dialog. */
export async function startTake(page: Page): Promise<void> {
  await openRecordPage(page);
  await page.click('.record-go');
  await page.waitForSelector('.dialog .fw-key--gateway');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.recording-dot');
}

/** Waits until every source of the running take has more than so much on the disk. */
export async function recorded({ videos }: Studio, sec: number): Promise<void> {
  const leastSec = async () => {
    const names = (await readdir(videos)).filter((name) => name.endsWith('.raw.webm'));
    const times = await Promise.all(names.map((name) => measureTimes(join(videos, name))));
    return Math.min(...times.map(({ endSec }) => endSec));
  };
  await expect.poll(leastSec).toBeGreaterThan(sec);
}

/** What the status line says once that begins so. */
export async function told(page: Page, start: string): Promise<string> {
  const line = await page.waitForFunction(
    (words) => {
      const text = document.querySelector('#footer-status')?.textContent ?? '';
      return text.startsWith(words) && text;
    },
    {},
    start,
  );
  return (await line.jsonValue()) as string;
}
