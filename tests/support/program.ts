import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join, resolve } from 'node:path';
import type { Browser, Page } from 'puppeteer-core';
import { endsWithUs } from '#desktop/host/keeper';
import { type StandInDialogs, standInDialogs } from './dialogs';
import { collectErrors } from './pageErrors';
import { connectBrowser, endProcess, freePort } from './processes';

const MAIN = resolve(import.meta.dirname, '../../build/main/main.js');
const START_LIMIT_MS = 60_000;

export interface RunningProgram extends AsyncDisposable {
  readonly page: Page;
  readonly process: ChildProcess;
  /** For files of the test's own: it goes with the program. */
  readonly folder: string;
  readonly dataFolder: string;
  readonly dialogs: StandInDialogs;
  /** What went wrong in the page so far. */
  readonly errors: readonly string[];
  /** What the main process wrote to its console so far. */
  readonly output: () => string;
  readonly stop: () => Promise<void>;
}

/**
 * Starts the built program without a screen, with a data folder of its own, and waits for its editor. Hold it
 * with `await using`, or stop it in `afterAll`: nothing else ends it before the tests are over.
 */
export async function startProgram(environment: NodeJS.ProcessEnv = {}): Promise<RunningProgram> {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const dataFolder = join(folder, 'data');
  const dialogs = await standInDialogs(join(folder, 'programs'));
  const debugPort = await freePort();
  const { DISPLAY: _x11, WAYLAND_DISPLAY: _wayland, XDG_CURRENT_DESKTOP: _desktop, ...own } = process.env;
  const main = spawn(process.execPath, [MAIN], {
    env: {
      ...own,
      PATH: [dialogs.folder, own.PATH].join(delimiter),
      VELLOC_DATA_DIR: dataFolder,
      // As the start script does.
      UV_THREADPOOL_SIZE: '64',
      VELLOC_DEBUG_PORT: String(debugPort),
      ...environment,
    },
  });
  // A test that runs out of time never comes to its end.
  endsWithUs(main, { leadsGroup: false });
  let output = '';
  for (const stream of [main.stdout, main.stderr]) {
    stream.on('data', (text: Buffer) => {
      output += text;
    });
  }

  let browser: Browser | undefined;
  const stop = async () => {
    await browser?.disconnect();
    await endProcess(main);
    await rm(folder, { recursive: true, force: true });
  };
  try {
    browser = await connectBrowser(debugPort, main);
    const page = await editorPage(browser);
    const errors = await collectErrors(page);
    return {
      page,
      process: main,
      folder,
      dataFolder,
      dialogs,
      errors,
      stop,
      output: () => output,
      [Symbol.asyncDispose]: stop,
    };
  } catch (error) {
    await stop();
    throw new Error(`The program did not start. It said:\n${output}`, { cause: error });
  }
}

/** The editor's page, loaded and in touch with its main process. */
async function editorPage(browser: Browser): Promise<Page> {
  const limit = { timeout: START_LIMIT_MS };
  const target = await browser.waitForTarget(
    (one) => /^http:\/\/127\.0\.0\.1:\d+\/\?window=/.test(one.url()),
    limit,
  );
  const page = await target.page();
  if (!page) throw new Error('The editor window has no page.');
  await page.waitForFunction('document.readyState === "complete" && "vellocDebug" in globalThis', limit);
  await page.evaluate('velloc.devToolsAllowed()');
  return page;
}
