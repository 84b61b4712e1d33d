/*
 * Tests the inspector's clip panel in a real page, through its rulers, typed numbers, keys and
 * transitions. A test opens a project by handing it to the page's store as JSON, acts through the
 * pointer or the keyboard, and then compares three things that must agree: the stored clip, the
 * number shown and the needle of the ruler. The number of undo steps tells whether a gesture
 * counted once, more often or not at all. The window is shared, so a test that changes its size or
 * scale has to put that back.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Clip, Project } from '#shared/types/project';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { drag, dragRuler, landed, placeIn } from '../support/gestures';
import { timelineForAll } from '../timeline/timelinePage';

const window = timelineForAll();
const { said, undoSteps } = window;

beforeEach(async () => {
  await window.run(`document.querySelector('#app').style.setProperty('--top-h', '600px')`);
});

/** Opens an edit of these clips and selects the first one. */
async function open(clips: Clip[], change: (project: Project) => void = () => {}): Promise<void> {
  const project = aProject(clips);
  change(project);
  // The clips travel as JSON, so the page works on copies. The objects in the tests keep their
  // first values and serve only for their ids.
  await window.run(`store.loadProject(${JSON.stringify(project)}, null)`);
  if (clips[0]) await select(clips[0]);
}

/**
 * Clears the selection first and then adds one clip after the other, so the first argument is also
 * the first one selected.
 */
const select = (...clips: Clip[]) =>
  window.run(
    `[store.selectClip(null), ...${JSON.stringify(clips)}.map(({ id }) => store.selectClip(id, true))]`,
  );
/**
 * Fetches the clip from the store as it is now. It has to be called again after each change.
 */
const clip = ({ id }: Clip) => window.run<Clip>(`store.project.clips.find(({ id }) => id === '${id}')`);
/**
 * The last part leaves out readouts that are hidden themselves or stand inside something hidden.
 */
const readout = (name: string) => `.editor-frame [aria-label="${name}"].fw-readout:not([hidden] *)`;
const shown = (name: string) => window.page.$eval(readout(name), ({ textContent }) => textContent);

async function press(name: string): Promise<void> {
  await landed(window.page);
  await window.page.click(`.editor-frame button[aria-label="${name}"]`);
}

/** The title and the line under it; without a clip what the panel says instead. */
const heading = () =>
  window.page.$$eval('.editor-frame :is(.strip-frame__title, .clip-name, .inspector__note)', (lines) =>
    lines.filter((line) => line.checkVisibility()).map((line) => line.textContent),
  );
const isShown = (selector: string) => window.page.$eval(selector, (element) => element.checkVisibility());

/**
 * Enter confirms, Escape gives up, and null leaves the entry open for a test that ends it in
 * another way.
 */
async function type(name: string, text: string, end = 'Enter' as 'Enter' | 'Escape' | null): Promise<void> {
  await window.page.click(readout(name));
  await window.page.keyboard.type(text);
  if (end) await window.page.keyboard.press(end);
}

/**
 * A detent is 10 px wide, and a drag to the left raises the value. The ruler can run on after it
 * is let go, so this waits until it is no longer live; reading earlier could catch a value on its
 * way.
 */
async function turn(control: 'speed' | 'scale', detents: number): Promise<void> {
  await dragRuler(window.page, `.${control}-control .fw-ruler`, -10 * detents);
  await window.page.waitForFunction(`!document.querySelector('.${control}-control .is-live')`);
}

/** The number at the needle, in detents from the left end. */
const needle = (control: 'speed' | 'scale') =>
  window.page.$eval(`.${control}-control .fw-ruler`, (ruler) => {
    // The scale slides under a needle in the middle. In a ruler 300 px wide with the scale shifted
    // by -50 px, the needle stands at (150 + 50) / 10 = 20 detents.
    const scale = ruler.querySelector<HTMLElement>('.fw-ruler__scale');
    const shiftPx = new DOMMatrix(getComputedStyle(scale as HTMLElement).transform).e;
    return Math.round((Math.round(ruler.clientWidth / 2) - shiftPx) / 10);
  });

