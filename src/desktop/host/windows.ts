/*
 * Opens the program's windows as pages of one shared browser, which starts with the first window.
 * A new window's address is noted in `awaited`, the browser is told to open it, and `pageOpened`
 * matches the arriving page by that address. The page then becomes a `HostWindow`, joins the list
 * and gets its setup, cookie and permissions before the server's `letIn` is called. When the
 * browser ends by itself, the program is asked to quit.
 */
import { type Browser, startBrowser } from './browser';
import type { BrowserPage } from './browserPages';
import { passToUsersBrowser } from './outside';
import type { ProtocolSession } from './protocol';
import { hasScreen } from './screen';
import type { PageServer } from './server';
import type { DesktopOptions, Dialogs, ProgramProcess } from './types';
import { createWindow, type HostWindow } from './window';

export interface Windows {
  /** Oldest first. */
  readonly open: readonly HostWindow[];
  openWindow(): Promise<HostWindow>;
  processes(): Promise<readonly ProgramProcess[]>;
  hasGraphicsCard(): Promise<boolean>;
  stop(): Promise<void>;
}

/** The program's windows and the browser behind them. Whatever else the browser opens is closed at once. */
export function createWindows(desktop: DesktopOptions, server: PageServer, dialogs: Dialogs): Windows {
  // Handed out as it is and changed in place, so holders of `open` see windows come and go.
  const open: HostWindow[] = [];
  /** By address: windows that the browser has been told to open. */
  const awaited = new Map<string, (page: BrowserPage) => void>();
  const { events } = desktop;
  let browser: Promise<Browser> | null = null;
  let lastId = 0;
  let isStopping = false;

  function pageOpened(page: BrowserPage): void {
    const arrived = awaited.get(page.address);
    if (arrived) {
      awaited.delete(page.address);
      arrived(page);
      return;
    }
    // Nobody waits for this page. An address outside the server's origin still reaches the user,
    // in their own browser; one inside it is just closed.
    void page.close();
    if (!page.address.startsWith(server.origin)) {
      passToUsersBrowser(page.address).catch((error) => console.warn('[window]', error));
    }
  }

  async function browserEnded(reason: string): Promise<void> {
    // Forgotten even while stopping, so that a later `openPage` starts a new browser instead of
    // asking the ended one.
    browser = null;
    if (isStopping) return;
    if (reason !== 'exit 0') events.processGone('browser', reason);
    // Nothing is left that the user could click to get a window again.
    events.quitRequested();
  }

  async function startFirst(address: string): Promise<Browser> {
    const started = await startBrowser({
      address,
      size: desktop.size,
      debugPort: desktop.debugPort,
      onPage: pageOpened,
      onProcessGone: events.processGone,
    });
    started.end.then(browserEnded);
    return started;
  }

  async function openPage(address: string): Promise<BrowserPage> {
    // Noted before the browser hears of the address, since the page may arrive while the call
    // below is still awaited.
    const arrival = new Promise<BrowserPage>((resolve) => awaited.set(address, resolve));
    if (browser) {
      await (await browser).openWindow(address);
    } else {
      // Stored before it is awaited: a second window asked for meanwhile waits for this start
      // instead of starting another browser. A failed start is cleared again, so the next attempt
      // begins afresh.
      browser = startFirst(address);
      await browser.catch((error) => {
        browser = null;
        awaited.delete(address);
        throw error;
      });
    }
    return arrival;
  }

  return {
    open,
    async openWindow() {
      // Numbers are not reused after a window closes.
      lastId += 1;
      const id = lastId;
      const address = server.pageAddress(id);
      const letIn = server.expectWindow(id);
      const page = await openPage(address);
      const window = createWindow(page, { id, address, desktop, dialogs: hasScreen() ? dialogs : null });
      // Listed before the setup is awaited, so that a window closed during it is found and removed
      // by the handler below.
      open.push(window);
      page.onClosed(() => {
        open.splice(open.indexOf(window), 1);
        events.closed(window);
      });
      try {
        await Promise.all([
          window.prepare(),
          giveCookie(page.browser, server),
          givePermissions(page.browser, server.origin),
        ]);
        // Comes last, when the cookie, the permissions and the page's setup are all in place.
        letIn();
      } catch (error) {
        // The user may have closed it by now.
        if (!window.isClosed) throw error;
      }
      return window;
    },
    processes: async () => (await browser)?.processes() ?? [],
    hasGraphicsCard: async () => (await browser)?.hasGraphicsCard() ?? false,
    async stop() {
      // Set before the browser is stopped, or `browserEnded` would take its end for an unexpected
      // one and ask to quit.
      isStopping = true;
      // A browser that failed to start counts as none, so stopping does not fail because of it.
      const running = await browser?.catch(() => null);
      await running?.stop();
    },
  };
}

export async function giveCookie(browser: ProtocolSession, { cookie, origin }: PageServer): Promise<void> {
  // Scripts in the page cannot read the cookie, and requests that come from other sites don't
  // carry it.
  const onlyForPage = { httpOnly: true, sameSite: 'Strict' } as const;
  await browser.send('Storage.setCookies', { cookies: [{ ...cookie, url: origin, ...onlyForPage }] });
}

const PERMISSIONS = [
  ...['camera', 'microphone', 'display-capture', 'clipboard-read', 'clipboard-write'],
  // It tells how many screens there are.
  'window-management',
];

export async function givePermissions(browser: ProtocolSession, origin: string): Promise<void> {
  const granted = PERMISSIONS.map((name) =>
    browser.send('Browser.setPermission', { permission: { name }, setting: 'granted', origin }),
  );
  // One refused permission fails the whole, and with it `openWindow`, unless the window has closed
  // by then.
  await Promise.all(granted);
}
