// FFmpeg can't draw drawn clips and moving stills: the window makes their frames before an export.

import { isDrawnClip, motionOf } from '#shared/compose/clipPicture';
import { seenClips } from '#shared/compose/seenAndHeard';
import { drawnPattern } from '#shared/export/drawnFrames';
import { ClipIndex } from '#shared/project/clipIndex';
import type { DrawnFramesJob, DrawnFramesLayer } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { FrameDrawers } from '../../drawn/frames/frameDrawers';
import { type FramePicture, SharedFrames } from '../../drawn/frames/sharedFrames';
import { loadMotionImage } from '../../drawn/motionImages';
import { ports } from '../../state/ports';

/** Frames for each hand-over to the main process. */
const BATCH = 12;
/** The pictures have this index in the folder. The strips, which are made of the pictures, have the next ones. */
const PICTURES = 0;
const FIRST_STRIP = 1;

/** Answers where the frames lie, or nothing when there are none to draw. The export removes the frames. */
export async function prepareDrawnFrames(
  project: Project,
  signal: AbortSignal,
  onFrame: (done: number, total: number) => void,
): Promise<DrawnFramesJob | undefined> {
  const clips = seenClips(new ClipIndex(project)).filter(({ clip, asset }) => isDrawnClip(clip, asset));
  if (clips.length === 0) return undefined;
  const drawers = new FrameDrawers(project);
  const stop = () => drawers.end();
  signal.addEventListener('abort', stop);
  try {
    const shared = new SharedFrames();
    const layers: DrawnFramesLayer[] = [];
    const plans = await Promise.all(clips.map(({ clip }) => drawers.plan(clip.id)));
    for (const [at, { box, reads, loops }] of plans.entries()) {
      const seen = clips[at];
      if (!seen || !box) continue;
      const pattern = drawnPattern(FIRST_STRIP + shared.add(seen, box, reads));
      const frames = { pattern, count: reads.length, loops: [...loops], ...box };
      layers.push({ clipId: seen.clip.id, frames });
    }
    signal.throwIfAborted();
    return layers.length > 0 ? { dir: await drawAll(drawers, shared, signal, onFrame), layers } : undefined;
  } finally {
    signal.removeEventListener('abort', stop);
    drawers.end();
  }
}

/** Answers the folder where the strips lie. */
async function drawAll(
  drawers: FrameDrawers,
  { pictures, strips }: SharedFrames,
  signal: AbortSignal,
  onFrame: (done: number, total: number) => void,
): Promise<string> {
  const { main } = ports;
  onFrame(0, pictures.length);
  const neededBytes = await expectedBytes(drawers, pictures);
  signal.throwIfAborted();
  const dir = await main.makeDrawnFolder(neededBytes);
  try {
    // While one batch is handed over, the next one is drawn.
    let ahead = draw(drawers, pictures.slice(0, BATCH));
    for (let first = 0; first < pictures.length; first += BATCH) {
      const next = draw(drawers, pictures.slice(first + BATCH, first + 2 * BATCH));
      // A failure is heard when the batch's turn comes.
      next.catch(() => {});
      const pngs = await ahead;
      signal.throwIfAborted();
      await main.writeDrawnFrames(dir, PICTURES, first, pngs);
      onFrame(first + pngs.length, pictures.length);
      ahead = next;
    }
    for (const [at, strip] of strips.entries()) {
      signal.throwIfAborted();
      await main.repeatDrawnFrames(dir, PICTURES, FIRST_STRIP + at, strip);
    }
    return dir;
  } catch (error) {
    await main.removeDrawnFrames(dir);
    throw error;
  }
}

/** An estimate: the mean size of a few pictures from all over the edit, times their number. */
async function expectedBytes(drawers: FrameDrawers, pictures: readonly FramePicture[]): Promise<number> {
  const step = pictures.length / BATCH;
  const some = pictures.filter((_, at) => Math.floor((at + 1) / step) > Math.floor(at / step));
  const bytes = (await draw(drawers, some)).reduce((sum, { length }) => sum + length, 0);
  return (bytes / some.length) * pictures.length;
}

function draw(drawers: FrameDrawers, pictures: readonly FramePicture[]): Promise<Uint8Array[]> {
  const pngs = pictures.map(async ({ clip, asset, frame, box }) => {
    const image = motionOf(clip, asset) ? await loadMotionImage(asset) : null;
    const png = await drawers.draw(clip.id, frame, box, image);
    return new Uint8Array(await png.arrayBuffer());
  });
  return Promise.all(pngs);
}
