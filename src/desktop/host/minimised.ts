import { setTimeout as delay } from 'node:timers/promises';
import type { BrowserPage } from './browserPages';
import { onScriptCall, runInEveryDocument } from './pageScripts';

const LOOK_AGAIN_MS = 300;

/** A minimised page draws no frames unless it believes to be in front, and then it can't tell when it is back. */
export async function keepDrawingMinimised(page: BrowserPage): Promise<void> {
  const { session } = page;
  let isWatching = false;

  async function isMinimised(): Promise<boolean> {
    const { bounds } = await page.browser.send('Browser.getWindowForTarget', { targetId: page.id });
    return bounds.windowState === 'minimized';
  }

  async function standIn(): Promise<void> {
    if (isWatching || !(await isMinimised())) return;
    isWatching = true;
    try {
      await session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
      while (await isMinimised()) await delay(LOOK_AGAIN_MS, undefined, { ref: false });
      await session.send('Emulation.setFocusEmulationEnabled', { enabled: false });
      // The page now takes itself for left, and would hear no key until it is clicked.
      await session.send('Page.bringToFront');
    } finally {
      isWatching = false;
    }
  }

  await Promise.all([
    onScriptCall(session, 'pageHidden', () => {
      // Fails when the window closes meanwhile.
      standIn().catch(() => {});
    }),
    runInEveryDocument(
      session,
      `document.addEventListener('visibilitychange', () => document.hidden && pageHidden(''));`,
    ),
  ]);
}
