/*
 * Checks when a tip comes and goes, what it says and where it sits. Mouse and keyboard are real,
 * but once `holdTime` has run in the page, its clock and timers move just when `pass` is called.
 * Before each test the pointer is parked, two fresh keys replace the content of `main`, and the
 * warm time of an earlier tip runs out. The tests then hover, let time pass and read the tip with
 * `shown`.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openSamplePage, type SamplePage } from '../support/samplePage';

declare global {
  var passTime: (ms: number) => void;
}

const DELAY_MS = 350;
/** After a tip has gone, the next one comes at once for this long. */
const WARM_MS = 500;

let sample: SamplePage;
let page: Page;

beforeAll(async () => {
  sample = await openSamplePage();
  page = sample.page;
  await page.evaluate(holdTime);
});

afterAll(() => sample.stop());

beforeEach(async () => {
  await page.mouse.move(600, 400);
  await page.evaluate(() => {
    const kit = globalThis.Faywick;
    if (!kit) throw new Error('There is no kit.');
    // The angle brackets must turn up in the tip as text; read as markup, they would vanish from
    // it.
    const cut = kit.iconKey({ icon: 'reset', name: 'Cut', desc: 'Cuts <here>.', keys: ['X'] });
    const snap = kit.iconKey({
      icon: 'snap',
      name: 'Snapping',
      toggle: true,
      descOn: 'Holds.',
      descOff: 'Free.',
    });
    cut.id = 'cut';
    snap.id = 'snap';
    document.querySelector('main')?.replaceChildren(cut, snap);
  });
  // Otherwise a tip that went away at the end of one test would let the first tip of the next come
  // without its delay.
  await pass(WARM_MS);
});

/** Time passes in the page only when a test says so: a busy machine may take long over any step. */
function holdTime(): void {
  // Starts from the real reading, so that the clock does not jump for code that has read it
  // before.
  let nowMs = performance.now();
  let due: { id: number; atMs: number; run: () => void }[] = [];
  let made = 0;
  performance.now = () => nowMs;
  window.setTimeout = ((run: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) => {
    made += 1;
    // A timer of 350 set at 1000 is due at 1350. The arguments are kept, since callers may pass
    // them after the delay.
    due.push({ id: made, atMs: nowMs + ms, run: () => run(...args) });
    return made;
  }) as typeof window.setTimeout;
  window.clearTimeout = (id) => {
    due = due.filter((one) => one.id !== id);
  };
  globalThis.passTime = (ms) => {
    nowMs += ms;
    const now = due.filter(({ atMs }) => atMs <= nowMs);
    // The due timers leave the list before one of them runs, so a callback can set new ones
    // without disturbing the loop. A new timer waits for the next call, even with no delay. Those
    // that are due run in the order in which they were set, not by their time.
    due = due.filter((one) => !now.includes(one));
    for (const { run } of now) run();
  };
}

const pass = (ms: number) => page.evaluate((passed) => globalThis.passTime(passed), ms);

/** The text of the tip on screen, nothing when there is none. */
const shown = () =>
  page.evaluate(() => {
    // A tip that is in the page but not marked as shown gives an empty text.
    const parts = document.querySelectorAll(
      '.fw-tip.is-shown :is(.fw-tip__name, .fw-tip__cap, .fw-tip__desc)',
    );
    return [...parts].map((part) => part.textContent).join(' | ');
  });

test('a tip waits for a resting pointer, then the next key shows its own at once', async () => {
  await page.hover('#cut');
  // One millisecond short of the delay nothing may show; the next one brings the tip.
  await pass(DELAY_MS - 1);
  expect(await shown()).toBe('');
  await pass(1);
  expect(await shown()).toBe('Cut | X | Cuts <here>.');

  await page.hover('#snap');
  // No time has passed since the hover: a tip was still up, so this one needs no delay.
  expect(await shown()).toBe('Snapping: Off | Free.');
  expect(await page.$eval('#snap', ({ ariaDescription }) => ariaDescription)).toBe('Free.');
  await page.mouse.move(600, 400);
  expect(await shown()).toBe('');
  // After 499 ms the next tip still comes at once. Further down the full 500 have passed, and the
  // delay is back.
  await pass(WARM_MS - 1);
  await page.hover('#cut');
  expect(await shown()).toContain('Cut');

  await page.mouse.move(600, 400);
  await pass(WARM_MS);
  await page.hover('#cut');
  expect(await shown()).toBe('');
});

test('a pressed key keeps its tip away until the pointer has left and come back', async () => {
  await page.hover('#snap');
  await pass(DELAY_MS);
  await page.mouse.down();
  expect(await shown()).toBe('');
  await page.mouse.up();
  const { x = 0, y = 0 } = (await (await page.$('#snap'))?.boundingBox()) ?? {};
  // Moves about inside the same key, which must not count as having left it.
  await page.mouse.move(x + 5, y + 5, { steps: 3 });
  await pass(DELAY_MS);
  expect(await shown()).toBe('');

  await page.mouse.move(600, 400);
  await page.hover('#snap');
  // Just 350 ms have passed since the press took the tip away, less than the warm time. A tip that
  // ends by a press does not let the next one come at once.
  expect(await shown()).toBe('');
  await pass(DELAY_MS);
  expect(await shown()).toBe('Snapping: On | Holds.');
});

