/*
 * Drags, resizes and scales the window of a running program and measures the regions on screen, to
 * pin down how the layout shares out its room. One program serves all the tests at 1680 by 950
 * pixels, and the exact sizes expected hold only for that viewport, so a test that changes it sets
 * it back. Before each test the scale, the canvas preset and the panel sizes return to their
 * defaults. The later tests turn to the settings page and to the keys on the deck, and one starts
 * a second program on the same data folder to see what is remembered.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type {} from '#window/bridge';
import { aClip, anEvent, aProject } from '../support/documents';
import { drag, landed, type Point, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

let program: RunningProgram;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
  await page.setViewport({ width: 1680, height: 950 });
});

afterAll(() => program.stop());

beforeEach(async () => {
  // The scale and the tall layout are set first, so that the double-clicks below reset the sizes
  // of that layout.
  await page.evaluate(() => {
    velloc.setUiScale(1);
    vellocDebug.store.setCanvasPreset('portrait_1080p');
  });
  // A double-click on a border brings back its default. Without it, a drag in one test would shift
  // the numbers of the next.
  for (const edge of ['bin', 'preview', 'deckTop']) await page.click(`.splitter--${edge}`, { count: 2 });
});

/** The sizes of the regions on screen, in whole pixels. */
const sizes = (of = page) =>
  of.evaluate(() => {
    // A region that does not exist measures 0 and does not throw, so a failed comparison still
    // shows all the sizes.
    const box = (id: string) => document.querySelector(id)?.getBoundingClientRect() ?? new DOMRect();
    return {
      bin: Math.round(box('#media-bin').width),
      preview: Math.round(box('#preview').width),
      top: Math.round(box('#inspector').height),
      inspector: Math.round(box('#inspector').width),
    };
  });

/**
 * The starting point is measured anew at each call, so drags in a row add up from wherever the
 * border stands now.
 */
async function dragBy(selector: string, { x = 0, y = 0 }: Partial<Point>, grab?: Point): Promise<void> {
  const from = await placeIn(page, selector, grab);
  await drag(page, from, { x: from.x + x, y: from.y + y });
}

/** Holds the scale still before letting go, so that it stays there. */
async function turn(ruler: string, x: number): Promise<void> {
  // Waits before measuring, since the ruler's place is read only once and the pointer then goes by
  // it.
  await landed(page);
  const from = await placeIn(page, ruler);
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + x, from.y);
  await new Promise((resolve) => setTimeout(resolve, 150));
  await page.mouse.up();
}

const said = () => page.$eval('#footer-status', (line) => line.textContent);

test('borders follow the pointer at any interface size, stop at their limits and spring back', async () => {
  const before = await sizes();
  expect(before).toMatchObject({ bin: 200, preview: 516, top: 346 });
  await dragBy('.splitter--bin', { x: 100 });
  await dragBy('.splitter--preview', { x: -60 });
  await dragBy('.splitter--deckBottom', { y: 50 });
  // Each border has moved by just what the pointer did: 200 + 100, 516 - 60 and 346 + 50.
  expect(await sizes()).toMatchObject({ bin: 300, preview: 456, top: 396 });

  // Far more than there is room for. The bin stops growing when the inspector is down to 320.
  await dragBy('.splitter--bin', { x: 2000 });
  expect(await sizes()).toMatchObject({ inspector: 320 });
  await page.click('.splitter--bin', { count: 2 });
  await page.click('.splitter--preview', { count: 2 });
  expect(await sizes()).toMatchObject({ bin: 200, preview: 516 });

  await page.evaluate(() => velloc.setUiScale(1.5));
  await dragBy('.splitter--bin', { x: 90 });
  // At 1.5 the default bin of 200 takes 300 pixels on screen, and the pointer adds its 90
  // unscaled. Were the 90 scaled as well, the bin would come to 435.
  expect(await sizes()).toMatchObject({ bin: 390 });
});

