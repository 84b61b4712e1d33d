/*
 * Opens, closes and finds the browser's developer tools for a page, and takes over their keys. The
 * tools are recognised by the address of their target, so no state is kept here and tools opened
 * by other means are found too. The keys are caught by a script in every document, which calls
 * back into toggle.
 */
import type { BrowserPage } from './browserPages';
import { onScriptCall, runInEveryDocument } from './pageScripts';

export interface DevTools {
  isOpen(): Promise<boolean>;
  toggle(): Promise<void>;
  /** Takes F12 and Ctrl+Shift+I, or Cmd+Shift+I, before the page hears of them. */
  takeKeys(): Promise<void>;
}

export function devToolsOf(page: BrowserPage): DevTools {
  const { browser, session } = page;

  async function findOpen(): Promise<string | undefined> {
    // The empty entry matches targets of every type.
    const { targetInfos } = await browser.send('Target.getTargets', { filter: [{}] });
    // Looks through the whole browser, not only for the tools of this page.
    return targetInfos.find(({ url }) => url.startsWith('devtools://'))?.targetId;
  }

  /** Older browsers know no such command, but open the tools by themselves on the same keys. */
  function opensOnCommand(): Promise<boolean> {
    // No target has the id "none", so nothing opens: a browser that knows the command complains
    // about the target, an older one that the command wasn't found.
    return browser.send('Target.openDevTools', { targetId: 'none' }).then(
      () => true,
      (error: Error) => !error.message.includes("wasn't found"),
    );
  }

  async function toggle(): Promise<void> {
    const targetId = await findOpen();
    if (targetId) await browser.send('Target.closeTarget', { targetId });
    else if (await opensOnCommand()) await browser.send('Target.openDevTools', { targetId: page.id });
    else console.log('[window] This browser opens its developer tools on F12 alone.');
  }

  return {
    isOpen: async () => (await findOpen()) !== undefined,
    toggle,
    async takeKeys() {
      // Put into the script below. Without the command it is empty, which leaves the key's default
      // action to the browser; with it, a key held down toggles once.
      const act = (await opensOnCommand())
        ? `event.preventDefault(); if (!event.repeat) toggleDevTools('');`
        : '';
      await Promise.all([
        onScriptCall(session, 'toggleDevTools', () => void toggle().catch(console.error)),
        runInEveryDocument(
          session,
          `
          addEventListener('keydown', (event) => {
            const isLetter = event.code === 'KeyI' && event.shiftKey && (event.ctrlKey || event.metaKey);
            if (event.code !== 'F12' && !isLetter) return;
            event.stopImmediatePropagation();
            ${act}
          }, true);
          `,
        ),
      ]);
    },
  };
}
