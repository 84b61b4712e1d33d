/*
 * Checks on Linux how passToUsersBrowser hands addresses on under macOS. A script named open, in a
 * temporary folder, writes down its arguments, and the test reads them back.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { passToUsersBrowser } from '#desktop/host/outside';

const { platform } = process;
afterEach(() => {
  vi.unstubAllEnvs();
  Object.defineProperty(process, 'platform', { value: platform });
});

test.runIf(platform === 'linux')('on a Mac a web address goes on to the user’s own windows', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'outside-'));
  const app = join(folder, 'My Browser.app');
  const browser = join(app, 'Contents/MacOS/My Browser');
  const asked = join(folder, 'asked');
  await mkdir(dirname(browser), { recursive: true });
  await writeFile(browser, '', { mode: 0o755 });
  await writeFile(join(folder, 'open'), `#!/bin/sh\nprintf "%s|" "$@" >> "${asked}"\n`, { mode: 0o755 });
  // The folder comes first, so its open is found before any other of that name.
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  vi.stubEnv('VELLOC_BROWSER', browser);
  Object.defineProperty(process, 'platform', { value: 'darwin' });
  // The first address must leave no trace: the file holds the arguments of one call, the one for
  // the second address.
  for (const address of ['chrome://newtab/', 'https://example.org/sign-in?a=1&b=2']) {
    await passToUsersBrowser(address);
  }
  expect(await readFile(asked, 'utf8')).toBe(`-n|-a|${app}|--args|https://example.org/sign-in?a=1&b=2|`);
  await rm(folder, { recursive: true });
});
