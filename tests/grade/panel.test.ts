/*
 * Drives the grade panel with pointer and key events, then checks the grade stored on a track
 * against what the panel shows or says. One page serves all the tests, and a fresh project with a
 * clip on two video tracks is opened before each, so grades and undo counts start from nothing.
 * State outside the project, such as the page's scale, is not reset by that and must be put back
 * by the test that changes it. A track whose amounts are all neutral again has no grade, which is
 * why several checks expect undefined.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { neutralGrade } from '#shared/types/grade';
import { aClip, aProject } from '../support/documents';
import { drag, dragRuler, placeIn } from '../support/gestures';
import { gradePageForAll } from './gradePage';

const window = gradePageForAll();

beforeEach(() => window.open(aProject([aClip(), aClip({ trackId: 'v2' })])));

/**
 * `$eval` throws when nothing matches, so a missing element fails the test instead of reading as
 * empty.
 */
const text = (selector: string) => window.page.$eval(selector, (element) => element.textContent);
const readout = (name: string) => text(`.grade-panel [aria-label="${name}"].fw-readout`);
const ruler = (name: string) => `.grade-panel .fw-ruler[aria-label="${name}"]`;

/**
 * Nothing clears the old amount here, so this relies on the click leaving it ready to be replaced:
 * 1.23 typed over 0.00 has to arrive as 1.23.
 */
async function type(name: string, typed: string): Promise<void> {
  await window.page.click(`.grade-panel [aria-label="${name}"].fw-readout`);
  await window.page.keyboard.type(typed);
  await window.page.keyboard.press('Enter');
}

test('a dragged ruler grades live, is one undo step, and an undo in the middle takes it out of the hand', async () => {
  const { mouse } = window.page;
  const from = await placeIn(window.page, ruler('Exposure'));
  await mouse.move(from.x, from.y);
  await mouse.down();
  // Forty pixels to the left give +0.20, so one pixel is worth 0.005. The button is still down
  // when the grade is read.
  await mouse.move(from.x - 40, from.y, { steps: 4 });
  await window.drawn();
  expect([(await window.grade())?.exposure, await readout('Exposure')]).toEqual([0.2, '+0.20']);
  // The undo comes while the button is held. Neither the 40 pixels that follow nor the release may
  // write the grade again.
  await window.run('store.undo()');
  await mouse.move(from.x - 80, from.y, { steps: 4 });
  await mouse.up();
  await window.drawn();
  expect([await window.grade(), await readout('Exposure')]).toEqual([undefined, '0.00']);

  const before = await window.undoSteps();
  await dragRuler(window.page, ruler('Exposure'), -100);
  // The ruler can still be live after the release, so the grade and the undo count are read only
  // once it has settled.
  await window.page.waitForFunction('!document.querySelector(".grade-panel .is-live")');
  expect([(await window.grade())?.exposure, await window.undoSteps()]).toEqual([0.5, before + 1]);
  // The same way back ends at 0, and the track then has no grade at all rather than one full of
  // zeros.
  await dragRuler(window.page, ruler('Exposure'), 100);
  await window.page.waitForFunction('!document.querySelector(".grade-panel .is-live")');
  expect(await window.grade()).toBeUndefined();
});

test('typed amounts go onto their steps; others are refused with the range', async () => {
  await type('Exposure', '1.23');
  expect([(await window.grade())?.exposure, await readout('Exposure')]).toEqual([1.25, '+1.25']);
  await type('Contrast', 'much');
  expect(await window.said()).toBe('Contrast: type a value from -100 to +100.');
  await type('Skin Protect', '150');
  expect(await window.said()).toBe('Skin Protect: type a value from 0 to 100.');
  // There is no look to mix in.
  await type('Intensity', '40');
  // The one step is the typed exposure. The two refused amounts and Intensity, which stays at 100,
  // made none.
  expect([await readout('Intensity'), await window.undoSteps()]).toEqual(['100', 1]);
});

test('a grade is switched off and on, copied to another track and reset', async () => {
  await window.press('Grade');
  expect(await window.said()).toBe('Grade: this track has no grade to switch. Move a ruler first.');
  await window.press('Paste Grade');
  expect(await window.said()).toMatch('nothing copied yet');
  await type('Saturation', '-40');
  await window.press('Grade');
  expect(await text('.grade-head .setting-note')).toBe('Grade off: this track shows as shot.');
  await window.press('Grade');
  expect(await window.said()).toBe('Video 1: grade on.');
  await window.press('Copy Grade');
  await window.press('Paste Grade');
  expect(await window.said()).toBe('Paste Grade: Video 1 already has that grade.');

  await window.openGrade('Video 2');
  await window.press('Paste Grade');
  expect(await window.said()).toBe('Video 2: grade pasted from Video 1.');
  expect([(await window.grade('v2'))?.saturation, await readout('Saturation')]).toEqual([-40, '-40']);
  await window.press('Reset Grade');
  // The reset reaches only the track whose panel is open; Video 1, where the grade was copied,
  // keeps its -40.
  expect([await window.grade('v2'), (await window.grade())?.saturation]).toEqual([undefined, -40]);
  await window.press('Close');
  expect(await text('.editor-frame .strip-frame__title')).toBe('Selected Video');
});

test('a camera is picked, and says so once', async () => {
  await window.press('Camera: Normal Video');
  await window.page.click('::-p-xpath(//button[.="Camera: Sony S-Log3"])');
  expect(await window.said()).toBe('Video 1: shot in Sony S-Log3, converted to normal video.');
  expect((await window.grade())?.camera).toBe('sony-slog3');
  await window.run('store.undo()');
  // The button's label names the current camera, so finding Normal Video again shows that the undo
  // reached the panel too.
  expect(await window.page.$('.grade-panel button[aria-label="Camera: Normal Video"]')).not.toBeNull();
});

