/*
 * Tests the compact controls of the kit, icon dropdowns, a key and a row of choices, with a real
 * mouse and keyboard. Before each test the page body is emptied and filled with new controls that
 * report to one list in the page. The tests then compare that list with the open menu, the lit row
 * and the focus. Reading the reports also clears them, so each check covers what happened since
 * the last one.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openSamplePage, type SamplePage } from '../support/samplePage';

declare global {
  /** What the controls have told since the test began. */
  var picks: string[];
}

let sample: SamplePage;
let page: Page;

beforeAll(async () => {
  sample = await openSamplePage();
  page = sample.page;
});

afterAll(() => sample.stop());

beforeEach(async () => {
  // The page is shared, so the pointer is moved off the place where the previous test left it.
  await page.mouse.move(600, 400);
  await page.evaluate(() => {
    const kit = globalThis.Faywick;
    if (!kit) throw new Error('There is no kit.');
    globalThis.picks = [];
    const tell = (what: string) => globalThis.picks.push(what);
    const options = ['one', 'two', 'three'].map((value) => ({
      value,
      icon: 'snap',
      name: `<b>${value}</b>`,
    }));
    document.body.replaceChildren();
    const first = kit.iconDropdown({ name: 'First', value: 'two', options, onPick: tell });
    const second = kit.iconDropdown({ name: 'Second', options, size: 'sm', onPick: tell });
    const key = kit.iconKey({ icon: 'reset', name: 'Key', onPress: () => tell('pressed') });
    const choice = kit.iconSeg({ name: 'Choice', value: 'one', options, onPick: tell });
    // A dropdown hands back an object with its element in el, while the key and the choice are
    // elements themselves. The ids are also what state() reports as the focus.
    first.el.id = 'first';
    second.el.id = 'second';
    key.id = 'key';
    choice.id = 'choice';
    document.body.prepend(first.el, second.el, key, choice);
  });
});

const told = () => page.evaluate(() => globalThis.picks.splice(0));

/** The open list with the row that is lit, and the name of what has the focus. */
const state = () =>
  page.evaluate(() => ({
    open: [...document.querySelectorAll('.fw-menu.is-open')].map((list) => list.ariaLabel).join(),
    lit: document.querySelector('.fw-menu.is-open .is-hot')?.textContent ?? '',
    focus: document.activeElement?.id || document.activeElement?.textContent || '',
  }));

test('a pick from the list is told once, the picked option again changes nothing', async () => {
  await page.click('#first');
  expect(await state()).toEqual({ open: 'First', lit: '<b>two</b>', focus: '<b>two</b>' });
  await page.click('.is-open [role=option]:nth-child(3)');
  expect(await state()).toEqual({ open: '', lit: '', focus: 'first' });
  expect(await page.$eval('#first', (key) => key.ariaLabel)).toBe('First: <b>three</b>');
  expect(await told()).toEqual(['three']);

  await page.click('#first');
  // Picking the current value closes the list but reports nothing.
  await page.click('.is-open [aria-checked=true]');
  expect((await state()).open).toBe('');
  expect(await told()).toEqual([]);
});

test('the keyboard opens, walks round, picks and moves on', async () => {
  // A pointer that rests where the list opens has no say.
  const { x = 0, y = 0, height = 0 } = (await (await page.$('#first'))?.boundingBox()) ?? {};
  // The pointer is parked 20 pixels below the button, where the list will open.
  await page.mouse.move(x + 20, y + height + 20);
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowDown');
  // A row opening under the pointer gets time to light up by mistake before the check.
  await page.evaluate(() => new Promise((next) => setTimeout(next, 100)));
  expect((await state()).lit).toBe('<b>two</b>');
  // The first ArrowDown opened the list on the current value without moving. From there the walk
  // wraps at both ends: after three comes one, and ArrowUp goes back to three.
  for (const [key, lit] of [
    ['ArrowDown', 'three'],
    ['ArrowDown', 'one'],
    ['ArrowUp', 'three'],
    ['Home', 'one'],
    ['End', 'three'],
  ] as const) {
    await page.keyboard.press(key);
    expect((await state()).lit, key).toBe(`<b>${lit}</b>`);
  }
  await page.keyboard.press('Space');
  expect(await state()).toMatchObject({ open: '', focus: 'first' });
  expect(await told()).toEqual(['three']);

  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  expect(await state()).toMatchObject({ open: '', focus: 'first' });
  await page.keyboard.press('ArrowUp');
  // Tab closes the list without a pick and moves on from the dropdown itself, so the focus lands
  // on the second one.
  await page.keyboard.press('Tab');
  expect(await state()).toMatchObject({ open: '', focus: 'second' });
  expect(await told()).toEqual([]);
});

test('one list is open at a time, and a press elsewhere closes it and still counts', async () => {
  await page.click('#first');
  // This single click has to close the first list and open the second.
  await page.click('#second');
  expect((await state()).open).toBe('Second');
  await page.click('#second');
  expect((await state()).open).toBe('');
  await page.click('#second');
  await page.click('#key');
  expect((await state()).open).toBe('');
  expect(await told()).toEqual(['pressed']);
});

test('with Alt held, keys and dropdowns are dead', async () => {
  await page.keyboard.down('Alt');
  await page.click('#key');
  await page.click('#first');
  // Alt is released before the checks, as a key left down would carry over into the next test on
  // the same page.
  await page.keyboard.up('Alt');
  expect((await state()).open).toBe('');
  expect(await told()).toEqual([]);
});

test('a choice of icons tells what was picked', async () => {
  await page.click('#choice [data-value=three]');
  // The second click hits the option that is already chosen, so only one report is expected.
  await page.click('#choice [data-value=three]');
  expect(await told()).toEqual(['three']);
  expect(await page.$eval('#choice [aria-pressed=true]', (button) => button.ariaLabel)).toBe(
    'Choice: <b>three</b>',
  );
});