test('what something is dragged over shows no tip', async () => {
  await page.mouse.move(600, 400);
  // The button goes down away from the keys, so the hover that follows is part of a drag.
  await page.mouse.down();
  await page.hover('#cut');
  await pass(DELAY_MS);
  expect(await shown()).toBe('');
  // The mouse is shared by the tests, so the button must not stay down for the next one.
  await page.mouse.up();
});

test('what comes to lie under a resting pointer shows its tip once the pointer moves', async () => {
  await page.hover('#cut');
  await page.$eval('#cut', async (key) => {
    // With the first key gone, the second slides under the resting pointer, and the browser
    // reports it as entered without a move. The listener is set before the removal so as not to
    // miss that.
    const entered = new Promise((next) => document.addEventListener('pointerover', next, { once: true }));
    key.remove();
    await entered;
  });
  await pass(DELAY_MS);
  expect(await shown()).toBe('');
  const { x = 0, y = 0 } = (await (await page.$('#snap'))?.boundingBox()) ?? {};
  await page.mouse.move(x + 5, y + 5);
  await pass(DELAY_MS);
  expect(await shown()).toContain('Snapping');
});

test('the keyboard brings tips at once, and they follow what it changes', async () => {
  // No time passes in this test, so a tip brought by the keyboard that waited for a delay would
  // not be seen.
  await page.keyboard.press('Tab');
  expect(await shown()).toContain('Cut');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  // Unlike a press of the mouse, Enter leaves the tip up, and its text follows the new state.
  expect(await shown()).toBe('Snapping: On | Holds.');
  await page.$eval('#snap', (key) => {
    key.setAttribute('aria-pressed', 'false');
    // The state was changed from outside, without a press, so the tip is told to read it again.
    globalThis.Faywick?.refreshTip(key as HTMLElement);
  });
  expect(await shown()).toBe('Snapping: Off | Free.');
  await page.$eval('#snap', (key) => key.remove());
  // A different place from the one where the pointer was parked, so that this is a real move.
  await page.mouse.move(610, 400);
  expect(await shown()).toBe('');
});

// The distances are in pixels before the zoom: 8 from the edge of the window and 6 from the key.
// At zoom 1.5 the 8 measure 12 on screen, so the measured values are divided by the zoom.
test.each([
  { corner: 'top: 0; left: 0', zoom: 1, left: 8, side: 'below' },
  { corner: 'top: 0; right: 0', zoom: 1.5, right: 8, side: 'below' },
  { corner: 'bottom: 0; left: 0', zoom: 1.5, left: 8, side: 'above' },
])('a tip at $corner stays inside a window with zoom $zoom', async ({ corner, zoom, left, right, side }) => {
  await page.$eval('#cut', (key, style) => key.setAttribute('style', `position: fixed; ${style}`), corner);
  await page.evaluate((value) => document.documentElement.style.setProperty('zoom', String(value)), zoom);
  try {
    await page.hover('#cut');
    await pass(DELAY_MS);
    const place = await page.evaluate(async () => {
      const element = document.querySelector('.fw-tip');
      // A tip measured while it still moves in would be a little off its final place.
      await Promise.all(element?.getAnimations().map(({ finished }) => finished) ?? []);
      const tip = element?.getBoundingClientRect() ?? new DOMRect();
      const key = document.querySelector('#cut')?.getBoundingClientRect() ?? new DOMRect();
      // With the bottom of the key at 40 and the top of the tip at 46, `below` is 6 and `above` is
      // negative. So the check of the distance also settles the side.
      const gaps = { below: tip.top - key.bottom, above: key.top - tip.bottom };
      return { left: tip.left, right: innerWidth - tip.right, ...gaps };
    });
    if (left) expect(place.left / zoom).toBeCloseTo(left, 0);
    if (right) expect(Math.abs(place.right / zoom - right)).toBeLessThanOrEqual(1);
    expect(Math.abs(place[side as 'below' | 'above'] / zoom - 6)).toBeLessThanOrEqual(1);
  } finally {
    // Runs after a failed check too, since a zoom left behind would spoil the tests that follow.
    await page.evaluate(() => document.documentElement.style.removeProperty('zoom'));
  }
});

test('a control without a name says so', async () => {
  // Listens before the tip is attached, as the warning may come during that very call.
  const warned = new Promise((next) => page.once('console', (message) => next(message.text())));
  await page.$eval('#cut', (key) => globalThis.Faywick?.attachTip(key as HTMLElement, { name: '' }));
  expect(await warned).toContain('Faywick: a compact control has no tooltip name');
  await page.hover('#cut');
  await pass(DELAY_MS);
  // An empty name is replaced in the tip itself, so the fault shows on screen as well as on the
  // console.
  expect(await shown()).toContain('(unnamed control)');
});
