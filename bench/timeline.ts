/*
 * Loads an edit of thousands of clips and measures the script time of each frame while the
 * timeline is panned, zoomed, dragged in and so on. Each row hands a step of script to one loop in
 * the page, where `at` is the frame's number. Every row first sets its own scale and scrolls back
 * to the start, so it does not depend on where the last one ended. The rows share the page and
 * must run one by one.
 */
import type { Page } from 'puppeteer-core';
import { makeTrack, type Project } from '#shared/types/project';
import { clip } from '../tests/support/clips';
import { aClip, anAsset, aProject } from '../tests/support/documents';
import { median, ms, type Row, type Subject } from './row';

const TRACKS = 12;
const CLIPS = 5000;
const CLIP_SEC = 3;
/**
 * Set on every track and used again to find the middle of the first clip, so both stay in step.
 */
const ROW_HEIGHT = 62;
const FRAMES = 60;
/** For what the clips show to load. */
const SETTLE_MS = 1000;

/**
 * Goes out and in by the same factor, so over an even number of frames the scale ends where it
 * began.
 */
const ZOOM = 'timeline.zoomBy(at % 2 ? 1.05 : 1 / 1.05)';

/** Script in a frame of the timeline, its drawing included. */
export const timeline: Subject = async ({ page }) => {
  await page.setViewport({ width: 1680, height: 950 });
  await page.evaluate(`(() => {
    const { store, timeline } = vellocDebug;
    store.loadProject(${JSON.stringify(await longEdit())}, null);
    timeline.viewport.trackHeights = new Map(store.project.tracks.map(({ id }) => [id, ${ROW_HEIGHT}]));
  })()`);
  // Gives the clips time to load before the first row is measured.
  await showAt(page, 10);

  const row = async (what: string, pixelsPerSecond: number, step: string): Promise<Row> => {
    await showAt(page, pixelsPerSecond);
    const figure = ms(median(await framesOf(page, step)));
    return { what: `timeline, ${CLIPS} clips: ${what}`, figure, bar: '4 ms', best: '' };
  };
  const rows = [
    await row('panning over all', 1, 'timeline.scrollTimeBy(at % 2 ? 5 : -5)'),
    await row('panning, 600 in view', 10, 'timeline.scrollTimeBy(7)'),
    await row('zooming, 600 in view', 10, ZOOM),
    await row('a moving playhead', 10, 'store.playheadSec = at / 60; store.notifyPlayhead()'),
    await row('dragging a clip', 10, dragStep(await firstClipPlace(page))),
  ];
  // The same keys switch both ways: the second press, after the two rows, restores the view for
  // whatever uses the page next.
  await toggleSpectrum(page);
  rows.push(
    await row('panning spectra', 10, 'timeline.scrollTimeBy(7.3)'),
    await row('zooming spectra', 10, ZOOM),
  );
  await toggleSpectrum(page);
  return rows;
};

async function longEdit(): Promise<Project> {
  const project = aProject();
  project.assets = [
    anAsset({ id: 'movie', path: await clip('h264') }),
    anAsset({ id: 'song', path: await clip('wav', { seconds: 30 }), kind: 'audio', hasVideo: false }),
  ];
  project.tracks = Array.from({ length: TRACKS }, (_, at) =>
    makeTrack(`track ${at}`, at < TRACKS / 2 ? 'video' : 'audio', at),
  );
  for (let at = 0; at < CLIPS; at += 1) {
    // Clips are dealt out across the tracks: clip 13 lands on track 1 at second 3. 5000 clips on
    // 12 tracks make 416 full columns and 8 clips more, 1251 s in all.
    const track = at % TRACKS;
    const timelineStartSec = Math.floor(at / TRACKS) * CLIP_SEC;
    const assetId = track < TRACKS / 2 ? 'movie' : 'song';
    project.clips.push(
      aClip({ trackId: `track ${track}`, assetId, timelineStartSec, sourceOutSec: CLIP_SEC }),
    );
  }
  return project;
}

async function showAt(page: Page, pixelsPerSecond: number): Promise<void> {
  await page.evaluate(`(() => {
    Object.assign(vellocDebug.timeline.viewport, { pixelsPerSecond: ${pixelsPerSecond}, scrollX: 0 });
    vellocDebug.timeline.requestRedraw();
    return new Promise((done) => setTimeout(done, ${SETTLE_MS}));
  })()`);
}

/** Runs the step once in each frame and answers what every frame's script took. */
async function framesOf(page: Page, step: string): Promise<number[]> {
  // Replacing requestAnimationFrame also catches the drawing that a step asks for: a step of 2 ms
  // and its drawing of 3 ms make one entry of 5. The loop waits with the original function, so its
  // own callback is not counted, and the timeout lets the frame's callbacks finish before the next
  // entry begins.
  return (await page.evaluate(`(async () => {
    const { store, timeline } = vellocDebug;
    const refresh = window.requestAnimationFrame;
    const spent = [];
    const measured = (task) => {
      const from = performance.now();
      task();
      spent[spent.length - 1] += performance.now() - from;
    };
    window.requestAnimationFrame = (draw) => refresh((nowMs) => measured(() => draw(nowMs)));
    for (let at = 0; at < ${FRAMES}; at += 1) {
      spent.push(0);
      measured(() => { ${step} });
      await new Promise((done) => refresh(() => setTimeout(done)));
    }
    window.requestAnimationFrame = refresh;
    return spent;
  })()`)) as number[];
}

/** The middle of the first clip, in window pixels; the mouse rests there. */
async function firstClipPlace(page: Page): Promise<{ x: number; y: number }> {
  const box = await (await page.$('#timeline'))?.boundingBox();
  if (!box) throw new Error('The timeline is not shown.');
  // Holds only at 10 pixels a second and scrolled to the start, as the dragging row shows it: the
  // clip is then 30 pixels wide and its middle lies 15 from its left edge.
  const place = { x: box.x + 120 + (CLIP_SEC / 2) * 10, y: box.y + 26 + 44 + ROW_HEIGHT / 2 };
  await page.mouse.move(place.x, place.y);
  return place;
}

/** Presses at the first frame, moves on at the others and lets go at the last. */
function dragStep({ x, y }: { x: number; y: number }): string {
  // The pointer moves 2 pixels a frame, 118 by the release at frame 59. Events go to whatever lies
  // at the starting point, not under the moved pointer, so the target does not change as the
  // pointer travels.
  return `
    const type = at === 0 ? 'pointerdown' : at === ${FRAMES - 1} ? 'pointerup' : 'pointermove';
    const place = { clientX: ${x} + 2 * at, clientY: ${y}, buttons: type === 'pointerup' ? 0 : 1 };
    document.elementFromPoint(${x}, ${y}).dispatchEvent(new PointerEvent(type, { pointerId: 1, bubbles: true, ...place }));`;
}

async function toggleSpectrum(page: Page): Promise<void> {
  await page.keyboard.down('Shift');
  await page.keyboard.press('KeyW');
  await page.keyboard.up('Shift');
}