test('a newly selected clip brings the panel forward, and nothing selected says what to do', async () => {
  const [movie, song] = [aClip(), aClip({ assetId: 'song', trackId: 'a1' })];
  await open([movie, song], ({ assets }) => {
    for (const asset of assets) asset.name = asset.path.slice('/media/'.length);
  });
  expect(await heading()).toEqual(['Selected Video', 'movie.mp4']);

  await window.page.click('#inspector [aria-label="Panel: Settings"]');
  // A moved playhead and a general notify leave the settings in front. Only the new selection
  // below brings the clip panel back.
  await window.run('store.setPlayhead(3)');
  await window.run('store.notify()');
  expect(await isShown('.editor-frame')).toBe(false);
  await select(song);
  expect(await heading()).toEqual(['Selected Audio', 'song.wav']);
  // A sound has a speed, but neither scale nor position.
  expect(await Promise.all(['.speed-control', '.scale-control', '.position-control'].map(isShown))).toEqual([
    true,
    false,
    false,
  ]);

  await select(movie, song);
  expect(await heading()).toEqual(['Selected Video', '2 clips selected']);
  await window.run('store.selectClip(null)');
  expect(await heading()).toEqual(['Selected Video', 'Click on a video in the timeline to select it.']);
});

test('what is set comes first, and the facts stand where there is room for them', async () => {
  const box = (selector: string) => placeIn(window.page, selector, { x: 0, y: 0 });
  await open([aClip()]);
  expect((await box('.speed-control')).x).toBeLessThan((await box('.clip-details')).x);

  // On a landscape canvas the facts stand below the controls instead of beside them.
  await open([aClip()], ({ canvas }) => Object.assign(canvas, { width: 1920, height: 1080 }));
  await window.drawn();
  const panel = await placeIn(window.page, '.editor-frame', { x: 0, y: 1 });
  const controls = await placeIn(window.page, '.speed-control', { x: 0, y: 1 });
  expect(controls.y).toBeLessThan(panel.y);
  expect((await box('.clip-details')).y).toBeGreaterThan(controls.y);
});

test('in a narrow panel no control of a clip is cut off at its side', async () => {
  const { page } = window;
  const usual = page.viewport();
  await page.setViewport({ width: 1366, height: 768 });
  await page.evaluate(() => velloc.setUiScale(2));
  await open([aClip()], ({ canvas }) => Object.assign(canvas, { width: 1920, height: 1080 }));
  // Gives the names of the controls that reach beyond the right edge, so a failure tells which
  // they are. It is polled because the layout follows the new size a little later.
  const cutOff = () =>
    page.$eval('.inspector__clip', (panel) => {
      const { right } = panel.getBoundingClientRect();
      const controls = [...panel.querySelectorAll<HTMLElement>('button, .fw-ruler')];
      return controls
        .filter((control) => control.checkVisibility() && control.getBoundingClientRect().right > right)
        .map(({ ariaLabel, className }) => ariaLabel ?? className);
    });
  await expect.poll(cutOff).toEqual([]);
  // The page lives on for the next tests, so both the scale and the size go back.
  await page.evaluate(() => velloc.setUiScale(1));
  await page.setViewport(usual);
});

// On a canvas of 1080x1920 the landscape video fits at 1080x607.5, and at 1.25 it is 759.375 high.
// Its top meets the canvas at (759.375 - 1920) / 2 = -580.3125. The vertical one is 2400 high and
// larger than the canvas, so its offset is positive: 480 / 2 = 240.
test.each([
  ['a vertical video', { width: 1080, height: 1920 }, { scale: 1.25, x: 0, y: 240 }],
  ['a landscape video', { width: 1920, height: 1080 }, { scale: 1.25, x: 0, y: -580.3125 }],
  ['a photo', { kind: 'image', width: 4000, height: 3000 } as const, { scale: 1.25, x: 0, y: -453.75 }],
])('%s is fitted, scaled and placed in three gestures', async (_name, file, place) => {
  const one = aClip({ assetId: 'one' });
  await open([one], ({ assets }) => assets.push(anAsset({ id: 'one', ...file })));
  const before = await undoSteps();
  await press('Fit: Fit');
  await turn('scale', 5);
  await press('Top left');
  const { transform } = await clip(one);
  expect(transform).toMatchObject({ fitMode: 'fit', scale: 1.25 });
  expect(transform.y).toBeCloseTo(place.y);
  // One step each for the fit, the ruler and the corner, however many values the ruler passed.
  expect(await undoSteps()).toBe(before + 3);
  expect(await shown('Scale')).toBe('125');
  // The readout rounds to whole pixels, while the clip keeps the fraction.
  expect(await shown('Position Y')).toBe(String(Math.round(place.y)));
});

