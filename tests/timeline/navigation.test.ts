/*
 * Drives the running timeline with real mouse and keyboard input and reads back the scroll
 * position, zoom and playhead. One program with one page serves the whole file, so zoom, scroll
 * and playhead left by one test are the start of the next, unless that test loads a project or
 * sets them itself. A typical step changes the store or the view, waits for drawn(), then reads
 * the viewport, because the view follows the playhead only when the window next draws.
 */
import { expect, test } from 'vitest';
import { aClip, aProject } from '../support/documents';
import { drag } from '../support/gestures';
import { timelineForAll } from './timelinePage';

const timeline = timelineForAll(aProject([aClip({ sourceOutSec: 60 })]));

const scrollX = () => timeline.run<number>('timeline.viewport.scrollX');
const playhead = () => timeline.run<number>('store.playheadSec');

// With a zoom of 80 and the view at 0, second 4 lies 320 px into the lanes. One notch makes the
// zoom 80 * 1.15 = 92, and 320 / 92 = 3.48 s, so scrollX must become about 0.52 to keep second 4
// under the pointer. place() reads the live viewport, which is why it is asked again after the
// wheel.
test('the ruler scrubs, its wheel zooms about the pointer, and the secondary button pans', async () => {
  const { mouse } = timeline.page;
  await drag(timeline.page, await timeline.place(1), await timeline.place(4));
  expect(await playhead()).toBeCloseTo(4, 1);

  const at = await timeline.place(4);
  await mouse.move(at.x, at.y);
  await mouse.wheel({ deltaY: -100 });
  await timeline.drawn();
  expect(await timeline.run('timeline.viewport.pixelsPerSecond')).toBeCloseTo(92);
  expect((await timeline.place(4)).x).toBeCloseTo(at.x, 0);

  const before = await scrollX();
  await mouse.down({ button: 'right' });
  // Pulling left by 184 px at 92 px a second moves the view on by 2 s. The playhead has to stay at
  // 4, as this button must not scrub.
  await mouse.move(at.x - 184, at.y);
  await mouse.up({ button: 'right' });
  expect(await scrollX()).toBeCloseTo(before + 2);
  expect(await playhead()).toBeCloseTo(4, 1);
});

test('an end that the wheel takes from under the pointer is no longer lit', async () => {
  await timeline.run('timeline.showRange(50, 62)');
  const { x, y } = await timeline.place(60, 'v1');
  // The clip ends at 60, so 4 px to the left is still inside it and near enough to light its right
  // edge. The wheel then moves the content while the pointer rests, so no mouse move comes to
  // clear the light.
  await timeline.page.mouse.move(x - 4, y);
  const lit = () => timeline.run('timeline.overlay.trimEdge');
  expect(await lit()).toMatchObject({ edge: 'right' });
  await timeline.page.mouse.wheel({ deltaX: 300 });
  await timeline.drawn();
  expect(await lit()).toBeNull();
});

test('a playhead that plays out of view takes the view along; a view moved away from a still one stays', async () => {
  await timeline.run('store.setPlayhead(0)');
  await timeline.drawn();
  // The playhead is drawn at 0 first, so it is at rest when the view leaves. Only a later change
  // of the playhead may bring the view back.
  await timeline.run('timeline.scrollTimeBy(2000)');
  await timeline.drawn();
  expect(await scrollX()).toBeGreaterThan(10);
  await timeline.run('store.setPlayhead(1)');
  await timeline.drawn();
  expect(await scrollX()).toBeLessThan(1);

  await timeline.run('store.setPlayhead(0)');
  await timeline.drawn();
  await timeline.run('timeline.scrollTimeBy(2000)');
  await timeline.drawn();
  // The playhead is at 0 already, so Home does not change its time and yet has to bring the view
  // back.
  await timeline.page.keyboard.press('Home');
  await expect.poll(scrollX).toBe(0);
  expect(timeline.program.errors).toEqual([]);
});

