/*
 * Builds a page with Vite into a temporary folder, serves that folder on a free local port and
 * opens it in a browser. Errors are collected from before the page loads, and the caller gets
 * browser, page and errors together with the one function that ends them all.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Browser, Page } from 'puppeteer-core';
import { build, preview } from 'vite';
import { launchBrowser } from './browser';
import { collectErrors } from './pageErrors';
import { freePort } from './processes';

export interface SamplePage extends AsyncDisposable {
  readonly browser: Browser;
  readonly page: Page;
  readonly errors: readonly string[];
  readonly stop: () => Promise<void>;
}

const SAMPLE = resolve(import.meta.dirname, '../../faywick/sample');
const SIZE = { width: 1680, height: 1000 };

/** Opens the page with every part of the kit. */
export function openSamplePage(deviceScaleFactor = 1): Promise<SamplePage> {
  return openPage(SAMPLE, '.fw-ruler__tick', deviceScaleFactor);
}

/** Builds the page in this folder and opens it in a browser without a screen, until this element is there. */
export async function openPage(
  root: string,
  lastElement: string,
  deviceScaleFactor = 1,
): Promise<SamplePage> {
  const outDir = await mkdtemp(join(tmpdir(), 'kit-sample-'));
  // Shared by `build` and `preview`, so that the server looks in the folder that was just written.
  const site = { root, configFile: false, logLevel: 'error', build: { outDir } } as const;
  await build(site);
  const server = await preview({ ...site, preview: { host: '127.0.0.1', port: await freePort() } });
  const browser = await launchBrowser({
    defaultViewport: { ...SIZE, deviceScaleFactor },
    args: ['--autoplay-policy=no-user-gesture-required'],
  });
  const stop = async () => {
    await browser.close();
    await server.close();
    await rm(outDir, { recursive: true, force: true });
  };
  try {
    const page = await browser.newPage();
    const errors = await collectErrors(page);
    await page.goto(server.resolvedUrls?.local[0] ?? '');
    await page.waitForSelector(lastElement);
    return { browser, page, errors, stop, [Symbol.asyncDispose]: stop };
  } catch (error) {
    // The caller gets nothing to dispose of if loading fails, so everything is closed here before
    // the error goes on.
    await stop();
    throw error;
  }
}
