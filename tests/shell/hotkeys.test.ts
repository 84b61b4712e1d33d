/*
 * Checks how key presses turn into actions: first eventToChord and boundAction by themselves with
 * made-up events, then the whole way in the running program, with keys sent by Puppeteer. Those
 * later tests read the outcome from vellocDebug and the status line. They share one page, and the
 * hook before each test pauses the clock and loads a new project, so clips and markers of one test
 * do not reach the next.
 */
import type { KeyInput, Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { boundAction, eventToChord } from '#window/input/hotkeys/keyRules';
import type {} from '#window/startup/debugHandle';
import { aClip, aProject } from '../support/documents';
import { type RunningProgram, startProgram } from '../support/program';

// Ctrl in a chord stands for Cmd on macOS and for Ctrl elsewhere. The other of the two is dropped,
// so Ctrl+S counts on macOS as plain KeyS. In the last row Alt has turned the letter into another
// sign, and the code gives KeyX.
test.each([
  [{ metaKey: true, shiftKey: true, key: 'S', code: 'KeyS' }, 'Shift+KeyS', 'Ctrl+Shift+KeyS'],
  [{ ctrlKey: true, key: 's', code: 'KeyS' }, 'Ctrl+KeyS', 'KeyS'],
  [{ altKey: true, shiftKey: true, key: '˛', code: 'KeyX' }, 'Alt+Shift+KeyX', 'Alt+Shift+KeyX'],
])('%j is %s, on macOS %s', (press, chord, macChord) => {
  const event = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false, ...press };
  expect([eventToChord(event, false), eventToChord(event, true)]).toEqual([chord, macChord]);
});

// Latin letters go by what is printed: z at the place of KeyY is KeyZ. Letters such as ß, à or я
// go by their place on the keyboard instead.
test.each([
  ['German', 'z', 'KeyY', 'KeyZ'],
  ['German', '-', 'Slash', 'Minus'],
  ['German', 'ß', 'Minus', 'Minus'],
  ['French', 'a', 'KeyQ', 'KeyA'],
  ['French', 'm', 'Semicolon', 'KeyM'],
  ['French', ',', 'KeyM', 'Comma'],
  ['French', 'à', 'Digit0', 'Digit0'],
  ['Dvorak', "'", 'KeyQ', "'"],
  ['Russian', 'я', 'KeyZ', 'KeyZ'],
])('on a %s keyboard %s counts as what is printed there', (_layout, key, code, chord) => {
  const event = { key, code, ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
  expect(eventToChord(event, false)).toBe(chord);
});

// Shift is needed here just to type the sign, so it must not keep the key from its action: = zooms
// in although shiftKey is true.
test.each([
  ['=', 'Digit0', false, 'timeline.zoomIn'],
  [';', 'Comma', true, 'guides.toggleVisible'],
  [';', 'Comma', false, 'playhead.prevCut'],
  ['_', 'Slash', false, undefined],
])('on a German keyboard %s needs Shift (%s, with Ctrl: %s) and runs %s', (key, code, ctrlKey, action) => {
  const event = { key, code, ctrlKey, metaKey: false, altKey: false, shiftKey: true };
  expect(boundAction(event, false)).toBe(action);
});

let program: RunningProgram;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
});

afterAll(() => program.stop());

/** A clip of ten seconds, and nothing but the page in focus. */
beforeEach(async () => {
  const project = aProject([aClip()]);
  await page.evaluate((project) => {
    document.querySelector('#try')?.remove();
    vellocDebug.clock.pause();
    vellocDebug.store.loadProject(project, null);
  }, project);
});

async function press(chord: string): Promise<void> {
  const keys = chord.split('+') as KeyInput[];
  for (const key of keys) await page.keyboard.down(key);
  // The release runs backwards, so a modifier is held until the key after it is up.
  for (const key of keys.reverse()) await page.keyboard.up(key);
}

const state = () =>
  page.evaluate(() => {
    const { store, clock } = vellocDebug;
    return { clips: store.project.clips.length, sec: store.playheadSec, isPlaying: clock.isPlaying };
  });

const said = () => page.$eval('#footer-status', (line) => line.textContent);

