/*
 * Starts one fresh program per chosen state, arranges it, then photographs it in each chosen
 * layout, window size and interface scale. Words on the command line narrow each list through
 * chosen, and a list that no word names stays whole. Layout, size and scale change within the same
 * running program, so a state is arranged once and its pictures share that page. Errors the
 * program gathered are printed as warnings after its last picture and don't end the run.
 */
import { mkdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { runFfmpeg } from '../support/ffmpeg';
import { placeIn } from '../support/gestures';
import { startProgram } from '../support/program';
import { saveIcons } from './icons';
import { saveKit } from './kit';
import { arrangeSampleEdit } from './sampleEdit';

/**
 * Saves pictures of the editor to build/look: every state, in both layouts, in windows and interfaces of several
 * sizes. Words after the command choose among them: `npm run look -- title export 1366x700 150%`.
 */

const FOLDER = resolve(import.meta.dirname, '../../build/look');
const SIZES = [
  { width: 1680, height: 950 },
  { width: 1366, height: 700 },
  { width: 1100, height: 700 },
  { width: 2560, height: 1440 },
];
const INTERFACE_PERCENTS = [100, 150];
/** The README shows this picture: as a JPEG file with all its colours it is small. */
const README = {
  shows: 'grade-tall-1680x950-100.png',
  path: resolve(import.meta.dirname, '../../docs/editor.jpg'),
  options: ['-pix_fmt', 'yuvj444p', '-q:v', '4'],
};
/**
 * The keys are the words the command line takes and part of each file name, the values are the
 * presets the store is given.
 */
const LAYOUTS = { tall: 'portrait_1080p', wide: 'landscape_1080p' } as const;

interface State {
  readonly name: string;
  /** Brings a fresh window into this state. */
  readonly arrange: (page: Page) => Promise<unknown>;
}

/**
 * The outer call binds the title while STATES is being built; the inner one runs later, once there
 * is a page.
 */
const pressModeKey = (title: string) => async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.click(`#inspector [aria-label="Panel: ${title}"]`);
};

const openTrackPanel = (track: string, key: string) => async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.click(`[aria-label="${track}"] [aria-label^="${key}"]`);
};

/** With the playhead within the clip. */
const selectOn = (trackId: string, at: number) => async (page: Page) => {
  await arrangeSampleEdit(page);
  // This function runs in the browser and can't see the variables around it, so both values are
  // handed over as arguments.
  await page.evaluate(
    (id, index) => {
      const { store } = vellocDebug;
      // An index of -1 takes the last clip of the list, which is how the photo state finds its
      // clip.
      const clip = store.clipsOnTrack(id).at(index);
      store.setPlayhead((clip?.timelineStartSec ?? 0) + 1);
      store.selectClip(clip?.id ?? null);
    },
    trackId,
    at,
  );
};

const pressBinKey = (name: string) => async (page: Page) => {
  await selectOn('v1', 0)(page);
  await page.click(`#media-bin [aria-label="${name}"]`);
};

async function openStoryboard(page: Page): Promise<void> {
  await page.click('.media-key--board');
  // The string is evaluated in the page until it holds. Without this wait the double click could
  // come before there is a clip to hit.
  await page.waitForFunction('vellocDebug.store.project.clips.length === 1');
  const { x, y } = await placeIn(page, '#timeline', { x: 0.2, y: 0.25 });
  await page.mouse.click(x, y, { count: 2 });
}

const openTint = async (page: Page) => {
  await arrangeSampleEdit(page);
  await page.evaluate('vellocDebug.store.setPlayhead(2)');
  await page.keyboard.press('Escape');
  await page.keyboard.down('Shift');
  await page.keyboard.press('KeyE');
  await page.keyboard.up('Shift');
};

/**
 * Each name is a word for the command line and the start of a file name, so it must differ from
 * the others. A run without words saves 14 states x 2 layouts x 4 sizes x 2 scales = 224 pictures.
 */
const STATES: readonly State[] = [
  { name: 'empty', arrange: async () => {} },
  { name: 'film', arrange: arrangeSampleEdit },
  { name: 'photo', arrange: selectOn('v1', -1) },
  { name: 'grade', arrange: openTrackPanel('Video 1', 'Color Grade') },
  { name: 'effects', arrange: openTrackPanel('Audio 1', 'Effects') },
  { name: 'sound', arrange: selectOn('a2', 0) },
  { name: 'title', arrange: pressBinKey('New Title') },
  { name: 'highlight', arrange: pressBinKey('New Highlight') },
  { name: 'rectangle', arrange: pressBinKey('New Rectangle') },
  { name: 'storyboard', arrange: openStoryboard },
  { name: 'tint', arrange: openTint },
  { name: 'settings', arrange: pressModeKey('Settings') },
  { name: 'record', arrange: pressModeKey('Recording') },
  { name: 'export', arrange: pressModeKey('Export') },
];

/** Pictures, waveforms and filmstrips arrive after the edit. */
const ARRIVAL_MS = 5000;
const LAYING_OUT_MS = 400;

const words = process.argv.slice(2);

/** All of them where no word names one. */
function chosen<T>(all: readonly T[], nameOf: (one: T) => string): readonly T[] {
  // With the words "title 150%" one state and one scale are left, but all four sizes and both
  // layouts: 8 pictures. A misspelt word matches nothing, so its list stays whole.
  const named = all.filter((one) => words.includes(nameOf(one)));
  return named.length > 0 ? named : all;
}

const sizes = chosen(SIZES, ({ width, height }) => `${width}x${height}`);
const percents = chosen(INTERFACE_PERCENTS, (percent) => `${percent}%`);
const layouts = chosen(['tall', 'wide'] as const, (layout) => layout);

await mkdir(FOLDER, { recursive: true });
// Any word at all, even one that only names a size, leaves these two pictures out.
if (words.length === 0) {
  await saveKit(join(FOLDER, 'kit.png') as `${string}.png`);
  await saveIcons(join(FOLDER, 'icons.png') as `${string}.png`);
}
for (const { name, arrange } of chosen(STATES, (state) => state.name)) {
  // The program ends with each pass of the loop, also when a picture fails, so no state sees the
  // edit of the one before.
  await using program = await startProgram();
  const { page } = program;
  await arrange(page);
  for (const layout of layouts) {
    await page.evaluate((preset) => vellocDebug.store.setCanvasPreset(preset), LAYOUTS[layout]);
    // Waited once per layout. The first wait also covers the media that arrange has just brought
    // in.
    await wait(ARRIVAL_MS);
    for (const size of sizes) {
      await page.setViewport(size);
      for (const percent of percents) {
        await page.evaluate((factor) => velloc.setUiScale(factor), percent / 100);
        await wait(LAYING_OUT_MS);
        const file = `${name}-${layout}-${size.width}x${size.height}-${percent}.png`;
        const path = join(FOLDER, file) as `${string}.png`;
        await page.screenshot({ path });
        // Made from the PNG just saved, so only a run that includes this state, layout, size and
        // scale renews it.
        if (file === README.shows) await runFfmpeg(['-i', path, ...README.options, '-y', README.path]);
        console.log(file);
      }
    }
  }
  for (const error of program.errors) console.warn(`${name}: ${error}`);
}
