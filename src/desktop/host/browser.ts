/*
 * Runs an installed Chrome, Chromium or Edge on a profile folder of its own and steers it through
 * the debugging protocol, which travels over two pipes of the process. startBrowser launches the
 * process, ties the removal of the folder to its end, and hands out a Browser only after downloads
 * are denied and pages are followed. A failed start and an ordinary stop share one wait, which
 * kills a browser that doesn't end by itself.
 */
import { type BrowserPage, followPages } from './browserPages';
import { passToRunningBrowser, startBrowserProcess } from './browserProcess';
import { findBrowser } from './programs';
import { speakProtocol } from './protocol';
import { makeRunFolder, removeRunFolder } from './runFolders';
import { hasScreen } from './screen';
import { browserSwitches, windowSwitches } from './switches';
import type { ProgramProcess, Size } from './types';

/**
 * Counted from the start of waitForEnd, so a browser that hangs holds up a stop for about three
 * seconds before it is killed.
 */
const PATIENCE_MS = 3000;

export interface BrowserOptions {
  /** The first window opens on this address. */
  readonly address: string;
  readonly size: Size;
  readonly debugPort?: number | undefined;
  /** Nobody sees it, also where there is a screen. */
  readonly isHidden?: boolean;
  readonly moreSwitches?: readonly string[];
  readonly environment?: NodeJS.ProcessEnv;
  readonly onPage: (page: BrowserPage) => void;
  readonly onProcessGone: (kind: string, reason: string) => void;
}

export interface Browser {
  /** Tells how the browser ended. */
  readonly end: Promise<string>;
  openWindow(address: string): Promise<void>;
  /** The browser with all its helpers. */
  processes(): Promise<readonly ProgramProcess[]>;
  /** Whether a graphics card draws the pages. */
  hasGraphicsCard(): Promise<boolean>;
  stop(): Promise<void>;
}

export async function startBrowser(options: BrowserOptions): Promise<Browser> {
  const program = findBrowser();
  if (!program) throw new Error('No Chrome, Chromium or Edge was found.');
  const headless = options.isHidden || !hasScreen();
  // Made anew for each run: one that another copy uses, or that a crash has damaged, would be in the way.
  const profileFolder = await makeRunFolder('velloc-browser');
  const switches = [
    ...browserSwitches({ ...options, profileFolder, headless }),
    ...(options.moreSwitches ?? []),
  ];
  const browserProcess = startBrowserProcess(program, switches, options.onProcessGone, options.environment);
  // finally waits for the removal, so whoever awaits end goes on only after the folder has been
  // dealt with.
  const end = browserProcess.end.finally(() => removeRunFolder(profileFolder));
  const protocol = speakProtocol(browserProcess.input, browserProcess.output);
  const session = protocol.root;

  async function waitForEnd(): Promise<string> {
    const lastResort = setTimeout(browserProcess.kill, PATIENCE_MS);
    const reason = await end;
    clearTimeout(lastResort);
    return reason;
  }

  try {
    // onPage can be called for the first window while this is still pending, so before the caller
    // has its Browser.
    await Promise.all([
      session.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
      followPages(protocol, options.onPage),
    ]);
  } catch {
    const reason = await waitForEnd();
    throw new Error(`${program} did not start (${reason}):\n${browserProcess.errorLines.join('\n')}`);
  }

  return {
    end,
    async openWindow(address) {
      // With a screen, a second process on the same profile passes the address on. Either way the
      // new page is reported through onPage, not by this promise.
      if (headless) await session.send('Target.createTarget', { url: address, newWindow: true });
      else await passToRunningBrowser(program, windowSwitches(profileFolder, address));
    },
    async processes() {
      const { processInfo } = await session.send('SystemInfo.getProcessInfo');
      return processInfo.map(({ id, type }) => ({ id, type }));
    },
    async hasGraphicsCard() {
      const { gpu } = await session.send('SystemInfo.getInfo');
      // A missing status becomes the text "undefined" and counts as no card.
      return `${gpu.featureStatus?.gpu_compositing}`.startsWith('enabled');
    },
    async stop() {
      // Not awaited, as the browser may end before it answers: the end of the process is what
      // counts.
      session.send('Browser.close').catch(() => {});
      await waitForEnd();
    },
  };
}