test.each([
  [1680, 950],
  [1366, 700],
])(
  'what is worked with is in sight without scrolling at %d x %d, and so is the film',
  async (width, height) => {
    const film = aClip();
    const sound = aClip({ trackId: 'a1' });
    // A control of no height is hidden and does not count. Otherwise its lower edge has to lie
    // within the inspector, which is what makes scrolling needless.
    const isInSight = (selector: string) =>
      page.$eval(selector, (control) => {
        const { bottom, height: tall } = control.getBoundingClientRect();
        return (
          tall > 0 && bottom <= (document.querySelector('#inspector')?.getBoundingClientRect().bottom ?? 0)
        );
      });
    await page.setViewport({ width, height });
    await page.evaluate(
      (project, id) => {
        vellocDebug.store.loadProject(project, null);
        vellocDebug.store.selectClip(id);
      },
      aProject([film, sound]),
      film.id,
    );
    for (const control of ['position', 'scale', 'speed']) {
      await expect.poll(() => isInSight(`.${control}-control`)).toBe(true);
    }
    // Selecting the sound brings up other controls than the film has, so its noise ruler is
    // checked by itself.
    await page.evaluate((id) => vellocDebug.store.selectClip(id), sound.id);
    await expect.poll(() => isInSight('.noise .ruler-row')).toBe(true);
    await page.click('[aria-label="Video 1"] [aria-label^="Color Grade"]');
    await expect.poll(() => isInSight('.wheels')).toBe(true);
    await page.click('#media-bin [aria-label="New Title"]');
    await expect.poll(() => isInSight('.position-control__well')).toBe(true);
    await page.click('#media-bin [aria-label="New Highlight"]');
    await page.click('#media-bin [aria-label="New Rectangle"]');
    // The new row for shapes takes height on the timeline. Waiting for it makes the measurement
    // below cover the crowded state, in which the film's row must still end above the footer.
    await page.waitForSelector('[aria-label="Shapes"]');
    const filmBottom = await page.$eval(
      '[aria-label="Video 1"]',
      (row) => row.getBoundingClientRect().bottom,
    );
    expect(filmBottom).toBeLessThan(await page.$eval('#footer', (line) => line.getBoundingClientRect().top));
    // The style sheet lays the window out before the program does.
    const { top } = await sizes();
    // With the inline value gone, the style sheet's own height applies. It has to give the same
    // result, or the panels would jump once the program sets its value.
    await page.evaluate(() => document.getElementById('app')?.style.removeProperty('--top-h'));
    expect(await sizes()).toMatchObject({ top });
    // The setup before each test leaves the viewport alone, so it is put back here.
    await page.setViewport({ width: 1680, height: 950 });
  },
);

test('on a large screen no clip leaves a third of its panel empty, in either layout', async () => {
  const film = aClip();
  const sound = aClip({ trackId: 'a1' });
  await page.evaluate((project) => vellocDebug.store.loadProject(project, null), aProject([film, sound]));
  await page.setViewport({ width: 2560, height: 1440 });
  for (const name of ['New Title', 'New Highlight', 'New Rectangle']) {
    await page.click(`#media-bin [aria-label="${name}"]`);
  }
  // The film, the sound and the three new clips. Going on sooner could leave a late clip out of
  // the loop below.
  await page.waitForFunction('vellocDebug.store.project.clips.length === 5');
  /** The share of the panel in sight that is empty; the gaps between its columns count as filled. */
  const emptyShare = () =>
    page.$eval('.inspector__clip', (panel) => {
      const { clientWidth, clientHeight } = panel;
      const taken = [...panel.children].map((column) => {
        const { offsetTop, offsetWidth, offsetHeight } = column as HTMLElement;
        // The 16 is the gap under a column. The part below the panel's edge is cut off, because
        // only what is in sight counts.
        const inSight = Math.min(offsetHeight + 16, clientHeight - offsetTop);
        // A hidden column counts as nothing, not even its gap of 20, and one that starts below the
        // edge must not count as less than nothing. In a panel of 1000 by 500, a column of 480 by
        // 300 at the top fills 500 x 316, which leaves a share of about 0.68 empty.
        return offsetWidth === 0 ? 0 : (offsetWidth + 20) * Math.max(0, inSight);
      });
      return 1 - taken.reduce((sum, area) => sum + area, 0) / (clientWidth * clientHeight);
    });
  for (const preset of ['portrait_1080p', 'landscape_1080p'] as const) {
    await page.evaluate((canvas) => vellocDebug.store.setCanvasPreset(canvas), preset);
    for (const id of await page.evaluate(() => vellocDebug.store.project.clips.map((clip) => clip.id))) {
      await page.evaluate((clipId) => vellocDebug.store.selectClip(clipId), id);
      // Polled because the panel is rebuilt after the selection changes. The message names the
      // clip and the preset, which the bare number would not tell.
      await expect.poll(emptyShare, { message: `${id} in ${preset}` }).toBeLessThan(1 / 3);
    }
  }
  await page.setViewport({ width: 1680, height: 950 });
});

test('what a press adds to the side panel moves only what is under it', async () => {
  const photo = aClip({ assetId: 'photo' });
  await page.evaluate((project) => vellocDebug.store.loadProject(project, null), aProject([photo]));
  await page.evaluate((id) => vellocDebug.store.selectClip(id), photo.id);
  // Only the left edges are compared: columns may grow downwards, but none may move sideways.
  const columns = () =>
    page.$$eval('.inspector__clip > *', (all) => all.map((column) => (column as HTMLElement).offsetLeft));
  const before = await columns();
  await page.click('.inspector__clip [aria-label="Pulse"]');
  await page.waitForSelector('.inspector__clip ::-p-text(Pulse)', { visible: true });
  expect(await columns()).toEqual(before);
});

