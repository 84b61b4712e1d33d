/*
 * Tests the page's own modules in a real browser. A small page that imports them is built with
 * Vite, served by startServer and opened anew for each test, so zoom, focus and heard keys do not
 * carry over. The page's script puts the functions under test on window, where code passed to
 * page.evaluate reaches them. The variables session and protocol hold one and the same DevTools
 * session of the current page, typed for Puppeteer and for the host code.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Browser, CDPSession, KeyInput, Page } from 'puppeteer-core';
import { build } from 'vite';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { readClipboardPicture, writeClipboardPicture } from '#desktop/host/clipboard';
import { pathOfHeldFile } from '#desktop/host/fileInfo';
import type { ProtocolSession } from '#desktop/host/protocol';
import { type PageServer, startServer } from '#desktop/host/server';
import { givePermissions } from '#desktop/host/windows';
import type { pointIn, setPageZoom } from '#desktop/page/zoom';
import { launchBrowser } from '../support/browser';
import { dropFiles } from '../support/gestures';

/**
 * Code in page.evaluate runs in the browser and cannot use this module's imports, so it goes
 * through these members of window.
 */
declare global {
  interface Window {
    pathForFile(file: File): Promise<string | null>;
    pointIn: typeof pointIn;
    setPageZoom: typeof setPageZoom;
    quits: number;
    /** Keys that the page heard, each with whether the browser may still act on it. */
    heard: [string, boolean][];
    /**
     * Set by the test that drops many files; it settles once each file has its path or null.
     */
    dropped: Promise<(string | null)[]>;
  }
}

const PAGE_FLOOR = resolve(import.meta.dirname, '../../src/desktop/page');
/**
 * The keydown listener is added after takeBrowserHabits has run, so a preventDefault from there
 * already shows in heard. The ready mark comes last, and tests wait for it before they touch the
 * page.
 */
const SCRIPT = `
import { connect, readBootData } from "${PAGE_FLOOR}/connection";
import { pathForFile } from "${PAGE_FLOOR}/files";
import { takeBrowserHabits } from "${PAGE_FLOOR}/habits";
import { pointIn, setPageZoom } from "${PAGE_FLOOR}/zoom";
const connection = connect(readBootData());
Object.assign(window, { pointIn, setPageZoom, quits: 0, heard: [] });
window.pathForFile = (file) => pathForFile(connection, file);
takeBrowserHabits(() => { window.quits += 1; });
addEventListener('keydown', (event) => window.heard.push([event.key, !event.defaultPrevented]));
document.body.dataset.ready = 'yes';
`;
/**
 * Without a margin the field begins at the top left corner: the point 20, 10 lies in the field and
 * 100, 100 in the surface below it.
 */
const HTML = `<!doctype html><head></head><body style="margin: 0">
<input id="field" value="text"><div id="surface" style="height: 200px">x</div>
<script type="module" src="./page.js"></script>`;

let folder: string;
let server: PageServer;
let browser: Browser;
let page: Page;
let session: CDPSession;
let protocol: ProtocolSession;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'page-test-'));
  await writeFile(join(folder, 'index.html'), HTML);
  await writeFile(join(folder, 'page.js'), SCRIPT);
  // configFile: false keeps a Vite configuration from being looked up. The result goes to dist in
  // the same folder, which the server then serves, so the build has to end before the server
  // starts.
  await build({ configFile: false, root: folder, base: './', logLevel: 'error' });
  server = await startServer({
    pageFolder: join(folder, 'dist'),
    bootData: (windowId) => ({ windowId, platform: 'linux', storage: {} }),
    // Whatever the page calls is taken as a question for the path of a held file. protocol is read
    // at the time of the call, so it is the session of the page that is open then.
    call: (_windowId, _name, [ticket]) => pathOfHeldFile(protocol, String(ticket)),
    connected: () => {},
  });
  browser = await launchBrowser();
  // The server refuses requests without its cookie, so the browser needs it before the first page
  // opens.
  await browser.setCookie({ ...server.cookie, domain: '127.0.0.1' });
});

afterAll(async () => {
  await browser.close();
  await server.stop();
  await rm(folder, { recursive: true });
});

beforeEach(async () => {
  // Before the first test there is no page to close.
  await page?.close();
  page = await browser.newPage();
  session = await page.createCDPSession();
  protocol = session as unknown as ProtocolSession;
  await page.goto(server.pageAddress(1));
  await page.waitForSelector('[data-ready]');
});

