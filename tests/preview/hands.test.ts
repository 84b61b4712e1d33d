/*
 * Works the preview with a real mouse and keyboard and reads the outcome from the store and the
 * page. The tests share one program, and before each of them a fresh project is loaded and the
 * playhead set to 1 s, where the film is alone in the picture. Distances are given in canvas
 * pixels from the middle of the frame and turned into window pixels by scale, which is measured
 * anew each time. Modes, held keys and a replaced clock are not part of the project, so a test
 * that changes them puts them back.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type {} from '#window/bridge';
import { aClip, anAsset, aProject } from '../support/documents';
import { drag, type Point, placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';

let program: RunningProgram;
let page: Page;
/** Window pixels for each canvas pixel. */
let scale: number;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
  // A fixed size, as some tests move the pointer to plain window places such as 900, 600, which
  // must lie outside the preview.
  await page.setViewport({ width: 1680, height: 950 });
});

afterAll(() => program.stop());

/** A film with its sound from 0 to 10 s, and above it a rectangle from 5 to 10 s. */
beforeEach(async () => {
  const shape = { kind: 'rect', boxW: 400, boxH: 200 };
  const project = aProject([
    aClip({ id: 'film' }),
    aClip({ id: 'box', assetId: 'shape', timelineStartSec: 5, sourceOutSec: 5, shape: shape as never }),
  ]);
  // Video tracks are listed from the top down. The film goes on the lower one and the box above
  // it, or the film would hide the box.
  const [top, below] = project.tracks.filter(({ kind }) => kind === 'video');
  project.clips.forEach((clip, at) => {
    clip.trackId = (at === 0 ? below?.id : top?.id) ?? '';
  });
  project.assets.push(anAsset({ id: 'shape', kind: 'image', hasAudio: false, shape: 'rect' }));
  await page.evaluate((text) => {
    vellocDebug.store.loadProject(JSON.parse(text), null);
    vellocDebug.store.setPlayhead(1);
  }, JSON.stringify(project));
  const frame = await (await page.waitForSelector('.preview-frame'))?.boundingBox();
  // The canvas is 1080 pixels wide. This is measured after loading, because the frame's size in
  // the window follows from the shape of the canvas, which one of the tests changes.
  scale = (frame?.width ?? 0) / 1080;
});

const placement = (clipId = 'film') =>
  page.evaluate((id) => {
    const clip = vellocDebug.store.project.clips.find((one) => one.id === id);
    const { x, y, scale: size } = clip?.transform ?? { x: 0, y: 0, scale: 0 };
    // The mouse moves in window pixels, so places come out with small fractions; places are
    // rounded to whole pixels and the scale to four decimals.
    return [Math.round(x), Math.round(y), Math.round(size * 1e4) / 1e4];
  }, clipId);
const undoSteps = () => page.evaluate(() => vellocDebug.store.history.undoStack.length);
const guides = () => page.evaluate(() => vellocDebug.store.project.guides.map(({ at }) => at));
const said = () => page.$eval('#footer-status', (line) => line.textContent);
/** A place on the canvas, in its own pixels from its middle. */
const onCanvas = async (x: number, y: number): Promise<Point> => {
  // Without further arguments placeIn gives the middle of an element, which is where the canvas
  // places here are counted from.
  const middle = await placeIn(page, '.preview-frame');
  return { x: middle.x + x * scale, y: middle.y + y * scale };
};
const dragOnCanvas = async (from: readonly [number, number], to: readonly [number, number]) =>
  drag(page, await onCanvas(...from), await onCanvas(...to));

test('a drag anywhere in the frame moves the picture, as one step that Escape takes back', async () => {
  const press = await onCanvas(-400, -800);
  await page.mouse.click(press.x, press.y);
  // Press and release in one place select the clip but move nothing, and leave no step to undo.
  expect([await placement(), await undoSteps()]).toEqual([[0, 0, 1], 0]);
  expect(await page.evaluate(() => vellocDebug.store.selectedClipIds)).toEqual(['film']);

  await dragOnCanvas([-400, -800], [-300, -600]);
  expect([await placement(), await undoSteps()]).toEqual([[100, 200, 1], 1]);

  const from = await onCanvas(0, 0);
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // The drag is under way when Escape comes. Letting go of the button afterwards must neither
  // bring the move back nor add a step.
  await page.mouse.move(from.x + 50, from.y, { steps: 3 });
  await page.keyboard.press('Escape');
  await page.mouse.up();
  expect([await placement(), await undoSteps()]).toEqual([[100, 200, 1], 1]);
});

