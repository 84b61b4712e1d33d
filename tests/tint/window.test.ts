/*
 * Works the tint strip and its panel in the running program with mouse and keys, and checks the
 * stored events, the selection, the playhead and the status line. A fresh project with events at 1
 * to 2 s and 4 to 5 s is loaded before each test, so edits do not add up, though the window itself
 * is shared.
 */
import { beforeEach, expect, test } from 'vitest';
import { neutralLook, newTintTrack, type TintEvent, type TintTrack } from '#shared/types/tint';
import { aClip, aProject } from '../support/documents';
import { drag, landed, type Point } from '../support/gestures';
import { timelineForAll } from '../timeline/timelinePage';

const window = timelineForAll();
const { said } = window;

const anEvent = (id: string, atSec: number): TintEvent => ({
  id,
  atSec,
  durSec: 1,
  ease: 'linear',
  look: { ...neutralLook(), fill: 100 },
});

beforeEach(async () => {
  const project = aProject([aClip()]);
  project.tint = { ...newTintTrack(), events: [anEvent('first', 1), anEvent('second', 4)] };
  await window.load(project);
});

/** Where a time shows on the strip. */
async function onStrip(sec: number): Promise<Point> {
  const { x, y } = await window.place(sec);
  return { x, y: y + 33 };
}

const tint = () => window.run<TintTrack>('store.project.tint');
/**
 * A drag ends on a pixel and not on a whole second, so the times are rounded before they are
 * compared.
 */
const spans = async () =>
  (await tint()).events.map(({ atSec, durSec }) => [atSec, atSec + durSec].map(Math.round));
const playheadSec = () => window.run<number>('store.playheadSec');
const title = () =>
  window.page.$eval('.editor-frame .strip-frame__title, .editor-frame', (one) => one.textContent);

async function press(name: string): Promise<void> {
  // The panel may still be moving, and a click aimed at a button in motion could miss it.
  await landed(window.page);
  await window.page.click(`.grade-panel button[aria-label^="${name}"]`);
}

test('a press on an event picks it, a drag slides it as far as the next one, and Delete removes it', async () => {
  // A clip is selected first to show that picking an event clears that selection, and that Delete
  // later takes the event and not the clip.
  await window.run('store.selectClip(store.project.clips[0].id)');
  const at = await onStrip(1.5);
  await window.page.mouse.click(at.x, at.y);
  expect(await said()).toMatch(/^Tint event at 00:00:01:00, 1 s \(even\) to: Fill 100% #000000\./);
  expect([await playheadSec(), await window.run('store.selectedClipIds.length')]).toEqual([0, 0]);
  expect(await title()).toContain('Tint Track');
  // The drag asks for 4.5 s, but the event is 1 s long and the next begins at 4, so it stops at 3.
  // The whole drag is one undo step.
  await drag(window.page, at, await onStrip(6));
  expect(await spans()).toEqual([
    [3, 4],
    [4, 5],
  ]);
  expect(await window.run('store.history.undoStack.length')).toBe(1);
  await window.page.keyboard.press('Delete');
  expect(await spans()).toEqual([[4, 5]]);
  expect(await window.run('store.project.clips.length')).toBe(1);
});

test('Delete takes the clips that were selected after an event was picked', async () => {
  const at = await onStrip(1.5);
  await window.page.mouse.click(at.x, at.y);
  await window.page.keyboard.down('Control');
  // Selecting clips takes Delete away from the event picked before, so both events stay.
  await window.page.keyboard.press('a');
  await window.page.keyboard.up('Control');
  await window.page.keyboard.press('Delete');
  await expect.poll(() => window.run('store.project.clips.length')).toBe(0);
  expect(await spans()).toHaveLength(2);
});

test('between events a press moves the playhead, and a double click adds an event there', async () => {
  const at = await onStrip(6);
  await window.page.mouse.click(at.x, at.y);
  expect([await playheadSec(), (await tint()).events.length]).toEqual([6, 2]);
  await window.page.mouse.click(at.x, at.y, { count: 2 });
  expect((await tint()).events[2]).toMatchObject({ atSec: 6, durSec: 2 });
});

test('the panel edits the event that has begun, also while the edit plays', async () => {
  await window.run('store.setPlayhead(1.2)');
  const at = await onStrip(1.5);
  await window.page.mouse.click(at.x, at.y);
  await landed(window.page);
  await window.run('clock.play()');
  await window.page.click('.grade-panel [aria-label="Change Time"].fw-readout');
  // A length of 15 s would run over the second event, so the first ends at 4.
  await window.page.keyboard.type('15');
  await window.page.keyboard.press('Enter');
  await window.run('clock.pause()');
  expect(await spans()).toEqual([
    [1, 4],
    [4, 5],
  ]);
  // No event has begun at 0, so the panel turns to the base look.
  await window.run('store.setPlayhead(0)');
  await window.drawn();
  expect(await title()).toContain('Editing the base look');
  await press('Reset Look');
  expect(await said()).toBe('Reset Look: this look is normal already.');
});

test('presets add events at the playhead, and the key switches the whole tint off', async () => {
  await window.run('store.setPlayhead(7)');
  const at = await onStrip(7);
  await window.page.mouse.click(at.x, at.y);
  await press('Fade to Color');
  expect((await tint()).events[2]).toMatchObject({ ease: 'smooth', look: { fillColor: '#c8102e' } });
  // The look at the playhead is already that of the preset, so a second press adds nothing and
  // says so.
  await press('Fade to Color');
  expect(await said()).toBe('Fade to Color: that is the look there already.');
  const filter = () => window.page.$eval('.preview-layers', (layers) => (layers as HTMLElement).style.filter);
  expect(await filter()).toContain('qz-tint');
  await window.page.click('.timeline-keys [aria-label^="Tint"]');
  expect([(await tint()).enabled, await filter()]).toEqual([false, '']);
});
