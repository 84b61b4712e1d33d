/*
 * Times from launch to first paint, for the program and for a bare browser in turn, and reports
 * the median of each. The browser's figure stands as the best to hope for.
 */
import type { Page } from 'puppeteer-core';
import { startProgram } from '../tests/support/program';
import { startBareBrowser } from './bareBrowser';
import { median, ms, type Subject } from './row';

const STARTS = 3;

export const windowStart: Subject = async (program) => {
  const ours: number[] = [];
  const bare: number[] = [];
  for (let start = 0; start < STARTS; start += 1) {
    const startedAtMs = Date.now();
    // Both are disposed of when the round ends, so no round starts beside the windows of the last.
    await using another = await startProgram();
    ours.push((await paintedAtMs(another.page)) - startedAtMs);
    await using browser = await startBareBrowser(program);
    bare.push((await paintedAtMs(browser.page)) - browser.startedAtMs);
  }
  return [
    { what: 'window painted after start', figure: ms(median(ours)), bar: '1 s', best: ms(median(bare)) },
  ];
};

async function paintedAtMs(page: Page): Promise<number> {
  await page.waitForFunction(() => performance.getEntriesByName('first-paint').length > 0);
  // The sum is wall-clock time, so it can be compared with a Date.now() taken in another process.
  return page.evaluate(
    () => performance.timeOrigin + (performance.getEntriesByName('first-paint')[0]?.startTime ?? Number.NaN),
  );
}