test('a look is loaded, mixed in by half and removed; what is no look, or is gone, says so', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-looks-'));
  const [warm, letter] = [join(folder, 'Warm.cube'), join(folder, 'Letter.cube')];
  // A table of two entries: black stays black, and white loses a fifth of its blue.
  await writeFile(warm, `LUT_1D_SIZE 2\n0 0 0\n1 1 0.8\n`);
  await writeFile(letter, 'Dear Sir,\n');
  // The dialogs are answered in this order, so the first Load Look gets the letter and the second
  // the usable file.
  await window.program.dialogs.answer(letter, warm);
  await window.press('Load Look');
  await expect.poll(() => window.said()).toMatch(/^Load Look: Letter is not a LUT this can use: .+\.$/);
  await window.press('Load Look');
  await expect.poll(() => window.said()).toBe('Video 1: look Warm.');
  await type('Intensity', '50');
  expect((await window.grade())?.look).toEqual({ path: warm, name: 'Warm', intensity: 50 });
  await window.press('Remove Look');
  await window.press('Remove Look');
  expect(await window.said()).toBe('Remove Look: this track has no look.');
  await rm(folder, { recursive: true });

  const project = aProject([aClip()]);
  // The grade stores the look's path and name, so the panel can still name a look whose file is
  // not there.
  const look = { path: '/nowhere/Gone.cube', name: 'Gone', intensity: 100 };
  for (const track of project.tracks) if (track.id === 'v1') track.grade = { ...neutralGrade(), look };
  await window.open(project);
  await expect.poll(() => text('.grade-text.is-missing')).toBe('Gone (not found)');
});

test('a wheel is pushed half as far as the pointer goes, by keys too, and centred by a double click', async () => {
  const disc = '.grade-panel [aria-label="Lift Wheel"]';
  const lift = async () => (await window.grade())?.wheels.lift;
  await type('Lift', '12');
  // That has scrolled the panel down.
  await window.page.hover(disc);
  const from = await placeIn(window.page, disc);
  // 34 pixels push the wheel by 0.5, so 68 would take it from the centre to the rim.
  await drag(window.page, from, { x: from.x + 34, y: from.y });
  expect(await lift()).toEqual({ x: expect.closeTo(0.5), y: 0, level: 12 });
  // A drag adds to the push that is already there: 0.5 to the right and 400 / 68, about 5.9,
  // upwards. Brought back to length 1, that leaves x small but above 0, whereas a wheel that
  // jumped to the pointer would have x at 0.
  await drag(window.page, from, { x: from.x, y: from.y - 400 });
  const { x, y } = (await lift()) ?? { x: 0, y: 0 };
  expect([x > 0, Math.hypot(x, y)]).toEqual([true, expect.closeTo(1)]);
  // One step for the typed level and one for each drag.
  expect(await window.undoSteps()).toBe(3);

  await window.page.focus(disc);
  await window.page.keyboard.down('ArrowDown');
  // A second down without an up is what a held key sends. Both move the wheel, by 0.04 each, but
  // the whole hold is one undo step.
  await window.page.keyboard.down('ArrowDown');
  await window.page.keyboard.up('ArrowDown');
  expect([(await lift())?.y, await window.undoSteps()]).toEqual([expect.closeTo(y - 0.08), 4]);
  expect(await window.run('store.playheadSec')).toBe(0);

  await window.page.click(disc, { count: 2 });
  expect([await lift(), await window.undoSteps()]).toEqual([{ x: 0, y: 0, level: 12 }, 5]);
});

test('a curve gets points that are dragged, kept apart and taken off again, also on a zoomed page', async () => {
  const well = '.curve-well';
  const points = async () =>
    (await window.grade())?.curves.master.map(({ x, y }) => [x, y].map((v) => Number(v.toFixed(2))));
  // Shares of the well count from its top left corner, so y runs down here but up in the curve's
  // own points.
  const at = (x: number, y: number) => placeIn(window.page, well, { x, y });
  await window.run(`velloc.setUiScale(1.5)`);
  // The panel is laid out anew, and the well waited for until it rests.
  await window.page.locator(well).hover();
  await window.page.$eval(well, (element) => element.scrollIntoView({ block: 'center' }));
  await window.drawn();
  try {
    // A quarter of the well upwards lifts the point from 0.5 to 0.78, not 0.75, so a share of the
    // well is not the same number on the curve.
    await drag(window.page, await at(0.5, 0.5), await at(0.5, 0.25));
    expect(await points()).toEqual([
      [0, 0],
      [0.5, 0.78],
      [1, 1],
    ]);
    expect(await window.undoSteps()).toBe(1);
    // Far above the point, but as far to the right.
    const beside = await at(0.505, 0.9);
    // The point is too far away to be grabbed, so the click asks for a new one. That is refused
    // because the two would be only about 0.005 apart in x.
    await window.page.mouse.click(beside.x, beside.y);
    expect(await window.said()).toMatch('Curves: too close to a point');
    // Dragged out past the right edge, the point is dropped. Only the two ends remain, the curve
    // is straight again, and so the track has no grade.
    await drag(window.page, await at(0.5, 0.25), await at(1.2, 0.25));
    expect(await window.said()).toBe('Curves: point taken off the Master curve.');
    expect(await points()).toBeUndefined();
  } finally {
    // Opening another project does not undo the scale, so it is put back even when a check above
    // has failed.
    await window.run(`velloc.setUiScale(1)`);
  }
});
