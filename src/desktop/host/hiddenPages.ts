/*
 * Runs each hidden page in a separate browser and lets the caller evaluate expressions in it.
 * `open` announces a number to the server, starts the browser, prepares its page and lets it in,
 * then waits until `connected` is called with that number. Until the browser ends, the shared map
 * leads from the number to the page's options and browser, which `answer`, `processes` and `stop`
 * rely on. Entries leave the map when a browser ends, whether it was stopped or ended by itself.
 */
import { type Browser, startBrowser } from './browser';
import type { BrowserPage } from './browserPages';
import type { PageServer } from './server';
import type { HiddenPage, HiddenPageOptions, ProgramProcess, Size } from './types';
import { giveCookie, givePermissions } from './windows';

const SIZE: Size = { width: 640, height: 400 };

/** Switches name screens by the browser's own words. On a Mac it takes its language from the system, which hears this. */
const IN_ENGLISH = ['--lang=en', ...(process.platform === 'darwin' ? ['-AppleLanguages', '(en)'] : [])];

interface Opened {
  readonly options: HiddenPageOptions;
  readonly browser: Browser;
  /** Its scripts have run. */
  readonly tellReady: () => void;
}

/** Pages that work where nobody sees them, each in a browser of its own: switches hold for a whole browser. */
export class HiddenPages {
  readonly #server: PageServer;
  readonly #opened = new Map<number, Opened>();
  #lastId = 0;

  constructor(server: PageServer) {
    this.#server = server;
  }

  async open(options: HiddenPageOptions): Promise<HiddenPage> {
    // Windows have the numbers above zero.
    this.#lastId -= 1;
    // Kept in a constant, since another `open` may count `#lastId` down further while this one
    // waits.
    const id = this.#lastId;
    const letIn = this.#server.expectWindow(id, options.page);
    let onPage = (_page: BrowserPage) => {};
    // The promise's function runs at once, so `onPage` is already the real resolver when
    // `startBrowser` receives it. A page that appears before `startBrowser` returns is therefore
    // not lost.
    const pageOpened = new Promise<BrowserPage>((resolve) => {
      onPage = resolve;
    });
    let tellReady = () => {};
    const isReady = new Promise<void>((resolve) => {
      tellReady = resolve;
    });
    const browser = await startBrowser({
      address: this.#server.pageAddress(id, options.page),
      size: SIZE,
      isHidden: true,
      onPage,
      moreSwitches: [...IN_ENGLISH, ...options.browserSwitches],
      environment: { LANGUAGE: 'en' },
      onProcessGone: () => {},
    });
    // This has to stand before `letIn` is called, because `connected` finds `tellReady` only
    // through the map.
    this.#opened.set(id, { options, browser, tellReady });
    // This promise never fulfils, it can only reject, so in the race below it can do no more than
    // break off the waiting.
    const ended = browser.end.then((reason) => {
      this.#opened.delete(id);
      throw new Error(`The hidden browser has ended (${reason}).`);
    });
    ended.catch(() => {});

    const prepare = async () => {
      const page = await pageOpened;
      // The page is let in only once its cookie and permissions are in place. If one of these
      // steps fails, `open` fails.
      await Promise.all([
        page.session.send('Runtime.enable'),
        giveCookie(page.browser, this.#server),
        givePermissions(page.browser, this.#server.origin),
      ]);
      letIn();
      await isReady;
      return page;
    };
    // There is no time limit here: a page that never connects keeps `open` waiting until its
    // browser ends. On failure the browser is stopped before the error goes on, so that none is
    // left running without an owner.
    const page = await Promise.race([prepare(), ended]).catch(async (error) => {
      await browser.stop();
      throw error;
    });
    return {
      evaluate: (expression) => evaluate(page, expression),
      close: () => browser.stop(),
    };
  }

  /** Whether this is the number of a hidden page. */
  has(id: number): boolean {
    return this.#opened.has(id);
  }

  /**
   * An unknown number is ignored, and a repeated call changes nothing, as the promise is already
   * settled.
   */
  connected(id: number): void {
    this.#opened.get(id)?.tellReady();
  }

  /**
   * Gives undefined when no page has this number, as after its browser has ended.
   */
  async answer(id: number, name: string, args: readonly unknown[]): Promise<unknown> {
    return this.#opened.get(id)?.options.call(name, args);
  }

  async processes(): Promise<readonly ProgramProcess[]> {
    // One may be closing just now.
    const ask = ({ browser }: Opened) => browser.processes().catch(() => []);
    const all = await Promise.all([...this.#opened.values()].map(ask));
    return all.flat();
  }

  async stop(): Promise<void> {
    // The spread takes a copy, so entries that are deleted as browsers end don't disturb the walk.
    await Promise.all([...this.#opened.values()].map(({ browser }) => browser.stop()));
  }
}

/**
 * A promise that the expression yields is awaited, and its value comes back as a plain copy rather
 * than a reference into the page. The expression runs as if the user had just acted.
 */
async function evaluate({ session }: BrowserPage, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  });
  if (!exceptionDetails) return result.value;
  // Only the first line is kept, without stack and error type: `TypeError: x is null` becomes `x
  // is null`. A thrown value without a description falls back to the protocol's own text.
  const [reason = exceptionDetails.text] = exceptionDetails.exception?.description?.split('\n') ?? [];
  throw new Error(reason.replace(/^\w*Error: /, ''));
}
