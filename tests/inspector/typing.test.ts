import { beforeAll, expect, test } from 'vitest';
import { newTintTrack } from '#shared/types/tint';
import { aClip, aProject } from '../support/documents';
import { landed } from '../support/gestures';
import { timelineForAll } from '../timeline/timelinePage';

const film = aClip();
const photo = aClip({ assetId: 'photo', timelineStartSec: 10, sourceOutSec: 5 });
const sound = aClip({ assetId: 'song', trackId: 'a1' });
const project = aProject([film, photo, sound]);
project.tint = newTintTrack();
const window = timelineForAll(project);

// While the displays flicker on, their boxes are others.
beforeAll(() => window.page.waitForSelector('.fw-on'));

const select = ({ id }: { id: string }) => window.run(`store.selectClip('${id}')`);
const press = (selector: string) => window.page.click(selector);

/** How each panel with numbers is opened, and a number in it. */
const PANELS: Readonly<Record<string, readonly [number: string, open: () => Promise<unknown>]>> = {
  film: ['Tolerance', () => select(film)],
  sound: ['Amount', () => select(sound)],
  photo: ['Amount', () => select(photo).then(() => press('[aria-label="Float"]'))],
  title: ['Size', () => press('#media-bin [aria-label="New Title"]')],
  highlight: ['Thickness', () => press('#media-bin [aria-label="New Highlight"]')],
  rectangle: ['Corners', () => press('#media-bin [aria-label="New Rectangle"]')],
  grade: ['Contrast', () => press('[aria-label="Video 1"] [aria-label^="Color Grade"]')],
  tint: ['Hue', () => window.run('store.changeView({ selectedClipIds: [], panel: { kind: "tint" } })')],
  settings: ['Guide Snap', () => press('#inspector [aria-label="Panel: Settings"]')],
  export: ['Quality', () => press('#inspector [aria-label="Panel: Export"]')],
};

/** The name of the number that the keys go to. */
const typed = () =>
  window.page.evaluate(() => document.activeElement?.matches('.typing') && document.activeElement.ariaLabel);

test.each(Object.entries(PANELS))(
  'a click anywhere in the box of a number begins to type it: %s',
  async (_panel, [number, open]) => {
    const { page } = window;
    await open();
    const shown = () =>
      page.$$eval('.is-typable', (all) =>
        all.filter((one) => one.checkVisibility()).map((one) => one.ariaLabel),
      );
    await expect.poll(shown).toContain(number);
    await landed(page);
    for (const size of [
      { width: 1100, height: 700 },
      { width: 1680, height: 950 },
    ]) {
      await page.setViewport(size);
      await window.drawn();
      for (const readout of await page.$$('.is-typable')) {
        if (!(await readout.isVisible())) continue;
        const { name, left, top, right, bottom } = await readout.evaluate((number) => {
          const box = (number as HTMLElement).offsetParent ?? number;
          box.scrollIntoView({ block: 'center' });
          return { ...box.getBoundingClientRect().toJSON(), name: number.ariaLabel };
        });
        await page.mouse.click(left + 5, top + 5);
        const opened = await typed();
        await page.mouse.click(right - 5, bottom - 5);
        expect([opened, await typed()]).toEqual([name, name]);
        await page.keyboard.press('Escape');
      }
    }
  },
);
