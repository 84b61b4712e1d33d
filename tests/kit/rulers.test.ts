/*
 * Turns the rulers and drums of the sample page and reads what they tell from `data-committed`,
 * which holds numbers separated by spaces. A test acts and then waits in `settled` until a value
 * turns up; an old value would end that wait too early, so `forget` clears it. The tests of throws
 * set the clock or the frames by hand, so that a slow machine does not change the speed. The page
 * is shared, so zoom, clock and frames are put back after use.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { Spinner } from '#faywick/physics';
import { drag, placeIn } from '../support/gestures';
import { openSamplePage, type SamplePage } from '../support/samplePage';

let sample: SamplePage;
let page: Page;

beforeAll(async () => {
  sample = await openSamplePage();
  page = sample.page;
});

afterAll(() => sample.stop());

/** What a ruler or a row of drums has told since the last reset. */
const told = (id: string) =>
  page.$eval(id, (element) => (element as HTMLElement).dataset.committed?.split(' ').map(Number) ?? []);

const forget = (id: string) => page.$eval(id, (element) => delete (element as HTMLElement).dataset.committed);

/**
 * Waits for the first value and returns all that are there by then, so a comparison with a list of
 * one also catches a value told twice.
 */
async function settled(id: string): Promise<number[]> {
  await page.waitForFunction(
    (selector) => (document.querySelector(selector) as HTMLElement).dataset.committed,
    {},
    id,
  );
  return told(id);
}

describe('a ruler from 0 to 3 in steps of 0.05, ten pixels a step', () => {
  beforeEach(async () => {
    await page.$eval('#speeds', (element) => {
      const { spinner } = element as unknown as { spinner: Spinner };
      // The spinner counts in steps, not in values: step 30 is 30 × 0.05 = 1.5, the middle of the
      // ruler.
      spinner.jumpTo(30);
    });
    // Comes after the jump, so that nothing told by the jump itself is taken for the result of a
    // drag.
    await forget('#speeds');
  });

  /** Moves the pointer, rests, and lets go without any speed. */
  async function slowDrag(px: number): Promise<void> {
    const from = await placeIn(page, '#speeds');
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(from.x + px - 1, from.y, { steps: 5 });
    // Stops one pixel short and rests, then goes the last pixel. The speed at release is next to
    // nothing, so the distance alone decides the value.
    await new Promise((next) => setTimeout(next, 120));
    await page.mouse.move(from.x + px, from.y);
    await page.mouse.up();
  }

  // From step 30, 100 pixels to the right are 10 steps down: step 20, or 1. The 46 to the left are
  // 4.6 steps up, and 34.6 rounds to 35, or 1.75. The 500 would lead to step 80, past the last one
  // at 60, so it ends at 3.
  test.each([
    { does: 'lowers the value when dragged to the right', px: 100, value: 1 },
    { does: 'takes the nearest step', px: -46, value: 1.75 },
    { does: 'keeps its value when pressed without moving', px: 0, value: 1.5 },
    { does: 'springs back onto its end', px: -500, value: 3 },
  ])('$does', async ({ px, value }) => {
    await slowDrag(px);
    expect(await settled('#speeds')).toEqual([expect.closeTo(value)]);
  });

  test('follows the pointer in a zoomed window too', async () => {
    await page.evaluate(() => document.documentElement.style.setProperty('zoom', '1.5'));
    // The zoom may have pushed the ruler out of view, where the mouse could not reach it.
    await page.$eval('#speeds', (element) => element.scrollIntoView({ block: 'center' }));
    try {
      // At zoom 1.5 a step is 15 pixels wide on screen, so 150 pixels are again 10 steps, from 1.5
      // down to 1.
      await slowDrag(150);
      expect(await settled('#speeds')).toEqual([expect.closeTo(1)]);
    } finally {
      await page.evaluate(() => document.documentElement.style.removeProperty('zoom'));
    }
  });

  test('shows its marks all the way across, wherever it stands', async () => {
    for (const detent of [30, 60, 7, 0]) {
      const missing = () =>
        page.$eval(
          '#speeds',
          (element, at) => {
            // Jumps anew at each poll, so the marks are counted for the width the ruler has by
            // then.
            (element as unknown as { spinner: Spinner }).spinner.jumpTo(at);
            const ruler = element.getBoundingClientRect();
            const ticks = [...element.querySelectorAll('.fw-ruler__tick')].map(
              (tick) => tick.getBoundingClientRect().x,
            );
            // Half the width at ten pixels a step is the width divided by 20, but there are no
            // marks beyond the ends. At step 7 on a ruler 400 pixels wide, 7 marks belong to the
            // left, 20 to the right and one under the needle, so 28 must be seen.
            const toLeft = Math.min(at, Math.floor(ruler.width / 20));
            const toRight = Math.min(60 - at, Math.floor(ruler.width / 20));
            const seen = ticks.filter((x) => x > ruler.left - 2 && x < ruler.right + 2).length;
            return toLeft + 1 + toRight - seen;
          },
          detent,
        );
      // It may just have become wider.
      await expect.poll(missing, { message: `at ${detent}` }).toBeLessThanOrEqual(0);
    }
  });

  test('coasts on when thrown, and tells its value once, at rest under the needle', async () => {
    const from = await placeIn(page, '#speeds');
    // The hand is as quick on a busy machine.
    await page.evaluate(() => {
      let nowMs = performance.now();
      performance.now = () => nowMs;
      // Each pointer move counts as 10 ms, however long it took. Listening in the capture phase
      // moves the clock before the ruler's own listeners see the event.
      document.addEventListener('pointermove', () => (nowMs += 10), true);
    });
    await drag(page, from, { x: from.x - 60, y: from.y });
    // The pretend clock is an own property that hides the one of the prototype, so deleting it
    // brings the real clock back.
    await page.evaluate(() => delete (performance as Partial<Performance>).now);
    const [value = 0, ...more] = await settled('#speeds');
    expect(more).toEqual([]);
    // The hand alone moves 60 pixels, or 6 steps, from 1.5 to 1.8. More than that must come from
    // coasting.
    expect(value).toBeGreaterThan(1.85);
    const offPx = await page.$eval(
      '#speeds',
      (element, atNeedle) => {
        const middle = (part: Element | null) => {
          const box = part?.getBoundingClientRect();
          // A part that is not there gives NaN, and the comparison at the end then fails.
          return box ? box.x + box.width / 2 : Number.NaN;
        };
        const number = element.querySelector('.fw-ruler__num');
        // How far to the right of the first number the told value lies: from 1 to 2 are 20 steps,
        // so 200 pixels. That place must be under the needle.
        const valuePx = ((atNeedle - Number(number?.textContent)) / 0.05) * 10;
        return Math.abs(middle(number) + valuePx - middle(element.querySelector('.fw-ruler__needle')));
      },
      value,
    );
    expect(offPx).toBeLessThanOrEqual(1);
  });
});