test('sizes that a small window has no room for come back with the room', async () => {
  await dragBy('.splitter--bin', { x: 300 });
  await dragBy('.splitter--deckBottom', { y: 300 });
  // The sizes as the user dragged them, which the small window cannot show in full.
  const wanted = await sizes();
  await page.setViewport({ width: 1100, height: 700 });
  await expect.poll(sizes).toMatchObject({ inspector: 320 });
  // Scaling up and back makes the program fit its panels twice more while room is short. The
  // fitted sizes must not replace the wanted ones.
  await page.evaluate(() => velloc.setUiScale(2));
  await page.evaluate(() => velloc.setUiScale(1));
  await page.setViewport({ width: 1680, height: 950 });
  await expect.poll(sizes).toEqual(wanted);
});

test('an empty place on the deck drags it, a key on it does not', async () => {
  // Grabs the deck at 0.7 of its width and half its height, where there is no key.
  await dragBy('#deck', { y: 40 }, { x: 0.7, y: 0.5 });
  await dragBy('#toolbar .fw-ikey', { y: 40 });
  // 346 + 40 from the first drag alone; had the key dragged the deck too, it would be 426.
  expect(await sizes()).toMatchObject({ top: 386 });
});

test('the wide layout has a height of its own, and the preview may stand on the right in the tall one', async () => {
  await page.evaluate(() => vellocDebug.store.setCanvasPreset('landscape_1080p'));
  await dragBy('.splitter--deckTop', { y: -100 });
  expect(await sizes()).toMatchObject({ top: 380, preview: 657 });
  await page.evaluate(() => vellocDebug.store.setCanvasPreset('portrait_1080p'));
  // The drag in the wide layout has left the tall one at its defaults, so each layout keeps its
  // own height.
  expect(await sizes()).toMatchObject({ top: 346, preview: 516 });

  await page.click('#menubar ::-p-text(View)');
  await page.click('::-p-text(Preview on the Right)');
  await dragBy('.splitter--preview', { x: 60 });
  // On the right the same border works the other way round: 60 pixels to the right make the
  // preview narrower, 516 - 60. The setup before each test does not switch the side back.
  expect(await sizes()).toMatchObject({ preview: 456 });
  expect(await page.$eval('#preview', (preview) => preview.getBoundingClientRect().right)).toBe(1680);

  // A second program on the same data folder, while the first still runs, must find the side and
  // the sizes already stored. It is stopped when the test's scope ends.
  await using next = await startProgram({ VELLOC_DATA_DIR: program.dataFolder });
  await next.page.setViewport({ width: 1680, height: 950 });
  await expect.poll(() => sizes(next.page)).toMatchObject({ bin: 200, preview: 456, top: 346 });
  expect(await next.page.$eval('#preview', (preview) => preview.getBoundingClientRect().right)).toBe(1680);
});

test('in the smallest window nothing is pushed out or covered, however large the interface', async () => {
  const room = () =>
    page.evaluate(() => {
      const box = (id: string) => document.querySelector(id)?.getBoundingClientRect() ?? new DOMRect();
      const [toolbar, transport, output] = [box('#toolbar'), box('#transport'), box('#deck-output')];
      // Matched by the start of its label, so that words after 'Play' do not matter.
      const playKey = box('#transport [aria-label^="Play"]');
      const guideKeys = box('.guide-keys');
      const [canvasKeys, frameKeys] = [box('.overlay-keys--left'), box('.overlay-keys--right')];
      // Each rule has a name of its own, so a failed comparison tells which one broke at which
      // preset and scale.
      return {
        inspector: box('#inspector').width >= 280,
        timeline: box('#timeline').height >= 180,
        deckInOrder: toolbar.right <= transport.left && transport.right <= output.left,
        deckKeysInRow: playKey.top >= box('#deck').top && playKey.bottom <= box('#deck').bottom,
        previewKeysApart: canvasKeys.right < frameKeys.left && canvasKeys.bottom <= guideKeys.top,
        previewKeysInside:
          guideKeys.left >= box('#preview').left && guideKeys.bottom <= box('#preview').bottom,
        everyPageInReach: box('.panel-modes').bottom <= box('#inspector').bottom,
        insideWindow: Math.max(output.right, box('#footer-status').right) <= innerWidth,
      };
    });
  await page.setViewport({ width: 1100, height: 700 });
  for (const preset of ['portrait_1080p', 'landscape_1080p'] as const) {
    for (const scale of [1, 1.5, 2]) {
      await page.evaluate(
        (canvas, factor) => {
          vellocDebug.store.setCanvasPreset(canvas);
          velloc.setUiScale(factor);
        },
        preset,
        scale,
      );
      // Six cases in all, two layouts at three scales. Polled because the regions settle only
      // after the scale has changed.
      await expect.poll(room, { message: `${preset} at ${scale}` }).toEqual({
        inspector: true,
        timeline: true,
        deckInOrder: true,
        deckKeysInRow: true,
        previewKeysApart: true,
        previewKeysInside: true,
        everyPageInReach: true,
        insideWindow: true,
      });
    }
  }
  await page.setViewport({ width: 1680, height: 950 });
});

