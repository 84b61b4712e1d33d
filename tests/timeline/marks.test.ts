/*
 * Checks markers on the ruler and the keys of the tracks, mostly in one shared timeline page.
 * Mouse and keyboard act on the page as a user would, and the tests then read the store, the
 * spoken message and the number of undo steps to see what came of it. Two tests in between need no
 * page and check how a marker is found near a point and how a name is shortened.
 */
import { expect, test } from 'vitest';
import type { Marker, Project } from '#shared/types/project';
import { fittedName } from '#window/ui/timeline/drawing/fittedName';
import { markerAtRulerPoint } from '#window/ui/timeline/hits/markers';
import { aClip, aProject } from '../support/documents';
import { drag } from '../support/gestures';
import { timelineForAll } from './timelinePage';

const timeline = timelineForAll();
const { said, undoSteps } = timeline;

async function load(project: Project): Promise<void> {
  await timeline.load(project);
}

/**
 * Gives one line of text such as "2 Start,5 Summit", and an empty one when no markers are left.
 */
const names = async () =>
  (await timeline.run<Marker[]>('store.project.markers')).map(({ atSec, name }) => `${atSec} ${name}`).join();
/**
 * Waits until the text is on the page, since menus and dialogs open after the click that asks for
 * them.
 */
const pick = async (label: string) => (await timeline.page.waitForSelector(`::-p-text(${label})`))?.click();

test('markers are named on the ruler and removed from their menu', async () => {
  const project = aProject([aClip()]);
  project.markers.push({ id: 'one', atSec: 2 }, { id: 'two', atSec: 5, name: 'Summit' });
  await load(project);
  const { keyboard, mouse } = timeline.page;
  // A few pixels right of and below the marker's place on the ruler, where its flag is drawn.
  const flag = async (sec: number) => {
    const { x, y } = await timeline.place(sec);
    return [x + 3, y + 4] as const;
  };

  await mouse.click(...(await flag(2)), { count: 2 });
  await keyboard.type(' The  start x');
  // Takes away the x and leaves a blank at the end. The stored name has neither that blank nor the
  // one in front, and the key deletes no marker while a name is typed.
  await keyboard.press('Backspace');
  await keyboard.press('Enter');
  expect(await names()).toBe('2 The start,5 Summit');
  expect(await said()).toBe(
    'Marker named "The  start". It is a chapter in the video\'s YouTube description.',
  );

  await mouse.click(...(await flag(5)), { button: 'right' });
  await pick('Rename Marker...');
  await keyboard.type('Top');
  await keyboard.press('Escape');
  // Escape drops the typed name, so the first naming remains the only undo step.
  expect([await names(), await undoSteps()]).toEqual(['2 The start,5 Summit', 1]);

  await mouse.click(...(await flag(5)), { button: 'right' });
  await pick('Remove All 2 Markers');
  expect([await names(), await said()]).toEqual(['', 'Removed 2 markers. Ctrl+Z brings them back.']);
});

test('a clip can be dragged right after a name was typed, which is kept', async () => {
  const project = aProject([aClip()]);
  project.markers.push({ id: 'one', atSec: 2 });
  await load(project);
  const { x, y } = await timeline.place(2);
  await timeline.page.mouse.click(x + 3, y + 4, { count: 2 });
  await timeline.page.keyboard.type('Start');
  // No Enter comes before the drag: the press on the clip has to keep the name and start the drag
  // at once. From 4 to 7 s the clip moves by 3.
  await drag(timeline.page, await timeline.place(4, 'v1'), await timeline.place(7, 'v1'));
  expect([await names(), await timeline.run('store.project.clips[0].timelineStartSec')]).toEqual([
    '2 Start',
    3,
  ]);
});