test('a view scrolled away while playing waits there for the playhead', async () => {
  await timeline.run('store.setPlayhead(0), timeline.scrollTimeBy(-1e6)');
  await timeline.run('clock.play()');
  await expect.poll(playhead).toBeGreaterThan(0.2);
  // The playhead was in view until here. It then runs on for 0.3 s, and scrollX must be exactly
  // the same, not just close.
  await timeline.run('timeline.scrollTimeBy(2000)');
  const away = await scrollX();
  const before = await playhead();
  await expect.poll(playhead).toBeGreaterThan(before + 0.3);
  expect(await scrollX()).toBe(away);
  await timeline.run('clock.pause()');
  // After the pause a jump of the playhead is followed again, so the waiting ends with playback.
  await timeline.run('store.setPlayhead(1)');
  await timeline.drawn();
  expect(await scrollX()).toBeLessThan(1);
});

test('a name that is typed while the edit plays stays in its place until it is done', async () => {
  const { keyboard, mouse } = timeline.page;
  await timeline.run("store.setPlayhead(0), store.project.markers.push({ id: 'one', atSec: 2 })");
  await timeline.drawn();
  const { x, y } = await timeline.place(2);
  await mouse.click(x + 3, y + 4, { count: 2 });
  await timeline.run('clock.play()');
  // The playhead jumps far out of view while the name field is open. The view holds at 0 until
  // Escape closes the field, and then catches up with the playhead near 30.
  await timeline.run('store.setPlayhead(30)');
  await expect.poll(playhead).toBeGreaterThan(30.1);
  expect(await scrollX()).toBe(0);
  await keyboard.press('Escape');
  await expect.poll(scrollX).toBeGreaterThan(20);
  await timeline.run('clock.pause()');
  await timeline.run('store.setPlayhead(0)');
  await timeline.drawn();
});

test('a pinch zooms as far as the fingers go, and a notch of a wheel by one step', async () => {
  const zoom = () => timeline.run<number>('timeline.viewport.pixelsPerSecond');
  const { mouse, keyboard } = timeline.page;
  const at = await timeline.place(2, 'v1');
  await mouse.move(at.x, at.y);
  await keyboard.down('Control');
  const before = await zoom();
  // Browsers report a pinch as wheel events with Control held. Twenty turns of -2 add up to -40
  // and give exp(0.4), about 1.49, so small turns count by their size. The notch of 120 divides by
  // 1.15 instead, where the same formula would have divided by exp(1.2), about 3.3.
  for (let turn = 0; turn < 20; turn += 1) await mouse.wheel({ deltaY: -2 });
  await expect.poll(async () => (await zoom()) / before).toBeCloseTo(Math.exp(0.4));
  await mouse.wheel({ deltaY: 120 });
  await expect.poll(async () => (await zoom()) / before).toBeCloseTo(Math.exp(0.4) / 1.15);
  await keyboard.up('Control');
});

test('tracks scroll to the key that the keyboard reaches', async () => {
  const scrollY = () => timeline.run<number>('timeline.viewport.scrollY');
  // Rows of 480 px are too tall to fit together, which gives the view something to scroll.
  await timeline.run('Object.assign(timeline.viewport, { defaultTrackHeight: 480 })');
  await timeline.run('timeline.scrollRowsBy(1000)');
  await timeline.drawn();
  const before = await scrollY();
  // page.focus sends no key, so one is pressed first to make the keyboard the last thing used.
  await timeline.page.keyboard.press('Shift');
  await timeline.page.focus('.timeline-keys:not([hidden]) button');
  await timeline.drawn();
  expect(await scrollY()).toBeLessThan(before);
  const keysTop = await timeline.page.$eval(
    '.timeline-keys:not([hidden])',
    (keys) => (keys as HTMLElement).offsetTop,
  );
  expect(keysTop).toBeGreaterThanOrEqual(0);
});

test('the flash of a cut ends by itself', async () => {
  // Nothing is clicked or moved after this; if the flash needed input to end, the wait would time
  // out.
  await timeline.run('timeline.flashAt(1)');
  await timeline.page.waitForFunction('vellocDebug.timeline.overlay.flash === null');
});

test('a project that is opened while another one plays stands still at its start', async () => {
  await timeline.run('clock.play()');
  await expect.poll(playhead).toBeGreaterThan(0);
  await timeline.load(aProject([aClip({ sourceOutSec: 60 })]));
  await timeline.drawn();
  expect([await timeline.run('clock.isPlaying'), await playhead()]).toEqual([false, 0]);
});

