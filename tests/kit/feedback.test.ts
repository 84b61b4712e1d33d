/*
 * Drives the sample page in a real browser and checks which tones, status lines and animations
 * answer an action. The tests share one page: the setup wraps `createOscillator` so that the
 * pitches a tone is set to land in the global `heard`, and puts a key and a status line at the top
 * of the body. Before each test comes a pause, then the list is emptied. The tests build on each
 * other, since the picked choice and the reduced motion setting stay as an earlier test left them.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openSamplePage, type SamplePage } from '../support/samplePage';

declare global {
  /** Frequencies of the tones heard so far. */
  var heard: number[];
}

let sample: SamplePage;
let page: Page;

beforeAll(async () => {
  sample = await openSamplePage();
  page = sample.page;
  await page.evaluate(() => {
    globalThis.heard = [];
    const createOscillator = AudioContext.prototype.createOscillator;
    // This has to be a regular function, since `this` must be the audio context on which the
    // oscillator is asked for.
    AudioContext.prototype.createOscillator = function () {
      const oscillator = createOscillator.call(this);
      const { frequency } = oscillator;
      const setValueAtTime = frequency.setValueAtTime.bind(frequency);
      frequency.setValueAtTime = (hz, at) => {
        globalThis.heard.push(hz);
        return setValueAtTime(hz, at);
      };
      return oscillator;
    };
    document.body.insertAdjacentHTML(
      'afterbegin',
      '<button id="key" class="fw-key">Key</button><div id="line" data-fw-status></div>',
    );
    // The first tone waits for the machine's sound system.
    globalThis.Faywick?.sound('key');
  });
});

afterAll(() => sample.stop());

beforeEach(async () => {
  await page.evaluate(async () => {
    // The wait comes before the emptying, so that a late tone from the test before is not counted
    // in the next one.
    await new Promise((next) => setTimeout(next, 160));
    globalThis.heard.length = 0;
  });
});

test('at most one completion is answered at a time, a refusal always', async () => {
  const { ran, line, classes, tones } = await page.evaluate(async () => {
    const kit = globalThis.Faywick;
    if (!kit) throw new Error('There is no kit.');
    const key = document.querySelector('#key');
    const line = document.querySelector('#line');
    // No time passes between these calls. The first is answered, the second finds it still under
    // way, and the one after the refusal is turned down as well; after 160 ms the fourth is
    // answered again.
    const ran = [kit.complete(key, 'fw-pop'), kit.complete(key, 'fw-flash')];
    kit.refuse(key, 'Undo: nothing to undo.');
    ran.push(kit.complete(key, 'fw-flash'));
    await new Promise((next) => setTimeout(next, 160));
    ran.push(kit.complete(key, 'fw-drop', 'confirm'));
    return { ran, line: line?.textContent, classes: key?.className, tones: globalThis.heard };
  });
  expect(ran).toEqual([true, false, false, true]);
  expect(line).toBe('Undo: nothing to undo.');
  // Just the two completions that returned false asked for this class, so it must not be on the
  // key.
  expect(classes).not.toContain('fw-flash');
  expect(tones).toEqual([900, 600, 170, 1700, 2300]);
  // Waits until the animation class is gone, so that the next test finds its own animation first
  // in the list.
  await page.waitForFunction(() => document.querySelector('#key')?.className === 'fw-key');
});

test('an animation that is asked for again starts from its beginning', async () => {
  const timeMs = await page.evaluate(() => {
    const key = document.querySelector('#key');
    const running = () => key?.getAnimations()[0];
    globalThis.Faywick?.restart(key, 'fw-refuse');
    // Puts the animation 100 ms in without waiting for it. A restart that did nothing would then
    // read 100 or more below.
    Object.assign(running() ?? {}, { currentTime: 100 });
    globalThis.Faywick?.restart(key, 'fw-refuse');
    return Number(running()?.currentTime);
  });
  // With no animation at all the time is NaN, which is not less than 20, so that fails too.
  expect(timeMs).toBeLessThan(20);
});

test('what is hidden while it drops in does not drop again when next shown', async () => {
  const drops = await page.evaluate(async () => {
    const key = document.querySelector<HTMLElement>('#key');
    if (!key) throw new Error('The key is not there.');
    // The listener is in place before the animation is asked for, so its start cannot be missed.
    const started = new Promise((next) => key.addEventListener('animationstart', next, { once: true }));
    globalThis.Faywick?.restart(key, 'fw-drop');
    await started;
    key.style.display = 'none';
    await new Promise(requestAnimationFrame);
    // A frame callback runs before the styles of that frame are worked out. The timer lets this
    // finish, so the key has really been hidden before it is shown again.
    await new Promise((next) => setTimeout(next));
    key.style.display = '';
    // An element that is shown again starts its CSS animation anew if the class is still there, so
    // zero means that the class has gone.
    return key.getAnimations().length;
  });
  expect(drops).toBe(0);
});

test('keys and choices click under the hand, but not with Alt or when there is nothing to pick', async () => {
  // Returns the tones and empties the list in one go, so each check sees just those since the last
  // one.
  const heard = () => page.evaluate(() => globalThis.heard.splice(0));
  await page.click('#key');
  expect(await heard()).toEqual([1900]);
  await page.keyboard.down('Alt');
  await page.click('#key');
  await page.keyboard.up('Alt');
  expect(await heard()).toEqual([]);

  const picked = () =>
    page.$$eval('#segmented [aria-pressed="true"]', (buttons) => buttons.map((one) => one.textContent));
  await page.click('#segmented [data-value="Off"]');
  // The second click picks what is already picked: it changes nothing and makes no tone, hence the
  // single 1700 below.
  await page.click('#segmented [data-value="Off"]');
  expect(await picked()).toEqual(['Off']);
  expect(await heard()).toEqual([1700]);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  expect(await picked()).toEqual(['-16']);
});

test('nothing moves for those who ask for less motion', async () => {
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  const moving = await page.evaluate(() => {
    // What began before may still be on its way.
    for (const animation of document.getAnimations()) animation.finish();
    const key = document.querySelector('#key');
    for (const name of ['fw-pop', 'fw-flash', 'fw-drop', 'fw-refuse'] as const) {
      globalThis.Faywick?.restart(key, name);
    }
    globalThis.Faywick?.powerOn();
    // The test before left '-16' picked, so this click really changes the choice.
    document.querySelector<HTMLElement>('#segmented [data-value="-14"]')?.click();
    // This list holds CSS transitions as well as animations, so a sliding choice would be counted
    // too.
    return document.getAnimations().length;
  });
  expect(moving).toBe(0);
});

test('the page has said nothing on its console', () => {
  expect(sample.errors).toEqual([]);
});