test('while an event is set the picture shows where it ends up, until the playhead moves on, the clip is let go or it is undone', async () => {
  // Where the film's left edge is in the window, so what is seen is measured and not what the
  // store holds.
  const left = () =>
    page.$eval('.preview-layer video', (film) => Math.round(film.getBoundingClientRect().left));
  const before = await left();
  await page.keyboard.press('KeyE');
  await dragOnCanvas([0, 0], [200, 0]);
  // 200 canvas pixels, turned into window pixels.
  const moved = before + 200 * scale;
  expect(Math.abs((await left()) - moved)).toBeLessThan(2);
  await page.keyboard.press('ArrowRight');
  // One frame on, the picture shows its real place at that moment, and the event has moved it by
  // less than 20 of its 200 pixels.
  expect((await left()) - before).toBeLessThan(20 * scale);
  await page.keyboard.press('ArrowLeft');
  // Back on the event's first frame the picture is where it was before the event. Showing the end
  // does not come back by itself.
  expect(await left()).toBe(before);
  await dragOnCanvas([0, 0], [-100, 0]);
  // The event ended at 200, so a drag by -100 leaves it at 100, still to the right of the start.
  // The picture shows the end again because the event is being set.
  expect(await left()).toBeGreaterThan(before);
  await page.evaluate(() => vellocDebug.store.undo());
  expect(await left()).toBe(before);
  await dragOnCanvas([0, 0], [-100, 0]);
  expect(await left()).toBeGreaterThan(before);
  await page.keyboard.press('Escape');
  expect(await left()).toBe(before);
});

test('a light stays in sight while an event of it is set that lasts until it has faded out', async () => {
  await page.evaluate(
    (clip, asset) => {
      const { store } = vellocDebug;
      // The function given to edit returns whether it changed something. push gives the new
      // length, which is above 0.
      store.edit(() => {
        store.project.assets.push(asset);
        return store.project.clips.push(clip) > 0;
      });
      store.setPlayhead(2);
      store.changeView({ selectedClipIds: [clip.id] });
    },
    aClip({ id: 'light', assetId: 'light', sourceOutSec: 4, highlight: { color: '#ff0000' } as never }),
    anAsset({ id: 'light', kind: 'image', hasAudio: false, highlight: true }),
  );
  const redPixels = () =>
    page.$eval('.drawn-layer', (surface) => {
      const { width, height } = surface as HTMLCanvasElement;
      const { data } =
        (surface as HTMLCanvasElement).getContext('2d')?.getImageData(0, 0, width, height) ?? {};
      // There are four bytes to a pixel, and the first is its red. It counts if it is strong while
      // the green after it is weak, so white or grey pixels do not count.
      return data?.filter((red, at) => at % 4 === 0 && red > 200 && (data[at + 1] as number) < 100).length;
    });
  expect(await redPixels()).toBeGreaterThan(100);
  await page.keyboard.press('KeyE');
  await page.evaluate(() =>
    vellocDebug.store.edit(() => {
      const event = vellocDebug.store.project.clips.find(({ id }) => id === 'light')?.events[0];
      // The event starts at 2 s and now lasts 2 s, up to the end of the clip, where the light has
      // faded out. Showing its end as it really looks would leave nothing to see.
      return Boolean(event && Object.assign(event, { durSec: 2, x: 50 }));
    }),
  );
  expect(await redPixels()).toBeGreaterThan(100);
});

test('with Shift the picture snaps to the guides, which light up, unless they are hidden', async () => {
  await page.evaluate(() =>
    vellocDebug.store.editGuides((list) => list.push({ id: 'g', axis: 'v', at: 0.75 }) > 0),
  );
  const from = await onCanvas(0, 0);
  const dragTo = async (x: number) => {
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(from.x + x * scale, from.y, { steps: 4 });
    // Counted while the button is still down, as the guide lights up during the drag.
    const lit = await page.$$eval('.guide.is-lit', (lines) => lines.length);
    await page.mouse.up();
    return lit;
  };
  await page.keyboard.down('Shift');
  // The guide is at 0.75 of the width, which is 810 pixels, or 270 from the middle. A drag by 260
  // comes near enough to be drawn to it.
  expect([await dragTo(260), await placement()]).toEqual([1, [270, 0, 1]]);
  await page.keyboard.up('Shift');
  // Puts the film back in the middle, so that the second drag starts from the same place as the
  // first.
  await page.evaluate(() => vellocDebug.store.undo());

  await page.keyboard.press('ControlLeft');
  await page.keyboard.down('Control');
  await page.keyboard.press('Semicolon');
  await page.keyboard.up('Control');
  expect(await said()).toBe('Guides hidden. They are kept; show them again any time.');
  await page.keyboard.down('Shift');
  // The same drag with hidden guides lights none and ends at the 260 it was moved by.
  expect([await dragTo(260), await placement()]).toEqual([0, [260, 0, 1]]);
  await page.keyboard.up('Shift');
  // Shows the guides again for the tests that follow in the same program.
  await page.click('[aria-label="Show Guides"]');
});