test('a key that is typed into a field is text, elsewhere it edits', async () => {
  await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<input id="try">');
    document.querySelector<HTMLElement>('#try')?.focus();
    vellocDebug.store.setPlayhead(5);
  });
  // Outside a field x would cut the clip at 5 s and the space would start playing; the state below
  // shows neither.
  await page.keyboard.type('x y');
  expect(await page.$eval('#try', (field) => (field as HTMLInputElement).value)).toBe('x y');
  expect(await state()).toEqual({ clips: 1, sec: 5, isPlaying: false });

  await page.evaluate(() => document.querySelector<HTMLElement>('#try')?.blur());
  await press('KeyX');
  expect(await state()).toMatchObject({ clips: 2 });
  expect(await said()).toBe('Cut 1 clip at the playhead.');
});

test('keys that mean nothing in a field work from there, with what is typed in it kept', async () => {
  await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<input id="try" value="words">');
    const field = document.querySelector<HTMLInputElement>('#try');
    // With the event stopped at the field, a listener further up gets it only in the capture
    // phase. The shortcut has to work even so.
    field?.addEventListener('keydown', (event) => event.stopPropagation());
    // A change event comes when the typed text is committed, so a playhead at 7 proves that the
    // shortcut did not lose it.
    field?.addEventListener('change', () => vellocDebug.store.setPlayhead(7));
    field?.focus();
  });
  await page.keyboard.type('x');
  await press('Control+KeyA');
  await press('Control+Semicolon');
  expect(await said()).toMatch(/^Guides /);
  expect(await state()).toMatchObject({ clips: 1, sec: 7 });
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('try');
});

test('a key goes to its action, not to the button in focus', async () => {
  await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<button id="try">0</button>');
    const button = document.querySelector<HTMLElement>('#try');
    button?.addEventListener('click', () => button.append('clicked'));
    button?.focus();
  });
  await press('Space');
  expect(await state()).toMatchObject({ isPlaying: true });
  expect(await page.$eval('#try', (button) => [button.textContent, button.matches(':focus')])).toEqual([
    '0',
    false,
  ]);
});

test('held down, steps repeat and undo does not', async () => {
  const hold = async (key: KeyInput) => {
    // Puppeteer marks a second down without an up in between as a repeat, like that of a held key.
    for (let count = 0; count < 3; count++) await page.keyboard.down(key);
    await page.keyboard.up(key);
  };
  await hold('ArrowRight');
  expect((await state()).sec).toBeCloseTo(3 / 30);
  await press('KeyM');
  await hold('ArrowRight');
  await press('KeyM');
  // Two markers stand by now. The first Z takes one back and the repeats do nothing; if they
  // worked too, none would be left.
  await hold('KeyZ');
  expect(await page.evaluate(() => vellocDebug.store.project.markers.length)).toBe(1);
});

test('what is said of the speed goes when playing stops, anything else stays', async () => {
  await page.evaluate(() => vellocDebug.store.setPlayhead(5));
  await press('KeyJ');
  expect(await said()).toBe('Playing backwards 1x. K stops.');
  await press('KeyK');
  expect(await said()).toBe('');
  await press('KeyL');
  await press('KeyM');
  await press('KeyK');
  expect(await said()).toMatch(/^Marker added/);
});

test('while an area is flagged, Alt+X deletes it and Escape takes the flags away', async () => {
  for (const sec of [2, 4]) {
    await page.evaluate((at) => vellocDebug.store.setPlayhead(at), sec);
    await press('ShiftLeft+KeyF');
  }
  await press('AltLeft+KeyX');
  expect(await said()).toBe('Deleted 2.00 s (1 piece) and closed the gap.');
  await press('KeyF');
  await press('Escape');
  expect(await said()).toBe('Flags removed.');
  // Without flags the same chord has another action, which shows that Escape really took them
  // away.
  await press('AltLeft+KeyX');
  expect(await said()).toMatch('Cut and delete back: removed');
});

test('an open menu holds the keys back', async () => {
  const look = () =>
    page.evaluate(() => [vellocDebug.store.selectedClipIds.length, vellocDebug.store.settings.snapping]);
  await press('ControlLeft+KeyA');
  await press('AltLeft+KeyF');
  // The menu opened by Alt+F takes both N and Escape: snapping stays on and the clip stays
  // selected. Once it has closed, the same keys switch snapping off and clear the selection.
  await press('KeyN');
  await press('Escape');
  expect(await look()).toEqual([1, true]);
  await press('KeyN');
  await press('Escape');
  expect(await look()).toEqual([0, false]);
});