test('the playhead and the label of the first second show at every interface size', async () => {
  await timeline.run('[store.setPlayhead(0), timeline.scrollTimeBy(-1e6)]');
  const missing: number[] = [];
  // Sizes that fail are collected, so one run names them all. The sample is a box just right of
  // 120, where the lanes begin, scaled from layout pixels to canvas pixels. Its brightest green
  // value must reach 80 on both canvases, and a canvas that is absent counts as 0.
  for (const size of [0.5, 0.75, 0.9, 1, 1.1, 1.25, 1.35, 1.5, 2]) {
    await timeline.run(`velloc.setUiScale(${size})`);
    await timeline.drawn();
    await timeline.drawn();
    const [label = 0, playhead = 0] = await timeline.run<number[]>(`
      [...document.querySelectorAll('#timeline canvas')].map((canvas) => {
        const scale = canvas.width / timeline.width;
        const [x, y, width, height] = [122, 4, 30, 12].map((px) => Math.round(px * scale));
        const { data } = canvas.getContext('2d').getImageData(x, y, width, height);
        return data.reduce((most, level, at) => at % 4 === 1 ? Math.max(most, level) : most, 0);
      })`);
    if (label < 80 || playhead < 80) missing.push(size);
  }
  // The size is put back before the check, so a failure here does not leave later tests scaled.
  await timeline.run('velloc.setUiScale(1)');
  expect(missing).toEqual([]);
});

test('the next project shows from its start, at the usual zoom', async () => {
  const view = () => timeline.run<number[]>('[timeline.viewport.scrollX, timeline.viewport.pixelsPerSecond]');
  const first = [0, 80];
  await timeline.run('timeline.showRange(58, 59)');
  // Without this the last check would also pass if the view had never moved.
  expect(await view()).not.toEqual(first);
  await timeline.load(aProject([aClip()]));
  expect(await view()).toEqual(first);
});

test('a ripple delete far from the playhead leaves the view where it is', async () => {
  // Three clips that touch: 0 to 100, 100 to 110 and 110 to 400. Taking out the middle one closes
  // 10 s, which carries the playhead from 200 to 190.
  const pieces = [0, 100, 110].map((startSec, at, starts) =>
    aClip({ timelineStartSec: startSec, sourceInSec: startSec, sourceOutSec: starts[at + 1] ?? 400 }),
  );
  await timeline.load(aProject(pieces));
  await timeline.run('store.setPlayhead(200)');
  await timeline.drawn();
  await timeline.run('[timeline.showRange(100, 110), store.selectClip(store.project.clips[1].id)]');
  await timeline.drawn();
  const away = await scrollX();
  await timeline.page.keyboard.down('Alt');
  await timeline.page.keyboard.press('Delete');
  await timeline.page.keyboard.up('Alt');
  await expect.poll(playhead).toBeCloseTo(190);
  await timeline.drawn();
  expect(await scrollX()).toBe(away);

  // One that is put where it was taken to is followed, whatever else the window hears of by then.
  await timeline.run('store.setPlayhead(0)');
  await timeline.drawn();
  await timeline.run('timeline.showRange(100, 110)');
  // The playhead goes to the same 190 as above, but now by being set there, so the view has to go
  // along.
  await timeline.run('[store.setPlayhead(190), store.notifyWindow()]');
  await timeline.drawn();
  expect(await scrollX()).toBeGreaterThan(away);
});

test('deleting back from a playhead out of view shows where it went', async () => {
  await timeline.load(aProject([aClip({ sourceOutSec: 400 })]));
  await timeline.run('store.setPlayhead(50)');
  await timeline.drawn();
  await timeline.run('timeline.showRange(300, 310)');
  await timeline.drawn();
  await timeline.page.keyboard.down('Alt');
  // Here the edit itself takes the playhead from 50 to 0 while the view is near 300, and unlike
  // after the ripple delete the view must follow.
  await timeline.page.keyboard.press('KeyX');
  await timeline.page.keyboard.up('Alt');
  await expect.poll(scrollX).toBe(0);
  expect(await playhead()).toBeCloseTo(0);
});