test('quick wheel notches scale about the pointer in one step, sideways ones do nothing', async () => {
  const at = await onCanvas(100, 0);
  // They are quick on a busy machine, too.
  await page.evaluate(() => Object.assign(vellocDebug.store, { nowMs: () => 0 }));
  await page.mouse.move(at.x, at.y);
  // A sideways notch comes first; had it any effect, the numbers below would be off.
  await page.mouse.wheel({ deltaX: 100 });
  await page.mouse.wheel({ deltaY: -100 });
  // One notch scales by 1.05. The point under the pointer, 100 from the middle, has to stay where
  // it is: 100 - 1.05 * 100 = -5.
  await expect.poll(placement).toEqual([-5, 0, 1.05]);
  for (let notch = 0; notch < 4; notch += 1) await page.mouse.wheel({ deltaY: -100 });
  // Five notches in all: 1.05 to the fifth power is 1.2763.
  await expect.poll(async () => (await placement())[2]).toBe(1.2763);
  // The store's clock stands still, so no time passes between the notches and they join into one
  // step.
  expect(await undoSteps()).toBe(1);
  // Gives the store a running clock again, or later edits would seem to happen at the same moment
  // too.
  await page.evaluate(() => Object.assign(vellocDebug.store, { nowMs: Date.now }));
});

test('a notch that changes nothing does not make the next one join an earlier edit', async () => {
  await page.evaluate(() => {
    vellocDebug.store.selectClip('film');
    vellocDebug.store.setScaleForSelected(10);
  });
  const at = await onCanvas(0, 0);
  await page.mouse.move(at.x, at.y);
  await page.mouse.wheel({ deltaY: -100 });
  await page.mouse.wheel({ deltaY: 100 });
  // 10 is the largest scale, so the first notch changes nothing and the second gives 10 / 1.05.
  await expect.poll(async () => (await placement())[2]).toBe(9.5238);
  await page.evaluate(() => vellocDebug.store.undo());
  // The undo has to stop at 10. Had the notch joined the edit that set the scale, it would lead
  // back to 1.
  expect(await placement()).toEqual([0, 0, 10]);
});

test('the edges of a selected rectangle size it, its inside moves it', async () => {
  const size = () =>
    page.evaluate(() => {
      const shape = vellocDebug.store.project.clips.find(({ id }) => id === 'box')?.shape;
      return [shape?.boxW, shape?.boxH];
    });
  await page.evaluate(() => {
    vellocDebug.store.setPlayhead(6);
    vellocDebug.store.selectClip('box');
  });
  // The box is 400 wide, so its right edge lies 200 from the middle.
  const edge = await onCanvas(200, 0);
  await page.mouse.move(edge.x, edge.y);
  expect(await page.$eval('.preview-frame', (frame) => getComputedStyle(frame).cursor)).toBe('ew-resize');
  await dragOnCanvas([200, 0], [250, 0]);
  // The edge moves by 50 and the opposite one moves as far the other way, so the width grows by
  // 100 and the middle stays.
  expect([await size(), await placement('box')]).toEqual([
    [500, 200],
    [0, 0, 1],
  ]);
  // Starts 100 from the middle, well inside the edge at 250, so the box moves and keeps its size.
  await dragOnCanvas([100, 0], [150, 0]);
  expect([await size(), await placement('box')]).toEqual([
    [500, 200],
    [50, 0, 1],
  ]);
  expect(await undoSteps()).toBe(2);
});