test('a press on the ruler takes the nearest marker within 7 px, and the later of two', () => {
  const vp = {
    scrollX: 0,
    scrollY: 0,
    pixelsPerSecond: 10,
    newTrackRows: true,
    defaultTrackHeight: 168,
    emptyTracks: new Set<string>(),
  };
  // At 10 pixels a second the markers are at x 10, 20, 20 and 90. A press at 16 is nearest to the
  // two at 20 and takes the later; 83 is exactly 7 away and counts, 28 is 8 away and does not. At
  // y 27 the press is below the ruler, though right on a marker's x.
  const markers = [1, 2, 2, 9].map((atSec, at) => ({ id: `${at}`, atSec }));
  const at = (x: number, y = 10) => markerAtRulerPoint(markers, 120 + x, y, vp)?.id;
  expect([at(14), at(16), at(26), at(28), at(83), at(20, 27), at(-5)]).toEqual([
    ...['0', '2', '2', undefined, '3', undefined, undefined],
  ]);
});

test('a name without room loses letters and ends in two dots', () => {
  // Each letter counts as 1 px, so "Summit" just fits in 6. The two dots stay even when there is
  // no room at all.
  const widthOf = (text: string) => text.length;
  expect([9, 6, 5, 1, 0].map((roomPx) => fittedName('Summit', roomPx, widthOf))).toEqual([
    ...['Summit', 'Summit', 'Summ..', '..', '..'],
  ]);
});

test('a track is hidden by its key, and deleted after one question when it has clips', async () => {
  await load(aProject([aClip(), aClip({ timelineStartSec: 12 }), aClip({ trackId: 'a1' })]));
  const { page } = timeline;
  // Clicks the element from within the page, so it need not be in view or under the mouse. Labels
  // are matched by their beginning.
  const key = (name: string, track: string) =>
    page.evaluate(`document.querySelector('[aria-label="${track}"] [aria-label^="${name}"]').click()`);
  const tracks = () => timeline.run<string>('store.project.tracks.map(({ name }) => name).join()');
  const isMarked = () => timeline.run<boolean>('timeline.danger.active');
  const questions = () => page.$$eval('[role="alertdialog"]', (dialogs) => dialogs.length);
  expect(await tracks()).toBe('Video 2,Video 1,Audio 1,Audio 2');

  await page.hover('.timeline-keys:not([hidden]) [aria-label^="Visibility"]');
  // A sideways wheel must scroll the timeline even while the mouse is over a track's key.
  await page.mouse.wheel({ deltaX: 80 });
  await expect.poll(() => timeline.run('timeline.viewport.scrollX')).toBeCloseTo(1);

  await key('Visibility', 'Audio 1');
  expect(await timeline.run('store.getTrack("a1").muted')).toBe(true);

  for (const count of [1, 2]) {
    // Written straight into the project, so it adds no undo step to those counted below.
    await timeline.run(
      `(store.getTrack('a1').fx = { on: true, slots: Array(${count}).fill({ on: true }) }, store.notify())`,
    );
    await timeline.drawn();
    expect(await page.$$(`[aria-label="Audio 1"] [aria-label="Effects: ${count}"]`)).toHaveLength(1);
  }

  await key('Delete Track', 'Video 1');
  // A second press must not open a second question: a single Cancel has to leave none.
  await key('Delete Track', 'Video 1');
  expect(await isMarked()).toBe(true);
  await pick('Cancel');
  await timeline.drawn();
  // The one undo step is the muting of Audio 1; the cancelled deletion added nothing.
  expect([await questions(), await isMarked(), await undoSteps()]).toEqual([0, false, 1]);

  await key('Delete Track', 'Video 1');
  await page.waitForSelector('[role="alertdialog"]');
  const question = await page.$eval('[role="alertdialog"]', (dialog) => dialog.textContent);
  expect(question).toContain('Delete Video 1\nand its 2 clips?');
  await page.click('[role="alertdialog"] .fw-key--danger');
  await timeline.drawn();
  expect([await tracks(), await isMarked()]).toEqual(['Video 2,Audio 1,Audio 2', false]);
  expect(await said()).toBe('Deleted Video 1. Undo brings it back.');

  // Thin rows have the key beside the name.
  for (const track of ['Video 2', 'Audio 2']) {
    // These tracks have no clips, so they go without a question and only Audio 1, which has one,
    // is left.
    await page.locator(`[aria-label="${track}"]:not([hidden]) [aria-label="Delete Track"]`).click();
  }
  expect(await tracks()).toBe('Audio 1');
});
