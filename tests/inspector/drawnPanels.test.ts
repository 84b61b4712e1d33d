/*
 * Drives the panels for highlights, shapes and motion in a real page, with keys and buttons, and
 * compares the status text, the notes and the stored clip. All tests work on one window and one
 * project that starts with a photo, so each finds the clips and the selection that the ones before
 * it left. Clips are read from the store after each change, since the page holds its own copy.
 */
import { beforeAll, expect, test } from 'vitest';
import type { Clip } from '#shared/types/project';
import { aClip, aProject } from '../support/documents';
import { dragRuler, landed } from '../support/gestures';
import { timelineForAll } from '../timeline/timelinePage';

const photo = aClip({ assetId: 'photo', trackId: 'v1', sourceOutSec: 5 });
const window = timelineForAll(aProject([photo]));
const { said, undoSteps } = window;

beforeAll(async () => {
  await window.run(`document.querySelector('#app').style.setProperty('--top-h', '800px')`);
});

const selected = () => window.run<Clip>('store.selectedClips()[0]');
/**
 * Counts only the columns that are visible, from 0, so the same index means another panel once
 * another kind of clip is selected.
 */
const note = (column: number) =>
  window.page.$$eval(
    '.setting-column:not([hidden]) .setting-note',
    (notes, at) => notes[at]?.textContent,
    column,
  );

async function press(name: string): Promise<void> {
  // Waits until the layout has come to rest; a button that still moves could be missed by the
  // click.
  await landed(window.page);
  await window.page.click(`button[aria-label="${name}"]`);
}

test('two presses make a light, which its panel then shapes', async () => {
  const { page } = window;
  await page.keyboard.down('Control');
  await page.keyboard.down('Shift');
  await page.keyboard.press('KeyH');
  await page.keyboard.up('Shift');
  await page.keyboard.up('Control');
  await expect.poll(said).toContain('New highlight at the playhead.');
  await press('Look: Glow');
  expect(await said()).toBe('Glow: a soft halo pops in round the target and breathes. Ctrl+Z undoes it.');
  await press('Light: #4ad8ff');
  // Counted right before the drag, so that the whole drag has to come out as a single undo step.
  const before = await undoSteps();
  await landed(page);
  await dragRuler(page, '.setting-column:not([hidden]) .fw-ruler', -20);
  expect(await undoSteps()).toBe(before + 1);
  expect((await selected()).highlight).toMatchObject({ look: 'glow', color: '#4ad8ff', strength: 87 });
  expect(await note(0)).toBe('Glow: a soft halo pops in round the target and breathes.');
});

test('a rectangle says what is to be seen of it', async () => {
  await press('New Rectangle');
  await expect.poll(said).toContain('New rectangle at the playhead, on the Shapes track.');
  expect(await note(0)).toBe('Solid: it hides what is under it.');
  // Writes into the project past the store's own methods, so the panel learns of it only through
  // the notify that follows.
  await window.run(`store.project.clips.forEach((clip) => { if (clip.shape) clip.shape.fillOpacity = 0 })`);
  await window.run('store.notify()');
  expect(await note(0)).toBe('Fill 0 and no stroke: nothing is drawn.');
});

test('effects of a photo are switched on, picked to be set, and taken off at once', async () => {
  // The tests before left a new clip selected, and these effects need the photo.
  await window.run(`store.selectClip(store.project.clips[0].id)`);
  await press('Float');
  await press('Shine');
  expect(await said()).toMatch(/^Shine on\. A bright band sweeps across every 3 s/);
  const adjusted = () => window.page.$eval('.motion-pick__name', (name) => name.textContent);
  // The effect switched on last is the one to be set, while both stay on the clip.
  expect([await adjusted(), Object.keys((await selected()).motion ?? {})]).toEqual([
    'Shine',
    ['float', 'shine'],
  ]);
  // The list to pick from exists only while there is a choice. With Shine off, Float alone is
  // left, so it is picked and the list goes.
  const lists = () => window.page.$$eval('.fw-menu[aria-label="Adjust"]', ({ length }) => length);
  expect(await lists()).toBe(1);
  await press('Shine');
  expect([await adjusted(), await lists()]).toEqual(['Float', 0]);
  await press('Remove All Motion');
  // The second press finds nothing to remove and says so. The field is gone from the clip then,
  // not left as an empty object.
  await press('Remove All Motion');
  expect(await said()).toBe('There is no motion effect on this picture to remove.');
  expect((await selected()).motion).toBeUndefined();
});
