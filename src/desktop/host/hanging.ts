import { setTimeout as delay } from 'node:timers/promises';
import type { BrowserPage } from './browserPages';
import type { DevTools } from './devTools';
import type { Dialogs } from './types';

/** Each question wakes several processes: a window that rests is seldom asked. */
const ASK_EVERY_MS = 20_000;
const LOOK_AGAIN_MS = 1000;
const PATIENCE_LOOKS = 15;

/**
 * A page that hangs can't even be asked to close, so the user is. Silence is counted in looks rather than read off
 * a clock: a machine that slept is no hung page.
 */
export function offerToEndHangs(
  page: BrowserPage,
  programName: string,
  devTools: DevTools,
  dialogs: Dialogs | null,
): void {
  const closed = new AbortController();
  page.onClosed(() => closed.abort());

  async function offer(isSilent: () => boolean): Promise<void> {
    // Its developer tools may have stopped it.
    if (await devTools.isOpen()) return;
    console.warn('[window] The page does not answer.');
    const question = `${programName} does not answer. Close it, or wait until it does?`;
    const endsIt = await dialogs?.ask(question, 'Close it', 'Wait', closed.signal);
    if (endsIt && isSilent()) await page.close();
  }

  async function waitForAnswer(): Promise<void> {
    let isSilent = true;
    const heard = () => {
      isSilent = false;
    };
    const answer = page.session.send('Runtime.evaluate', { expression: '0' }).then(heard, heard);
    for (let looks = 1; isSilent; looks += 1) {
      await Promise.race([answer, delay(LOOK_AGAIN_MS, undefined, { ref: false })]);
      if (!isSilent || looks % PATIENCE_LOOKS !== 0) continue;
      await offer(() => isSilent).catch((error) => console.error('[window]', error));
    }
  }

  async function watch(): Promise<void> {
    while (!page.isClosed) {
      await delay(ASK_EVERY_MS, undefined, { ref: false });
      await waitForAnswer();
    }
  }

  void watch();
}
