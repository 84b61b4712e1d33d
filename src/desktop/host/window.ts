/*
 * Wraps a page that the browser has already opened in the object through which the host handles it
 * as a window. Three closure variables hold its state: the page's socket, whether the page has
 * loaded and whether it may close unasked. Callbacks given to the helpers and events of the page
 * change them, so `isLoaded` is worked out anew at each reading. `prepare` sends its setup over
 * the page's protocol session, while `connect` later brings the socket that `push` uses.
 */
import type { BrowserPage } from './browserPages';
import { askBeforeClosing } from './closing';
import { devToolsOf } from './devTools';
import { offerToEndHangs } from './hanging';
import { keepDrawingMinimised } from './minimised';
import { stayOnAddress } from './navigation';
import type { ProtocolSession } from './protocol';
import type { PageConnection } from './server';
import { keepLeastSize } from './smallestSize';
import { keepTitle } from './title';
import type { DesktopOptions, DesktopWindow, Dialogs } from './types';

export interface HostWindow extends DesktopWindow {
  readonly page: ProtocolSession;
  /** To be done before the page loads. */
  prepare(): Promise<void>;
  /** The page's socket is there. */
  connect(connection: PageConnection): void;
}

export interface WindowOptions {
  readonly id: number;
  readonly address: string;
  readonly desktop: DesktopOptions;
  /** Null when nobody could see a question. */
  readonly dialogs: Dialogs | null;
}

export function createWindow(page: BrowserPage, options: WindowOptions): HostWindow {
  const { id, address, dialogs } = options;
  const { name, title, backgroundColor, minSize, devToolsAllowed, events } = options.desktop;
  const { session } = page;
  const devTools = devToolsOf(page);
  let connection: PageConnection | null = null;
  let hasLoaded = false;
  let mayClose = false;

  const window: HostWindow = {
    id,
    page: session,
    get isLoaded() {
      return hasLoaded && connection !== null;
    },
    get isClosed() {
      return page.isClosed;
    },
    // Without a socket the message is dropped, not kept for later.
    push: (name, payload) => connection?.push(name, payload),
    allowClose() {
      mayClose = true;
    },
    close: () => page.close(),
    toggleDevTools: () => devTools.toggle(),
    async capture(quality) {
      const { data } = await session.send('Page.captureScreenshot', { format: 'jpeg', quality });
      return Buffer.from(data, 'base64');
    },
    connect(opened) {
      connection = opened;
      // A page may connect anew before its old socket reports its end; the comparison keeps that
      // late report from clearing the newer connection.
      opened.onClosed(() => {
        if (connection === opened) connection = null;
      });
    },
    async prepare() {
      await Promise.all([
        session.send('Page.enable'),
        session.send('Runtime.enable'),
        session.send('Emulation.setDefaultBackgroundColorOverride', { color: colorOf(backgroundColor) }),
        keepTitle(session, title),
        stayOnAddress(session, address),
        askBeforeClosing(session, {
          // A page that has not loaded, has crashed or has lost its socket could not answer, so it
          // may close without `allowClose`.
          mayClose: () => mayClose || !window.isLoaded,
          closeRequested: () => events.closeRequested(window),
          loaded: () => {
            hasLoaded = true;
          },
        }),
        keepDrawingMinimised(page),
        ...(devToolsAllowed() ? [devTools.takeKeys()] : []),
      ]);
    },
  };

  session.on('Page.frameNavigated', ({ frame }) => {
    // Embedded frames have a parent; their navigation leaves the window's state alone.
    if (frame.parentId) return;
    hasLoaded = false;
    // Only the page before knew that nothing would be lost.
    mayClose = false;
  });
  page.onCrashed((reason) => {
    hasLoaded = false;
    events.pageGone(window, reason);
  });
  keepLeastSize(page, minSize);
  offerToEndHangs(page, name, devTools, dialogs);
  return window;
}

/** From "#rrggbb". */
function colorOf(hex: string): { r: number; g: number; b: number } {
  // "#1a2b3c" is cut into "1a", "2b" and "3c", which gives 26, 43 and 60. All six digits are
  // needed: a missing pair becomes NaN, which the defaults don't replace.
  const [r = 0, g = 0, b = 0] = [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
  return { r, g, b };
}
