/*
 * Exports thirty seconds twice through the program's window, first the film alone and then with a
 * pulsing photo and a highlighted image on the tracks beside it. The plain export is the best
 * figure and one and a half times its length is the bar, so the bar moves with the speed of the
 * machine. Both projects hold the same assets and tracks; only the clips differ.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Clip, MediaAsset } from '#shared/types/project';
import { clip } from '../tests/support/clips';
import { aClip, anAsset, aProject } from '../tests/support/documents';
import { landed } from '../tests/support/gestures';
import type { RunningProgram } from '../tests/support/program';
import type { Subject } from './row';

const EDIT_SEC = 30;
const FILM = { width: 1080, height: 1920 };
/**
 * Ten minutes, as an export can outlast the 30 seconds that Puppeteer waits by default.
 */
const LIMIT = { timeout: 600_000 };
const EXPORT = '.export-page .fw-key--wide';

/** What a ring and a pulsing photo add to an export, from the press to the finished file. */
export const drawnExport: Subject = async (program) => {
  const film = anAsset({
    id: 'film',
    path: await clip('h264', { seconds: EDIT_SEC, sound: 'none', ...FILM }),
  });
  const photo = anAsset({ id: 'still', kind: 'image', path: await clip('png', FILM), ...FILM });
  const light = anAsset({ id: 'light', kind: 'image', path: photo.path, highlight: true });
  const whole = (changes: Partial<Clip>) => aClip({ sourceOutSec: EDIT_SEC, ...changes });
  const pulsing = whole({ assetId: 'still', trackId: 'v2', motion: { pulse: { amount: 40, speed: 1 } } });
  // Set on the finished clip, so that the rest of its transform stays as `aClip` made it.
  pulsing.transform.scale = 0.5;
  const edit = [whole({ assetId: 'film', trackId: 'v1' })];
  const drawn = [...edit, pulsing, whole({ assetId: 'light', trackId: 'v3' })];

  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  try {
    const plainSec = await exportSec(program, folder, [film, photo, light], edit);
    const drawnSec = await exportSec(program, folder, [film, photo, light], drawn);
    // A plain export of 10 seconds puts the bar at 15.0 s.
    return [
      {
        what: `export of ${EDIT_SEC} s with a ring and a photo that pulses`,
        figure: `${drawnSec.toFixed(1)} s`,
        bar: `${(1.5 * plainSec).toFixed(1)} s`,
        best: `${plainSec.toFixed(1)} s`,
      },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
};

async function exportSec(
  { page, dialogs }: RunningProgram,
  folder: string,
  assets: readonly MediaAsset[],
  clips: readonly Clip[],
): Promise<number> {
  const project = aProject([...clips]);
  project.assets.push(...assets);
  // The highlighted image lies on v3, so that track is put in before the project is loaded.
  project.tracks.unshift({
    id: 'v3',
    kind: 'video',
    name: 'Video 3',
    muted: false,
    hidden: false,
    locked: false,
  });
  // JSON is valid as a JavaScript expression, so the project can stand in the call as a literal.
  await page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await page.keyboard.down('Control');
  await page.keyboard.press('KeyE');
  await page.keyboard.up('Control');
  await landed(page);
  // The target is given before the clock starts, so that the time runs from the press on the
  // export button alone.
  await dialogs.answer(join(folder, 'edit.mp4'));
  const startMs = performance.now();
  await page.click(EXPORT);
  await page.waitForSelector('.dialog__files', LIMIT);
  const lengthSec = (performance.now() - startMs) / 1000;
  // Pressed after the time was taken; the next export starts from the window that this leaves
  // behind.
  await page.keyboard.press('Escape');
  return lengthSec;
}
