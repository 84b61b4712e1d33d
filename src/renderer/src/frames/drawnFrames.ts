/*
 * Turns the pictures that have a drawing of their own into PNGs of the canvas's size, tagged with
 * their clip's id. They are made concurrently but come back in the order given, and one failure
 * rejects the whole batch.
 */
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { DrawnFrame } from '#shared/types/exportJob';
import type { Canvas, MediaAsset } from '#shared/types/project';
import type { Drawing } from '../drawn/drawing';
import { drawingOf } from '../drawn/drawnClip';
import { loadMotionImage } from '../drawn/motionImages';
import { pngBytes } from '../drawn/png';
import { ports } from '../state/ports';

const LOAD_TIMEOUT_MS = 10_000;

/** The pictures among these that the program draws itself, each on a canvas of its own. */
export function drawnFrames(
  pictures: readonly PictureAt[],
  sec: number,
  canvas: Canvas,
): Promise<DrawnFrame[]> {
  const drawn = pictures.map(async (picture) => {
    const drawing = drawingOf(picture, sec);
    // An empty list stands for a picture without a drawing, and flat() drops it: [[a], [], [b]]
    // becomes [a, b].
    return drawing ? [await drawFrame(picture, drawing, canvas)] : [];
  });
  return Promise.all(drawn).then((frames) => frames.flat());
}

async function drawFrame(
  { clip }: PictureAt,
  drawing: Drawing,
  { width, height }: Canvas,
): Promise<DrawnFrame> {
  const image = drawing.file && (await loaded(drawing.file));
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('no drawing surface.');
  drawing.draw(surface, 1, image);
  return { clipId: clip.id, png: await pngBytes(canvas) };
}

function loaded(asset: MediaAsset): Promise<ImageBitmap> {
  // This promise can only reject. Losing the race does not cancel the load, and a timeout after a
  // finished load is ignored.
  const tooLate = ports.wait(LOAD_TIMEOUT_MS).then(() => {
    throw new Error('Loading the picture took too long.');
  });
  return Promise.race([loadMotionImage(asset), tooLate]);
}
