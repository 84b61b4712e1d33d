/*
 * Runs the real desktop host with a real browser window and watches how the window closes, reloads
 * and holds on to its page. `open` writes the page's script, starts the desktop and connects
 * puppeteer to its debugging port, through which the tests play the user. What the host reports is
 * collected in `events` as short texts, and since it arrives some time later the tests poll for
 * it. Each test gets a desktop of its own, which is stopped afterwards, while the page folder is
 * shared.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import puppeteer, { type Browser, type Page } from 'puppeteer-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { startDesktop } from '#desktop/host/desktop';
import type { Desktop, DesktopWindow } from '#desktop/host/types';
import { freePort } from '../support/processes';

const HTML = '<!doctype html><title>The page</title><body><script src="page.js"></script>';
/**
 * By this greeting over the socket the page gets in touch with the host. The last test puts a
 * script in its place that throws, so that no greeting is sent.
 */
const SCRIPT = `
const socket = new WebSocket('ws://' + location.host + '/socket');
socket.onopen = () => socket.send(JSON.stringify({ type: 'hello', windowId: 1 }));
`;

let folder: string;
let desktop: Desktop;
let window: DesktopWindow;
let tools: Browser;
let page: Page;
let events: string[];

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'window-test-'));
  // Without these variables, programs started from here find no X11 or Wayland display to open
  // windows on. They have to be gone before the first desktop starts.
  vi.stubEnv('DISPLAY', undefined);
  vi.stubEnv('WAYLAND_DISPLAY', undefined);
  await writeFile(join(folder, 'index.html'), HTML);
});

afterAll(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
});

async function open(script = SCRIPT): Promise<void> {
  await writeFile(join(folder, 'page.js'), script);
  const debugPort = await freePort();
  // Gives a callback that looks up `events` when it is called, so it adds to the list that is
  // current by then.
  const tell = (event: string) => () => void events.push(event);
  events = [];
  desktop = await startDesktop({
    name: 'Editor',
    title: 'Editor  1',
    backgroundColor: '#000000',
    size: { width: 1200, height: 800 },
    minSize: { width: 800, height: 600 },
    pageFolder: folder,
    dataFolder: join(folder, 'data'),
    debugPort,
    devToolsAllowed: () => true,
    events: {
      call: async () => null,
      closeRequested: tell('close requested'),
      pageGone: tell('page gone'),
      closed: tell('closed'),
      quitRequested: tell('quit requested'),
      processGone: (kind) => events.push(`${kind} gone`),
    },
  });
  window = await desktop.openWindow();
  // With a null viewport puppeteer leaves the page at the window's own size instead of setting its
  // default one.
  tools = await puppeteer.connect({ browserURL: `http://127.0.0.1:${debugPort}`, defaultViewport: null });
  const target = await tools.waitForTarget((one) => one.type() === 'page');
  page = await target.asPage();
}

afterEach(async () => {
  // Disconnecting only lets go of the browser; stopping the desktop comes after it, so the tools
  // don't lose their connection midway.
  await tools.disconnect();
  await desktop.stop();
});

/** What the window's close key does. */
const pressClose = () => page.close({ runBeforeUnload: true });

describe('a window with its page', () => {
  beforeEach(async () => {
    await open();
    await expect.poll(() => window.isLoaded).toBe(true);
  });

  test('asks the program before it closes, also when nobody has touched it yet', async () => {
    await pressClose();
    await expect.poll(() => events).toEqual(['close requested']);
    // A refused close must not count as an answer: the second press asks again, and only
    // `allowClose` lets the third one through.
    await pressClose();
    await expect.poll(() => events).toEqual(['close requested', 'close requested']);
    expect(window.isClosed).toBe(false);

    window.allowClose();
    await pressClose();
    await expect.poll(() => events.at(-1)).toBe('closed');
    expect(desktop.windows).toEqual([]);
  });

  test('closes at once after its page has crashed', async () => {
    const session = await page.createCDPSession();
    // A crashed page may never answer this command, so it is not awaited, and a late rejection is
    // swallowed.
    session.send('Page.crash').catch(() => {});
    await expect.poll(() => events).toEqual(['page gone']);
    await pressClose();
    await expect.poll(() => events).toEqual(['page gone', 'closed']);
  });

  test('closes on command even while its page hangs', async () => {
    // The loop never returns, so awaiting it would hang the test. The rejection that comes when
    // the page goes is swallowed.
    page.evaluate('for (;;);').catch(() => {});
    await window.close();
    expect(window.isClosed).toBe(true);
  });

  test('stays on its page whatever links, scripts and the reload key want', async () => {
    const address = page.url();
    // The mark lives only in this document. Any navigation or reload that got through would lose
    // it, even one that ended at the same address.
    await page.evaluate(`document.body.dataset.edited = 'yes'; location.href = 'http://127.0.0.1:1/'`);
    // In a process of its own: these tools halt a new window for a moment, and this page with it otherwise.
    await page.evaluate(`void open('http://127.0.0.1:1/', '', 'noopener')`);
    const session = await page.createCDPSession();
    await session.send('Page.reload').catch(() => {});
    await expect.poll(async () => (await tools.pages()).length).toBe(1);
    expect(page.url()).toBe(address);
    expect(await page.evaluate('document.body.dataset.edited')).toBe('yes');
    expect(events).toEqual([]);
  });

  test('may be reloaded by its own page, and asks again afterwards', async () => {
    // The permission is given before the reload and must not outlive it: the new document has to
    // be asked again, so the press below gives a request and not 'closed'.
    window.allowClose();
    await page.evaluate(`document.body.dataset.edited = 'yes'; location.reload()`);
    // Waits for the new document, which lacks the mark; its body may not be there yet.
    await page.waitForFunction('!document.body?.dataset.edited');
    await expect.poll(() => window.isLoaded).toBe(true);
    await pressClose();
    await expect.poll(() => events).toEqual(['close requested']);
  });

  test('keeps its title whatever the page calls itself', async () => {
    // The second space is a no-break one. `document.title` folds a run of plain spaces into one,
    // so the two spaces given to `startDesktop` would not survive in the page.
    const title = 'Editor \u00a01';
    expect(await page.title()).toBe(title);
    await page.evaluate(`document.title = 'Other'`);
    expect(await page.title()).toBe(title);
    await page.evaluate(`document.querySelector('title').remove()`);
    expect(await page.title()).toBe(title);
  });

  test('a window that the browser opens by itself goes again', async () => {
    // The new page can be closed while puppeteer is still setting it up, which makes this call
    // fail.
    await tools.newPage().catch(() => {});
    await expect.poll(async () => (await tools.pages()).length).toBe(1);
    expect(events).toEqual([]);
  });
});

test('a window whose page never got in touch closes at once', async () => {
  await open('throw new Error("broken")');
  // `isLoaded` is no use to wait for here, as the page never greets the host; the document's own
  // state tells that the script has run.
  await page.waitForFunction('document.readyState === "complete"');
  await pressClose();
  await expect.poll(() => events).toEqual(['closed']);
});