test('ruler, typing and keys set the same speed; a refused one puts the needle back and says why', async () => {
  const movie = aClip();
  await open([movie]);
  const before = await undoSteps();
  // A detent is 0.05x here, so ten of them lead from 1x to 1.5x.
  await turn('speed', 10);
  expect(await undoSteps()).toBe(before + 1);
  expect((await clip(movie)).speed).toBe(1.5);

  // Forty detents down from 1.5x would pass zero. The speed is refused, and the needle returns to
  // 1.5 / 0.05 = 30.
  await turn('speed', -40);
  expect(await said()).toBe('Speed: 0x would never end. The slowest is 0.1x.');
  expect([await shown('Speed'), await needle('speed')]).toEqual(['1.5', 30]);

  await type('Speed', '0,125');
  expect((await clip(movie)).speed).toBeCloseTo(0.125, 2);
  await window.run('store.undo()');
  await type('Speed', '2,5');
  expect([(await clip(movie)).speed, await needle('speed')]).toEqual([2.5, 50]);
  // Typed values need not lie on a detent: 1.23 / 0.05 = 24.6, so the needle is nearest to 25.
  await type('Speed', '1.23');
  expect([await shown('Speed'), await needle('speed')]).toEqual(['1.23', 25]);
  for (const wrong of ['abc', '0.05', '31']) {
    await type('Speed', wrong);
    expect(await said()).toBe('Speed: type a value from 0.1x to 30x.');
  }
  await type('Speed', '7', 'Escape');
  expect(await shown('Speed')).toBe('1.23');

  // Without the pointer, and on with Tab from there.
  await window.page.keyboard.press('Shift');
  await window.page.focus(readout('Speed'));
  // The first Enter opens the entry and the second sets 2x. The focus then stays on the readout,
  // so Tab reaches the next control and Enter presses it, which gives 1x.
  for (const key of ['Enter', '2', 'Enter', 'Tab', 'Enter'] as const) await window.page.keyboard.press(key);
  expect((await clip(movie)).speed).toBe(1);
  // Takes back both steps made by keys, 2x and 1x, to be at 1.23 again.
  await window.run('store.undo(), store.undo()');

  await press('Speed 5x');
  expect([(await clip(movie)).speed, await shown('Speed'), await needle('speed')]).toEqual([5, '5', 100]);
  // The four steps are 1.5x, 2.5x, 1.23x and 5x. Refused values and the entry left with Escape
  // made none, and what was undone no longer counts.
  expect(await undoSteps()).toBe(before + 4);
  await window.run('store.undo()');
  expect([await shown('Speed'), await needle('speed')]).toEqual(['1.23', 25]);
});

