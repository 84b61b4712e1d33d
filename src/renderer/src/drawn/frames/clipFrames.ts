// A drawn clip as frames of an export. Each shows the edit at its own time.

import { type PictureAt, pictureAt } from '#shared/compose/pictureLayers';
import type { PictureBox } from '#shared/compose/screenBox';
import { type FrameLoop, frameReading } from '#shared/export/frameReading';
import type { ClipIndex } from '#shared/project/clipIndex';
import { frameSpan } from '#shared/project/frameSpan';
import type { StripBox } from '#shared/types/exportLayer';
import type { Drawing } from '../drawing';
import { drawingOf } from '../drawnClip';
import { encode } from '../encode';

/** How a clip's frames come about. */
export interface FramePlan {
  /** The part of the canvas that any of the frames paints; null when none does. */
  readonly box: StripBox | null;
  /** The frames of the edit that have to be read, with what tells them apart. */
  readonly reads: readonly FrameRead[];
  readonly loops: readonly FrameLoop[];
}

export interface FrameRead {
  readonly frame: number;
  /** Equal for frames that show the same in a box of that size, whichever clip of the medium they belong to. */
  readonly look: string;
}

/** How many bytes of frames FFmpeg may keep to repeat a clip's loop: 30 whole frames of full HD. */
const MAX_KEPT_BYTES = 160_000_000;
/** The bytes of a pixel as FFmpeg keeps it, with its share of the colours. */
const PIXEL_BYTES = 2.5;

export function planFrames(index: ClipIndex, clipId: string): FramePlan {
  const { fps, width, height } = index.project.canvas;
  const clip = index.clip(clipId);
  if (!clip) return { box: null, reads: [], loops: [] };
  const { startSec, endSec } = index.window(clip);
  const { first, end } = frameSpan({ startSec, durSec: endSec - startSec }, fps);
  const drawings = Array.from({ length: end - first }, (_, at) => drawingAt(index, clipId, first + at));
  const box = reachBox(
    drawings.flatMap((drawing) => drawing?.bounds ?? []),
    width,
    height,
  );
  if (!box) return { box, reads: [], loops: [] };
  const looks = drawings.map((drawing) => lookOf(drawing, box));
  const { read, loops } = frameReading(looks, MAX_KEPT_BYTES / (box.w * box.h * PIXEL_BYTES));
  return { box, reads: read.map((at) => ({ frame: first + at, look: looks[at] ?? '' })), loops };
}

/** The part of a frame that lies in the box, as a PNG file. */
export async function drawFrame(
  index: ClipIndex,
  clipId: string,
  frame: number,
  { x, y, w, h }: StripBox,
  image: ImageBitmap | null,
): Promise<Blob> {
  const canvas = new OffscreenCanvas(w, h);
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('No drawing surface for the frames of an export.');
  surface.translate(-x, -y);
  drawingAt(index, clipId, frame)?.draw(surface, 1, image);
  return await encode(canvas);
}

function drawingAt(index: ClipIndex, clipId: string, frame: number): Drawing | null {
  const { project } = index;
  const clip = index.clip(clipId);
  const asset = clip && index.asset(clip.assetId);
  if (!asset) return null;
  const sec = frame / project.canvas.fps;
  const picture: PictureAt = pictureAt(project, clip, asset, index.window(clip), sec);
  return drawingOf(picture, sec);
}

/** What tells the drawing from others in a box of that size, wherever the box lies. Finer differences can't be seen. */
function lookOf(drawing: Drawing | null, { x, y }: StripBox): string {
  if (!drawing) return '';
  const { rect } = drawing.look;
  const inBox = { ...rect, centerX: rect.centerX - x, centerY: rect.centerY - y };
  return JSON.stringify({ ...drawing.look, rect: inBox }, (_key, value) =>
    typeof value === 'number' ? Math.round(value * 1e5) / 1e5 : value,
  );
}

/** The smallest box on even pixels that covers all of these on the canvas; null when there is nothing to cover. */
function reachBox(boxes: readonly PictureBox[], canvasW: number, canvasH: number): StripBox | null {
  const even = (value: number) => 2 * Math.floor(value / 2);
  const evenUp = (value: number) => 2 * Math.ceil(value / 2);
  const x = Math.max(0, even(Math.min(...boxes.map(({ left }) => left))));
  const y = Math.max(0, even(Math.min(...boxes.map(({ top }) => top))));
  const right = Math.min(canvasW, evenUp(Math.max(...boxes.map(({ left, width }) => left + width))));
  const bottom = Math.min(canvasH, evenUp(Math.max(...boxes.map(({ top, height }) => top + height))));
  const [w, h] = [even(right - x), even(bottom - y)];
  return w >= 2 && h >= 2 ? { x, y, w, h } : null;
}
