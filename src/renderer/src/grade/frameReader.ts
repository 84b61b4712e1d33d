import type { ColorGrade } from '#shared/types/grade';
import { drawScope, readPixels } from './gradePainter';
import { gradeTable } from './gradeTable';
import { pictureOf } from './mediaPicture';
import type { TrackFrame } from './trackFrame';
import type { PicturePart, ReadWish, ScopeWish } from './worker/messages';

// Frames are read on the painter's thread: on the window's, every tenth picture of a film that plays would be dropped.
// Null stands for what can't be read.

/** A part of a frame as shot, pixel by pixel. */
export function readPart(frame: TrackFrame, part: PicturePart): Promise<ImageData | null> {
  const { width: widthPx, height: heightPx } = part;
  return read(frame, { part, widthPx, heightPx, table: null });
}

/** A whole frame, at most this wide; as shot without a grade. */
export function sampleFrame(
  frame: TrackFrame,
  maxWidthPx: number,
  grade: ColorGrade | null,
): Promise<ImageData | null> {
  return read(frame, wholeFrame(frame, maxWidthPx, grade));
}

/** A scope of a whole frame with its own grade. */
export async function scopeOf(
  frame: TrackFrame,
  maxWidthPx: number,
  scope: ScopeWish,
): Promise<ImageBitmap | null> {
  const picture = await pictureOf(frame.media);
  const wish = wholeFrame(frame, maxWidthPx, frame.picture.grade);
  return picture ? drawScope({ ...wish, picture }, scope) : null;
}

async function read(frame: TrackFrame, wish: Omit<ReadWish, 'picture'>): Promise<ImageData | null> {
  const picture = await pictureOf(frame.media);
  return picture ? readPixels({ ...wish, picture }) : null;
}

function wholeFrame(
  { width, height }: TrackFrame,
  maxWidthPx: number,
  grade: ColorGrade | null,
): Omit<ReadWish, 'picture'> {
  const widthPx = Math.min(maxWidthPx, width);
  const heightPx = Math.max(1, Math.round((height / width) * widthPx));
  return { part: null, widthPx, heightPx, table: grade && gradeTable(grade) };
}