test('a ruler that still runs out has its say before the next press or key, and none after an undo', async () => {
  const [one, two] = [aClip(), aClip({ timelineStartSec: 10 })];
  const scales = async () => [(await clip(one)).transform.scale, (await clip(two)).transform.scale];
  const ruler = '.scale-control .fw-ruler';
  // Lets go in motion and does not wait, unlike turn, so the ruler is still running when the next
  // action comes.
  const flick = async () => {
    const from = await placeIn(window.page, ruler);
    await drag(window.page, from, { x: from.x - 60, y: from.y });
  };
  await open([one, two]);
  // Adds a track and, with it, the first undo step. The flick below is the second.
  await window.run('store.addTrack("video")');
  await landed(window.page);

  await flick();
  const other = await window.place(12, 'v1', 0.3);
  await window.page.mouse.click(other.x, other.y);
  const [flicked = 0, untouched] = await scales();
  // The click selects the second clip while the ruler runs. The value has to go to the first clip,
  // where it began, and leave the second at 1.
  expect([flicked > 1, untouched, await undoSteps()]).toEqual([true, 1, 2]);

  await flick();
  await window.page.keyboard.down('Control');
  await window.page.keyboard.press('z');
  await window.page.keyboard.up('Control');
  // The second flick is first settled as a step of its own and then undone, which leaves the scale
  // of the first flick.
  expect([await scales(), await undoSteps()]).toEqual([[flicked, 1], 2]);

  // In the hand while the document is put back under it.
  const from = await placeIn(window.page, ruler);
  await window.page.mouse.move(from.x, from.y);
  await window.page.mouse.down();
  await window.page.mouse.move(from.x - 60, from.y, { steps: 3 });
  // Undoes the first flick while the pointer holds the ruler. The movement after it must not be
  // written over the restored scale.
  await window.run('store.undo()');
  await window.page.mouse.move(from.x - 90, from.y);
  await window.page.mouse.up();
  // Gives a ruler that might still run the time to do so.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  // Both flicks can still be redone. A late write by the ruler would have been a new change and
  // shown up here.
  expect([await scales(), await window.run('store.history.redoStack.length')]).toEqual([[1, 1], 2]);
  expect([await shown('Scale'), await needle('scale')]).toEqual(['100', 20]);
});

test('a speed that an event can not have is lowered, and the panel shows what it became', async () => {
  await open([aClip({ events: [anEvent(0, 1)] })]);
  await press('Speed 30x');
  expect(await said()).toBe('Speed: a clip with speed events goes up to 16x, so it is set to 16x.');
  // The needle follows the lowered speed, not the key that was pressed: 16 / 0.05 = 320.
  expect([await shown('Speed'), await needle('speed')]).toEqual(['16', 320]);
});

test('a scale beyond the ruler is typed, and the ruler takes the step of the settings', async () => {
  const movie = aClip();
  await open([movie]);
  await type('Scale', '900 %');
  // The ruler ends at 80 detents of 5 %, which is 400 %, so the needle stays at its end while the
  // readout tells the true 900.
  expect([(await clip(movie)).transform.scale, await shown('Scale'), await needle('scale')]).toEqual([
    9,
    '900',
    80,
  ]);
  await type('Scale', '1001');
  expect(await said()).toBe('Scale: type a percent from 5 to 1000.');
  // Percents keep one decimal, so 85.34 becomes 85.3, and 85.3 / 5 = 17.06 puts the needle at 17.
  await type('Scale', '85.34');
  expect([await shown('Scale'), await needle('scale')]).toEqual(['85.3', 17]);

  await window.page.click('#inspector [aria-label="Panel: Settings"]');
  // The row is found by its label, since the rulers of the settings share one class.
  const stepRow = '//*[@class="setting-row"][.//*[text()="Scale Step"]]';
  await dragRuler(window.page, `::-p-xpath(${stepRow}//*[@class="fw-ruler"])`, 100);
  await window.page.click('#inspector [aria-label="Panel: Video Editor"]');
  // The numbers on the scale are ten detents apart.
  await window.page.waitForFunction(
    '[...document.querySelectorAll(".scale-control .fw-ruler__num")].some(({ textContent }) => textContent % 50)',
  );
  // A new step changes the ruler alone. The scale that was set is not moved to the nearest new
  // detent.
  expect(await shown('Scale')).toBe('85.3');
  await press('Scale 100%');
  expect((await clip(movie)).transform.scale).toBe(1);
});