test('a pointer is found in an element at every zoom, inside borders, padding and scrolled content', async () => {
  // The mark is placed at the point that pointIn returns, and the distance between its corner and
  // the pointer is the miss. The pointer lies within outer at each zoom: across, its box spans
  // 18.5 to 137.5 at zoom 0.5 and begins at 74 at zoom 2, while the pointer stays at 96.
  const misses = await page.evaluate(() => {
    document.body.innerHTML = `
      <div id="outer" style="position: absolute; left: 37px; top: 21px; width: 200px; height: 150px;
        padding: 13px; border: 6px solid; overflow: scroll"><div style="width: 900px; height: 900px"></div></div>`;
    const outer = document.querySelector('#outer') as HTMLElement;
    const mark = outer.appendChild(document.createElement('i'));
    const pointer = { clientX: 96, clientY: 83 };
    return [0.5, 1, 2].map((zoom) => {
      window.setPageZoom(zoom);
      outer.scrollTo(120, 70);
      const { x, y } = window.pointIn(outer, pointer);
      mark.style.cssText = `position: absolute; left: ${x}px; top: ${y}px`;
      const box = mark.getBoundingClientRect();
      return Math.hypot(box.left - pointer.clientX, box.top - pointer.clientY);
    });
  });
  // Rounding in the layout may cost a tiny fraction of a pixel.
  expect(Math.max(...misses)).toBeLessThan(0.01);
});

test('the page zoom stays within a quarter and three', async () => {
  const zoomed = (factor: number) =>
    page.evaluate((value) => {
      window.setPageZoom(value);
      return Number(getComputedStyle(document.documentElement).zoom);
    }, factor);
  expect([await zoomed(0.1), await zoomed(5), await zoomed(1.5)]).toEqual([0.25, 3, 1.5]);
});

describe('dropped files', () => {
  test('many at once each give their own path, whatever their names', async () => {
    // The names hold what goes wrong when a path is treated as an address or put in quotes:
    // decoded, %41 would become A, and # or ? would cut the name short.
    const paths = Array.from({ length: 60 }, (_, index) => join(folder, `${index} -é日本 "%41#?'.mp4`));
    await Promise.all(paths.map((path) => writeFile(path, '')));
    await page.evaluate(() => {
      const surface = document.querySelector('#surface') as HTMLElement;
      // Without this the browser takes the element for no drop target and raises no drop event.
      surface.addEventListener('dragover', (event) => event.preventDefault());
      // The promise is kept on window because the drop comes later, from outside this call.
      window.dropped = new Promise((resolve) => {
        surface.addEventListener('drop', (event) => {
          // The list has to be read during the event, as it is empty afterwards. The last file is
          // made by script and lies on no disk, so its path is null.
          const files = [...(event.dataTransfer?.files ?? []), new File(['made here'], 'a.txt')];
          resolve(Promise.all(files.map(window.pathForFile)));
        });
      });
    });
    await dropFiles(page, { x: 100, y: 100 }, paths);
    expect(await page.evaluate(() => window.dropped)).toEqual([...paths, null]);
    // The page lets go of a file as soon as its path is known.
    expect(await pathOfHeldFile(protocol, '1')).toBeNull();
  });

  test('open nothing where no target takes them', async () => {
    await dropFiles(page, { x: 100, y: 100 }, [import.meta.filename]);
    // The second drop lands in the text field, the first on the bare surface, which has no
    // listeners in this test.
    await dropFiles(page, { x: 20, y: 10 }, [import.meta.filename]);
    // Gives a wrongly opened file time to show up among the browser's targets.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(browser.targets().filter((target) => target.url().startsWith('file:'))).toEqual([]);
  });
});