test('while guides are edited they follow the pointer and go when let go outside or clicked with Ctrl', async () => {
  for (const name of ['Horizontal', 'Vertical']) await page.click(`[aria-label="Add ${name} Guide"]`);
  expect(await guides()).toEqual([0.5, 0.5]);
  // Takes hold at -300 to stay clear of the upright guide in the middle. 480 of 1920 pixels down
  // from 0.5 gives 0.75.
  await dragOnCanvas([-300, 0], [-300, 480]);
  expect((await guides())[0]).toBeCloseTo(0.75, 2);
  // The drag went across the film, which must not move while guides are edited.
  expect(await placement()).toEqual([0, 0, 1]);

  // Ends 11 window pixels below the frame; dividing by scale undoes what onCanvas multiplies. That
  // near to the edge the guide is kept and stops at 1.
  await dragOnCanvas([-300, 480], [-300, 1920 / 2 + 11 / scale]);
  expect((await guides())[0]).toBe(1);
  await page.keyboard.down('Control');
  // A place on the upright guide, away from the level one, so the click can remove just that one.
  const upright = await onCanvas(0, 300);
  await page.mouse.click(upright.x, upright.y);
  await page.keyboard.up('Control');
  await expect.poll(guides).toEqual([1]);

  // Starts 2 canvas pixels inside the lower edge, near enough to catch the guide that lies on it.
  // At 15 window pixels outside it counts as let go and is removed, where 11 still kept it.
  await dragOnCanvas([-300, 958], [-300, 1920 / 2 + 15 / scale]);
  expect(await said()).toBe('Removed the guide.');
  await expect.poll(guides).toEqual([]);
  await page.click('[aria-label="Clear Guides"]');
  expect(await said()).toBe('Clear Guides: there are no guides.');
  // Leaves the editing of guides, so that the next test's drag does not start in that mode.
  await page.click('[aria-label="Edit Guides"]');
});

test('the keys over the preview come with the pointer, make way for a drag and stay while a list is open', async () => {
  const isShown = () => page.$eval('.overlay-keys', (keys) => keys.classList.contains('is-shown'));
  const middle = await placeIn(page, '.preview-frame');
  await page.mouse.move(900, 600);
  // The keys may take a moment to go once the pointer has left, hence the poll; coming back they
  // must be there at once.
  await expect.poll(isShown).toBe(false);
  await page.mouse.move(middle.x, middle.y);
  expect(await isShown()).toBe(true);
  await page.mouse.down();
  await page.mouse.move(middle.x, middle.y - 50);
  expect(await isShown()).toBe(false);
  await page.mouse.up();
  await page.mouse.move(middle.x, middle.y);
  expect(await isShown()).toBe(true);
  await page.click('.overlay-keys .fw-idrop');
  await page.mouse.move(900, 600);
  // The pointer is outside again, but the open list belongs to the keys and would vanish along
  // with them.
  expect(await isShown()).toBe(true);
  await page.click('.fw-menu.is-open [aria-checked="false"]');
  // The choice that was not ticked turns the upright canvas into a wide one. With the list closed
  // nothing holds the keys any longer, so they go.
  expect(await page.evaluate(() => vellocDebug.store.project.canvas.width)).toBe(1920);
  await expect.poll(isShown).toBe(false);
});

test('the deck shows the time, whether it plays and what happens at the end, whoever changes it', async () => {
  const time = () => page.$eval('.fw-readout--timecode', (readout) => readout.textContent);
  const picked = () =>
    page.$eval(
      '[aria-label="At the End"] [aria-pressed="true"]',
      (key) => (key as HTMLElement).dataset.value,
    );
  await page.evaluate(() => vellocDebug.store.setPlayhead(9.5));
  // Half a second is 15 frames at 30 frames a second.
  expect(await time()).toBe('00:00:09:15');
  await page.click('[aria-label="Next Frame"]');
  expect(await time()).toBe('00:00:09:16');

  await page.click('[aria-label="At the End"] [data-value="normal"]');
  expect(await said()).toBe('Normal: playing stops at the end; play again starts from the start.');
  await page.click('#transport [aria-label="Playback"]');
  // The readout has to be seen running before the wait for it to stop, or that second wait would
  // be over before playing began. Less than half a second is left to play.
  await page.waitForSelector('.fw-readout--timecode.is-live');
  await page.waitForSelector('.fw-readout--timecode:not(.is-live)');
  expect(await time()).toBe('00:00:10:00');
  expect(await page.$eval('#transport [aria-label="Playback"]', (key) => key.ariaPressed)).toBe('false');

  // Loading a project sets the choice back to auto, and the deck has to show that although none of
  // its keys was pressed.
  await page.evaluate(() => vellocDebug.store.loadProject(vellocDebug.store.project, null));
  expect(await picked()).toBe('auto');
  // The film's file is missing.
  expect(program.errors.filter((error) => !error.includes('/media/'))).toEqual([]);
});
