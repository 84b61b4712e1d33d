import type { BrowserPage } from './browserPages';
import type { Size } from './types';

const AFTER_RESIZE_MS = 400;

/** The browser knows no least size: a window left smaller grows back once its resizing has ended. */
export function keepLeastSize(page: BrowserPage, { width, height }: Size): void {
  let timer: NodeJS.Timeout | undefined;
  let lastTried = '';

  async function growBack(): Promise<void> {
    const { windowId, bounds } = await page.browser.send('Browser.getWindowForTarget', { targetId: page.id });
    const { width: presentWidth = width, height: presentHeight = height } = bounds;
    const isTooSmall = presentWidth < width || presentHeight < height;
    const present = `${presentWidth} x ${presentHeight}`;
    // A window manager that tiles its windows will not have it: leave it in peace.
    if (bounds.windowState !== 'normal' || !isTooSmall || present === lastTried) return;
    lastTried = present;
    await page.browser.send('Browser.setWindowBounds', {
      windowId,
      bounds: { width: Math.max(presentWidth, width), height: Math.max(presentHeight, height) },
    });
  }

  page.session.on('Page.frameResized', () => {
    clearTimeout(timer);
    timer = setTimeout(() => growBack().catch(() => {}), AFTER_RESIZE_MS).unref();
  });
}