test('numbers are typed with the figures of other keyboards, too', async () => {
  const movie = aClip();
  await open([movie]);
  // Full-width, Persian and Arabic digits are read, as are their percent and decimal signs, and
  // the long vowel mark counts as a minus. The entries build on each other: the refused one
  // expects the 2.5 set just before it.
  const numbers = [
    ['Scale', '１２０％', '120'],
    ['Scale', '۹۰٫۵', '90.5'],
    ['Speed', '2。5', '2.5'],
    // Means nothing here, and changes nothing.
    ['Speed', '½', '2.5'],
    ['Position X', 'ー٤٠', '-40'],
  ] as const;
  for (const [name, typed, read] of numbers) {
    await type(name, typed);
    // The typed text stands on both sides, so that a failure names the entry it comes from.
    expect([typed, await shown(name)]).toEqual([typed, read]);
  }
});

test('a number that is typed for several clips counts for all, also where the first has it already', async () => {
  const at = (scale: number) => ({ fitMode: 'fill', x: 0, y: 0, scale, rotationDeg: 0, opacity: 1 }) as const;
  const clips = [aClip({ transform: at(0.5) }), aClip({ timelineStartSec: 10, transform: at(2) })];
  const scales = () => Promise.all(clips.map(async (one) => (await clip(one)).transform.scale));
  await open(clips);
  await select(...clips);
  // Enter on an empty entry leaves both scales as they were and makes no undo step.
  await type('Scale', '');
  expect([await scales(), await undoSteps()]).toEqual([[0.5, 2], 0]);
  // The first clip has 0.5 already, which must not end the matter: the second goes from 2 to 0.5,
  // and both together are one step.
  await type('Scale', '50');
  expect([await scales(), await undoSteps()]).toEqual([[0.5, 0.5], 1]);
});

test('typing X keeps the Y of every clip, and a press on another clip does not take the text along', async () => {
  const at = (x: number, y: number) =>
    ({ fitMode: 'fill', x, y, scale: 1, rotationDeg: 0, opacity: 1 }) as const;
  const [one, two] = [
    aClip({ transform: at(0, 40) }),
    aClip({ timelineStartSec: 10, transform: at(9, -300) }),
  ];
  await open([one, two]);
  await select(one, two);
  // With both signs present the dot groups thousands and the comma marks the decimals, so this is
  // -1200.5. The unit is ignored.
  await type('Position X', '-1.200,5 px');
  expect((await clip(one)).transform).toMatchObject({ x: -1200.5, y: 40 });
  expect((await clip(two)).transform).toMatchObject({ x: -1200.5, y: -300 });
  await type('Position Y', 'abc');
  expect(await said()).toBe('Position Y: type a number of pixels, for example -200.');

  await select(one);
  // The entry is left open, so the click on the other clip is what ends it. The 50 belongs to the
  // clip that was selected while typing.
  await type('Position X', '50', null);
  const place = await window.place(12, 'v1', 0.3);
  await window.page.mouse.click(place.x, place.y);
  expect(await window.run('store.selectedClipIds')).toEqual([two.id]);
  expect((await clip(one)).transform.x).toBe(50);
  expect((await clip(two)).transform.x).toBe(-1200.5);
});

test('with several clips a key is pressed when all agree, and each picture goes into its own corner', async () => {
  const [film, photo] = [aClip(), aClip({ assetId: 'photo', trackId: 'v2' })];
  Object.assign(photo.transform, { fitMode: 'fit', scale: 0.5 });
  await open([film, photo]);
  await select(film, photo);
  const pressed = () =>
    window.page.$$eval('.scale-control button[aria-pressed="true"]', (keys) =>
      keys.map(({ ariaLabel, textContent }) => ariaLabel ?? textContent),
    );
  // The two clips differ in both fit and scale, so no key speaks for both.
  expect(await pressed()).toEqual([]);
  await press('Bottom right');
  // The film fills the canvas and has no room to move. The photo at half size is 540 wide on 1080,
  // so its centre goes (1080 - 540) / 2 = 270 to the right.
  expect([(await clip(film)).transform.y, (await clip(photo)).transform.x]).toEqual([0, 270]);
  await press('Fit: Fill');
  // Fill also brings the photo back to a scale of 1, which is why the key for 100% is pressed
  // along with it.
  expect(await pressed()).toEqual(['Scale 100%', 'Fit: Fill']);
  expect((await clip(photo)).transform).toMatchObject({ fitMode: 'fill', scale: 1 });
});

