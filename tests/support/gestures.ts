import type { Page } from 'puppeteer-core';

/** What a hand does in the window, as real input events. For a click there is `page.click(selector)`. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** A place inside an element, in shares of its width and height; its middle unless told otherwise. */
export async function placeIn(page: Page, selector: string, { x = 0.5, y = 0.5 } = {}): Promise<Point> {
  const box = await (await page.waitForSelector(selector, { visible: true }))?.boundingBox();
  if (!box) throw new Error(`Nothing is shown at "${selector}".`);
  return { x: box.x + box.width * x, y: box.y + box.height * y };
}

/** A page of the side panel that has just come forward drops into its place: nothing in it can be hit before. */
export async function landed(page: Page): Promise<void> {
  await page.waitForFunction(
    '[...document.querySelectorAll(".fw-drop")].every((element) => !element.checkVisibility())',
  );
}

/** Presses at the first point, moves through the others and lets go at the last. */
export async function drag(page: Page, from: Point, ...through: readonly Point[]): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  for (const point of through) await page.mouse.move(point.x, point.y, { steps: 8 });
  await page.mouse.up();
}

/** Drags a ruler's scale with a last small move after a rest, so that it does not run on. */
export async function dragRuler(page: Page, selector: string, px: number): Promise<void> {
  await landed(page);
  const { x, y } = await placeIn(page, selector);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + px - 1, y, { steps: 5 });
  await new Promise((resolve) => setTimeout(resolve, 150));
  await page.mouse.move(x + px, y);
  await page.mouse.up();
}

/** Begins a word as on a Japanese keyboard, and gives it up with Escape. */
export async function giveUpWord(page: Page): Promise<void> {
  const session = await page.createCDPSession();
  await session.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await page.keyboard.press('Escape');
  await session.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 });
  await session.detach();
}

/** Drops files from the disk, as the system's file manager does. */
export async function dropFiles(page: Page, at: Point, paths: readonly string[]): Promise<void> {
  const session = await page.createCDPSession();
  const copy = 1;
  const data = { items: [], files: [...paths], dragOperationsMask: copy };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: at.x, y: at.y, data });
  }
  await session.detach();
}