describe('the browser’s own keys', () => {
  // Presses the keys in order, releases them in reverse and answers the last key heard, which is
  // the one after the modifiers. splice empties the list, so the next chord starts afresh.
  const press = async (chord: string) => {
    const keys = chord.split('+') as KeyInput[];
    for (const key of keys) await page.keyboard.down(key);
    for (const key of keys.reverse()) await page.keyboard.up(key);
    return page.evaluate(() => window.heard.splice(0).at(-1));
  };

  // The false expected below means that the browser may no longer act on the key. The chord is
  // part of the comparison so that a failure names it, and the key's own name is left open because
  // Shift changes it, as from r to R.
  test.each([
    [
      'linux',
      false,
      'F5 F3 F7 F10 Shift+Escape Control+r Control+Shift+r Control+w Control+p Control+0 Control+z Alt+ArrowLeft',
    ],
    ['linux', true, 'F5 Control+w Control+s Control+Shift+Delete Alt+ArrowLeft'],
    ['mac', false, 'Meta+r Meta+ArrowLeft'],
  ])('are taken (%s, in a text field: %s)', async (system, inText, chords) => {
    await becomes(system, inText);
    for (const chord of chords.split(' '))
      expect([chord, await press(chord)]).toEqual([chord, [expect.any(String), false]]);
  });

  // Some chords are in both tables, as the place decides: Control+z on Linux and Meta+ArrowLeft on
  // a Mac are taken outside a text field and left alone inside one.
  test.each([
    ['linux', false, 'F11 Alt+F4 Shift+F10 Control+c Control+v a Space Tab ArrowLeft'],
    [
      'linux',
      true,
      'a Control+a Control+c Control+v Control+x Control+z Control+Shift+z Control+ArrowLeft Backspace',
    ],
    ['mac', false, 'Meta+w Control+Meta+f Control+Meta+Space'],
    ['mac', true, 'Meta+a Meta+v Meta+ArrowLeft Alt+ArrowLeft Alt+l Control+a Meta+h'],
  ])('stay where users expect them (%s, in a text field: %s)', async (system, inText, chords) => {
    await becomes(system, inText);
    for (const chord of chords.split(' '))
      expect([chord, await press(chord)]).toEqual([chord, [expect.any(String), true]]);
  });

  test('Cmd+Q asks the program to quit', async () => {
    await becomes('mac', true);
    await press('Meta+q');
    expect(await page.evaluate(() => window.quits)).toBe(1);
  });

  async function becomes(system: string, inText: boolean): Promise<void> {
    // This has to come first, because it reloads the page and the field would lose its focus.
    if (system === 'mac') await becomeMac();
    if (inText) await page.focus('#field');
  }
});

async function becomeMac(): Promise<void> {
  await session.send('Emulation.setUserAgentOverride', { userAgent: 'test', platform: 'MacIntel' });
  // The page's script has to start again to find the new platform.
  await page.reload();
  await page.waitForSelector('[data-ready]');
}

test('on a Mac a click with Control is the right click', async () => {
  await becomeMac();
  await page.evaluate(() => {
    const note = (event: MouseEvent) => window.heard.push([event.type, event.button === 2 && !event.ctrlKey]);
    for (const type of ['pointerdown', 'pointerup', 'click'] as const) addEventListener(type, note);
  });
  await page.keyboard.down('Control');
  await page.mouse.click(100, 100);
  // The Control key was noted as well, by the page's keydown listener.
  const heard = await page.evaluate(() => window.heard.filter(([name]) => name !== 'Control'));
  // There is no entry for click, since the right button raises none.
  expect(heard).toEqual(['pointerdown', 'pointerup'].map((type) => [type, true]));
});

test('the mouse neither leaves nor zooms the page', async () => {
  // A second address gives the back button an earlier page to go to.
  await page.goto(server.pageAddress(2));
  await page.waitForSelector('[data-ready]');
  await page.mouse.click(100, 100, { button: 'back' });
  await page.keyboard.down('Control');
  await page.mouse.wheel({ deltaY: -300 });
  await new Promise((resolve) => setTimeout(resolve, 500));
  // Zooming by the browser itself would change devicePixelRatio.
  expect([page.url(), await page.evaluate(() => devicePixelRatio)]).toEqual([server.pageAddress(2), 1]);
});

describe('the picture clipboard', () => {
  beforeEach(() => givePermissions(protocol, server.origin));

  test('takes a 4K picture and gives it back', async () => {
    const png = await page.screenshot({ clip: { x: 0, y: 0, width: 3840, height: 2160 } });
    expect(await writeClipboardPicture(protocol, png)).toBe(true);
    const read = Buffer.from((await readClipboardPicture(protocol)) ?? []);
    // In a PNG the width and the height stand at bytes 16 and 20, with the highest byte first.
    expect([read.readUInt32BE(16), read.readUInt32BE(20)]).toEqual([3840, 2160]);
  });

  test('knows text from a picture', async () => {
    expect(await writeClipboardPicture(protocol, Buffer.from('text'))).toBe(false);
    await page.evaluate(() => navigator.clipboard.writeText('text'));
    expect(await readClipboardPicture(protocol)).toBeNull();
  });
});