test('while playing, the numbers change with the events and the panel is left alone in between', async () => {
  await open([aClip({ events: [anEvent(4, 1, { scale: 2, x: 30, speed: 3 })] })]);
  // Waits for the first drawing, so that its changes are not counted as writes.
  await window.drawn();
  await window.run(`(() => {
    globalThis.writes = 0;
    new MutationObserver((all) => { writes += all.length; }).observe(document.querySelector('.editor-frame'), {
      subtree: true, childList: true, attributeFilter: ['style', 'hidden', 'aria-pressed'],
    });
  })()`);
  // Moves the playhead the way playing does, with its own notice and not the general one, and
  // returns the number of changes to the panel since the last step. The count is read before it is
  // set back to 0.
  const step = async (sec: number) => {
    await window.run(`[store.playheadSec = ${sec}, store.notifyPlayhead()]`);
    await window.drawn();
    return window.run<number>('[writes, writes = 0][0]');
  };
  expect(await step(1)).toBe(0);
  expect(await step(3.9)).toBe(0);
  expect(await step(4.1)).toBeGreaterThan(0);
  // Just 0.1 s after the event begins, the panel shows its full values. At 6 s they still hold, so
  // nothing is written.
  expect([await shown('Scale'), await shown('Position X'), await shown('Speed')]).toEqual(['200', '30', '3']);
  expect(await step(6)).toBe(0);
});

test('the transition of a join shows on both of its clips, and each pick is one undo step', async () => {
  const [first, second] = [aClip(), aClip({ timelineStartSec: 10 })];
  await open([first, second]);
  const before = await undoSteps();
  await press('2 s');
  await press('Start: Fade To Black');
  // The length was pressed before the kind, and the fade takes it over.
  expect((await clip(first)).transitionIn).toEqual({ kind: 'fadeBlack', durationSec: 2 });

  await press('End: Cross Fade');
  // The transition between two clips is stored once, as the start of the second. The first shows
  // it as its end without holding a copy, so the two can not disagree.
  expect((await clip(second)).transitionIn).toEqual({ kind: 'crossfade', durationSec: 1 });
  expect((await clip(first)).transitionOut ?? null).toBeNull();
  await press('End: Cross Fade');
  expect(await undoSteps()).toBe(before + 3);

  const picked = () =>
    window.page.$$eval('.transitions [aria-pressed="true"]', (keys) => keys.map((key) => key.ariaLabel));
  expect(await picked()).toEqual(['Start: Fade To Black', '2 s', 'End: Cross Fade', '1 s']);
  await select(second);
  // Seen from the second clip, the same cross fade is its start, and its end has no transition.
  expect(await picked()).toEqual(['Start: Cross Fade', '1 s', 'End: Cut']);
  // Removed from the second clip's side, the transition is gone from the end of the first as well.
  await press('Start: Cut');
  await select(first);
  expect(await picked()).toEqual(['Start: Fade To Black', '2 s', 'End: Cut']);
});

test('Fit keys shorten the whole edit to just under their length', async () => {
  await open([aClip({ sourceOutSec: 60 }), aClip({ sourceOutSec: 30, timelineStartSec: 60 })]);
  // The edit lasts 60 + 30 = 90 s, which is below 130 already. Such a key only shortens and does
  // not stretch an edit to its length.
  await press('Fit 130s');
  expect(await said()).toBe('Fit 130: already fits. The edit is 90s, under 130s. Nothing changed.');
  await press('Fit 60s');
  expect(await said()).toBe('Fit 60: 90s -> 60s, everything 1.5x faster.');
  // 90 s at 1.5x would be exactly 60 s. The result stays one frame of 1/30 s below that.
  expect(await window.run('store.timelineDurationSec()')).toBeCloseTo(60 - 1 / 30);
  await window.run(`store.loadProject(${JSON.stringify(aProject())}, null)`);
});