test.each([8, 31, 33, 50, 200])('a thrown part comes to rest with a frame every %i ms', async (frameMs) => {
  const result = await page.evaluate((ms) => {
    const request = window.requestAnimationFrame;
    const frames: FrameRequestCallback[] = [];
    // Frames are kept in a list and run by the loop below, with times of the test's choosing.
    window.requestAnimationFrame = (callback) => frames.push(callback);
    try {
      const commits: number[] = [];
      let farthest = 0;
      const spinner = new (globalThis.Faywick as NonNullable<typeof Faywick>).Spinner({
        min: 0,
        max: 100,
        value: 50,
        onPreview: (position) => {
          farthest = Math.max(farthest, Math.abs(position - 50));
        },
        onCommit: (detent) => commits.push(detent),
      });
      spinner.grab();
      for (let move = 0; move < 4; move++) spinner.move(0.5);
      spinner.release();
      // Frame 3 at 33 ms a frame gets the time 99. The limit of 2000 ends the loop for a part that
      // never rests, which `isResting` then shows.
      for (let frame = 0; frame < 2000 && !spinner.resting; frame++) frames.shift()?.(frame * ms);
      return { commits, farthest, isResting: spinner.resting };
    } finally {
      window.requestAnimationFrame = request;
    }
  }, frameMs);
  expect(result.isResting).toBe(true);
  expect(result.commits).toHaveLength(1);
  // The hand moves 4 × 0.5 = 2 steps. Long frames must not fling the part much farther, so it
  // stays between 35 and 65.
  expect(result.farthest).toBeLessThan(15);
});

test('drums turn only the digits that change, and tell the number once', async () => {
  const set = (value: number) =>
    page.$eval(
      '#drums',
      (element, next) => (element as unknown as { drums: { set(to: number): boolean } }).drums.set(next),
      value,
    );
  expect(await set(123.4)).toBe(false);
  expect(await set(124)).toBe(true);
  // Just 124 has been told, so the call that returned false told nothing.
  expect(await settled('#drums')).toEqual([124]);
  await forget('#drums');
  // From 124 to 119.9 several digits change, yet the number is told once.
  expect(await set(119.9)).toBe(true);
  expect(await settled('#drums')).toEqual([119.9]);
});
