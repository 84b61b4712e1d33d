import type { BrowserPage } from './browserPages';
import type { DevTools } from './devTools';
import type { Dialogs } from './types';

const PING_EVERY_MS = 1000;
const PATIENCE_PINGS = 15;

/**
 * A page that hangs can't even be asked to close, so the user is. Silence is counted in pings rather than read off
 * a clock: a machine that slept is no hung page.
 */
export function offerToEndHangs(
  page: BrowserPage,
  programName: string,
  devTools: DevTools,
  dialogs: Dialogs | null,
): void {
  let missedPings = 0;
  let isWaiting = false;
  let isAsking = false;

  async function ask(): Promise<void> {
    // Its developer tools may have stopped it.
    if (await devTools.isOpen()) return;
    console.warn('[window] The page does not answer.');
    const question = `${programName} does not answer. Close it, or wait until it does?`;
    const endsIt = await dialogs?.ask(question, 'Close it', 'Wait');
    if (endsIt && isWaiting) await page.close();
  }

  function ping(): void {
    if (isWaiting) {
      missedPings += 1;
      if (missedPings % PATIENCE_PINGS !== 0 || isAsking) return;
      isAsking = true;
      ask()
        .catch((error) => console.error('[window]', error))
        .finally(() => {
          isAsking = false;
        });
      return;
    }
    isWaiting = true;
    const heard = () => {
      missedPings = 0;
      isWaiting = false;
    };
    page.session.send('Runtime.evaluate', { expression: '0' }).then(heard, heard);
  }

  const timer = setInterval(ping, PING_EVERY_MS).unref();
  page.onClosed(() => clearInterval(timer));
}
