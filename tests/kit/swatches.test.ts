/*
 * Writes a small page into a temporary folder and works its row of swatches in a browser. The page
 * puts `show` and `picked` into the global scope, where the test reaches them: `show` sets a
 * colour from the program's side, clicks set it from the user's side. The picks are read once at
 * the end, so they also prove that showing was silent.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { openPage } from '../support/samplePage';

const ROOT = resolve(import.meta.dirname, '../..');
/**
 * The page lies outside the project, so its imports need absolute paths.
 */
const SCRIPT = `
import "${ROOT}/faywick/kit";
import { registerVellocIcons } from "${ROOT}/src/renderer/src/faywick/icons/vellocIcons";
import { SwatchRow } from "${ROOT}/src/renderer/src/parts/swatchRow";
registerVellocIcons();
globalThis.picked = [];
const row = new SwatchRow({
  name: 'Card',
  what: 'the card',
  colors: ['#000000', '#f5c518'],
  none: { icon: 'title-clear', name: 'Card: See-Through', desc: 'No card.' },
  onPick: (color) => picked.push(color),
});
document.body.append(row.el);
globalThis.show = (color) => row.show(color);
`;

test('swatches show a colour silently and tell a pick, the own colour too', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'swatches-'));
  await writeFile(
    join(folder, 'index.html'),
    '<body class="fw-app"><script type="module" src="./page.ts"></script>',
  );
  await writeFile(join(folder, 'page.ts'), SCRIPT);
  await using sample = await openPage(folder, '[aria-label="Card: Any Colour"]');
  const { page } = sample;
  const pressed = () => page.$$eval('[aria-pressed="true"]', (keys) => keys.map((key) => key.ariaLabel));

  const shown: (string | null)[][] = [];
  // One colour of the row in capitals, which must still find its key, then none, then one that is
  // not in the row and so belongs to the own colour.
  for (const color of ['#F5C518', null, '#123456']) {
    // Gives a colour its quotes and leaves null as it is, so both make valid code.
    await page.evaluate(`show(${JSON.stringify(color)})`);
    shown.push(await pressed());
  }
  expect(shown).toEqual([['Card: #f5c518'], ['Card: See-Through'], ['Card: Any Colour']]);
  expect(await page.$eval('input', ({ value }) => value)).toBe('#123456');

  await page.click('[aria-label="Card: #000000"]');
  expect(await pressed()).toEqual(['Card: #000000']);
  await page.click('input');
  const focused = await page.$eval('input', (input) => {
    input.value = '#00ff00';
    // Setting the value from a script fires no event, so the change is announced by hand.
    input.dispatchEvent(new Event('change'));
    return document.activeElement?.tagName;
  });
  expect(focused, 'Else hotkeys would do nothing.').toBe('BODY');
  await page.click('[aria-label="Card: See-Through"]');
  expect(await page.evaluate('picked')).toEqual(['#000000', '#00ff00', null]);
  await rm(folder, { recursive: true });
});
