import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import puppeteer, { type Browser, type LaunchOptions } from 'puppeteer-core';
import { browserEnvironment } from '#desktop/host/browserProcess';
import { findBrowser } from '#desktop/host/programs';

/** One without a screen, for pages that need no program behind them. */
export async function launchBrowser({ args = [], ...options }: LaunchOptions = {}): Promise<Browser> {
  const executablePath = findBrowser();
  if (!executablePath) throw new Error('There is no browser of the Chromium family.');
  const isRoot = process.getuid?.() === 0;
  return await puppeteer.launch({
    executablePath,
    env: browserEnvironment(),
    args: [...args, ...(isRoot ? ['--no-sandbox'] : [])],
    ...options,
  });
}

/**
 * Many containers let a browser shut nothing away from the system. Then it starts only if told to do without, as it is
 * for root. The tests show it no pages but the program's own.
 */
export function browserWithoutSandbox(folder: string): NodeJS.ProcessEnv {
  const browser = findBrowser();
  if (process.platform !== 'linux' || process.getuid?.() === 0 || !browser) return {};
  if (spawnSync('unshare', ['--user', '--map-root-user', 'true']).status === 0) return {};
  const path = join(folder, 'browser-without-sandbox');
  writeFileSync(path, `#!/bin/sh\nexec "${browser}" "$@" --no-sandbox\n`, { mode: 0o755 });
  return { VELLOC_BROWSER: path };
}
