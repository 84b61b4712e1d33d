/*
 * Draws all icons on one page in a fresh browser, for tests to look at or measure. The icon markup
 * and the style sheet are put together first, and the browser is launched only then. The caller
 * owns the returned sheet, and disposing of it closes the browser.
 */
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import type { Page } from 'puppeteer-core';
import { icon, icons } from '#faywick/icons/icons';
import { VELLOC_ICONS } from '#window/faywick/icons/vellocIcons';
import { launchBrowser } from './browser';
import { collectErrors } from './pageErrors';

export interface IconSheet extends AsyncDisposable {
  readonly page: Page;
  readonly errors: readonly string[];
}

const VALUES = resolve(import.meta.dirname, '../../faywick/values.css');
const STYLE = `
  body { margin: 20px; background: var(--panel); color: var(--text-mid); font: 500 11px/16px var(--fw-font-ui); }
  main { display: grid; grid-template-columns: repeat(8, 1fr); gap: 2px 12px; }
  div { display: flex; align-items: center; gap: 12px; height: 34px; }
  svg { flex: none; width: 18px; height: 18px; }
  svg.large { width: 24px; height: 24px; }
`;

/** Opens a page with every icon beside its name, at the toolbar's size and at 24 px. */
export async function openIconSheet(deviceScaleFactor = 1): Promise<IconSheet> {
  // This adds to the shared `icons` object itself, so it has to come before the names are listed,
  // and the additions stay for later callers in the process.
  Object.assign(icons, VELLOC_ICONS);
  const cells = Object.keys(icons).map(
    (name) => `<div id="${name}">${icon(name)}${icon(name, 'large')}${name}</div>`,
  );
  const style = (await readFile(VALUES, 'utf8')) + STYLE;
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage();
    // Listening starts before the content is set, so that errors from drawing it are caught. The
    // array keeps growing afterwards.
    const errors = await collectErrors(page);
    await page.setViewport({ width: 1680, height: 1000, deviceScaleFactor });
    await page.setContent(`<style>${style}</style><main>${cells.join('')}</main>`);
    return { page, errors, [Symbol.asyncDispose]: () => browser.close() };
  } catch (error) {
    // On failure the caller gets no sheet to dispose of, so the browser must be closed here.
    await browser.close();
    throw error;
  }
}