test('only a drag that changes the inspector makes the views lay themselves out again', async () => {
  await page.evaluate(() => {
    Object.assign(globalThis, { resizes: 0 });
    // The listener sets a mark and does not count: however many resize events a drag sends, the
    // value is 1.
    window.addEventListener('resize', () => Object.assign(globalThis, { resizes: 1 }));
  });
  const resizes = () => page.evaluate('resizes');
  await dragBy('.splitter--deckTop', { y: 30 });
  expect(await resizes()).toBe(0);
  await dragBy('.splitter--bin', { x: 30 });
  // The wider bin takes its 30 pixels from the inspector, and that is what sends the event.
  expect(await resizes()).toBe(1);
});

test('a setting is turned or typed, refused below its least value, and follows its shortcut', async () => {
  await page.click('.panel-modes [data-value="settings"]');
  const ruler = '.setting-row:first-child .fw-ruler';
  const shown = () => page.$eval('.setting-row:first-child .fw-readout', (readout) => readout.textContent);
  // Turning to the left raises the value, here from 100 to 110.
  await turn(ruler, -20);
  await expect.poll(said).toBe('Interface Size: 110%.');
  // Control and 0 set the size back to 100. The readout has to follow although the change did not
  // come from its own ruler.
  await page.keyboard.down('Control');
  await page.keyboard.press('Digit0');
  await page.keyboard.up('Control');
  expect(await shown()).toBe('100');
  await turn(ruler, 150);
  await expect.poll(said).toBe('Interface Size: the smallest is 50%.');
  // The turn would have gone below 50. It is refused as a whole, so the value stays at 100 and
  // does not stop at 50.
  expect(await shown()).toBe('100');

  await page.focus('.setting-row [aria-label="Event Length"]');
  // The first Enter opens the field for typing and the second takes the value, which is rounded to
  // tenths: 3.26 becomes 3.3.
  await page.keyboard.press('Enter');
  await page.keyboard.type('3.26');
  await page.keyboard.press('Enter');
  expect(await said()).toBe('Event Length: 3.3s.');

  await page.click('[aria-label="Guide Keys: Top left"]');
  expect(await said()).toBe('Guide Keys: Top left.');
});

test('the keys on the deck show the state they switch, and Add Event tells what an edit would change', async () => {
  const isLit = (name: string) => page.$eval(`#deck [aria-label="${name}"]`, (key) => key.ariaPressed);
  await page.keyboard.press('KeyN');
  expect(await isLit('Snapping')).toBe('false');
  // The N key switched snapping off and the click switches it on again, so both ways are seen to
  // work on one state.
  await page.click('#deck [aria-label="Snapping"]');
  expect(await isLit('Snapping')).toBe('true');

  // The clip starts at 1 and its event lies 3.4 seconds into it, so the event stands at 4.4 on the
  // timeline. At 30 frames a second that reads 00:00:04:12.
  const clip = aClip({ timelineStartSec: 1, events: [anEvent(3.4, 1, { speed: 1.5 })] });
  await page.evaluate((project) => vellocDebug.store.loadProject(project, null), aProject([clip]));
  const now = async (sec: number) => {
    await page.evaluate((at) => vellocDebug.store.setPlayhead(at), sec);
    // Leaving the key first makes each hover a new one, so the tip is built for the playhead just
    // set.
    await page.mouse.move(0, 0);
    await page.hover('#deck [aria-label="Add Event"]');
    const tip = await page.waitForSelector('.fw-tip.is-shown .fw-tip__desc');
    // Without a part that begins with 'Now:' the split has no second piece and the result is
    // undefined, which is what is expected while no clip is selected.
    return tip?.evaluate((line) => line.textContent?.split(' Now: ')[1]);
  };
  expect(await now(6)).toBeUndefined();
  await page.evaluate((id) => vellocDebug.store.selectClip(id), clip.id);
  expect(await now(2)).toBe("Before the first event: edits change the clip's start.");
  expect(await now(6)).toBe('Edits change the event at 00:00:04:12 (speed to 1.5x).');
});
