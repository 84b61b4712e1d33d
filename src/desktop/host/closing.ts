import { runInEveryDocument } from './pageScripts';
import type { ProtocolSession } from './protocol';

export interface LeaveRules {
  readonly mayClose: () => boolean;
  readonly closeRequested: () => void;
  /** A document has loaded and would now be asked. */
  readonly loaded: () => void;
}

/** The browser's question follows at once on the navigation that it is about. */
const SAME_MOMENT_MS = 1000;
const NONE = { isOwnReload: false, at: Number.NEGATIVE_INFINITY };

/**
 * Every document objects to being left. The browser then asks, and the answer given here is no; a question
 * that no navigation has raised tells that somebody wants to close the window.
 */
export async function askBeforeClosing(page: ProtocolSession, rules: LeaveRules): Promise<void> {
  let navigation = NONE;

  page.on('Page.frameRequestedNavigation', ({ reason, disposition }) => {
    if (disposition !== 'currentTab') return;
    navigation = { isOwnReload: reason === 'reload', at: performance.now() };
  });
  page.on('Page.frameStartedNavigating', () => {
    navigation = { isOwnReload: false, at: performance.now() };
  });

  page.on('Page.frameNavigated', () => {
    navigation = NONE;
  });

  async function answer(): Promise<void> {
    const isClosing = performance.now() - navigation.at > SAME_MOMENT_MS;
    const accept = isClosing ? rules.mayClose() : navigation.isOwnReload;
    navigation = NONE;
    await page.send('Page.handleJavaScriptDialog', { accept });
    // Not sooner: while the question is open, the window can't be closed.
    if (isClosing && !accept) rules.closeRequested();
  }

  page.on('Page.javascriptDialogOpening', ({ type }) => {
    // Fails when the page goes meanwhile.
    if (type === 'beforeunload') answer().catch(() => {});
  });

  // The browser hears no objection from a document that the user has not touched yet.
  page.on('Page.loadEventFired', () => {
    page.send('Runtime.evaluate', { expression: '0', userGesture: true }).then(rules.loaded, () => {});
  });
  await runInEveryDocument(page, `addEventListener('beforeunload', (event) => event.preventDefault());`);
}
