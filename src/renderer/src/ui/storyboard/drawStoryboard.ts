/*
 * Paints a storyboard document onto an offscreen canvas and returns it as a picture. Pictures and
 * font faces are loaded first, because canvas drawing cannot wait for them. Then come the layers
 * from the bottom up: pictures, strokes, texts. Strokes and texts set the context's styles they
 * need themselves, so nothing carries over from one to the next.
 */
import { directionOf } from '#shared/readingDirection';
import type { StoryboardDoc, StoryboardStroke, StoryboardText } from '#shared/types/storyboard';
import { pictureOn } from '../../drawn/picture';
import type { Surface } from '../../drawn/surface';
import { loadFaces } from '../../drawn/words';
import type { DrawnPicture } from '../../state/ports';
import { loadPictures } from './pagePictures';
import { storyboardFont, TEXT_LINE_HEIGHT } from './storyboardFont';

/** A single point is a dot. */
export function drawStroke(ctx: Surface, { color, width, points }: StoryboardStroke): void {
  const [x = 0, y = 0] = points;
  ctx.beginPath();
  // `points` is a flat list of x and y in turn, so two numbers are one point. It becomes a filled
  // circle as wide as the line.
  if (points.length === 2) {
    ctx.fillStyle = color;
    ctx.arc(x, y, width / 2, 0, 2 * Math.PI);
    ctx.fill();
    return;
  }
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  ctx.strokeStyle = color;
  ctx.lineWidth = width;
  // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
  for (let at = 0; at < points.length; at += 2) ctx.lineTo(points[at] as number, points[at + 1] as number);
  ctx.stroke();
}

/** The letters stand where a text box of the page has them. */
function drawText(ctx: Surface, { x, y, text, color, size }: StoryboardText): void {
  const lineHeight = size * TEXT_LINE_HEIGHT;
  ctx.font = storyboardFont(size);
  ctx.fillStyle = color;
  ctx.textAlign = 'left';
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = ctx.measureText('');
  // Centres the font's own box in the line, as CSS does. With y 100, line height 30, ascent 18 and
  // descent 6, 3 are left above and the baseline is at 121.
  const baseline = y + (lineHeight - ascent - descent) / 2 + ascent;
  for (const [at, line] of text.split('\n').entries()) {
    // A text box asks no further.
    const [firstLetter = ''] = /\p{L}/u.exec(line) ?? [];
    // Set for each line by its first letter, so one text can mix directions; `textAlign` stays
    // left, so x is the left edge either way.
    ctx.direction = directionOf(firstLetter);
    ctx.fillText(line, x, baseline + at * lineHeight);
  }
}

/** The whole page; where nothing is drawn, what lies under it shows. */
export async function renderStoryboard(
  doc: StoryboardDoc,
  width: number,
  height: number,
): Promise<DrawnPicture> {
  const { images = [], strokes, texts } = doc;
  const [loaded] = await Promise.all([
    loadPictures(doc),
    ...texts.map(({ text, size }) => loadFaces(storyboardFont(size), text)),
  ]);
  const surface = new OffscreenCanvas(width, height);
  const ctx = surface.getContext('2d');
  if (!ctx) throw new Error('No 2D canvas');
  for (const { path, x, y, w, h } of images) {
    const image = loaded.get(path);
    // A picture that was not loaded is left out, and the rest of the page is still drawn.
    if (image) ctx.drawImage(image, x, y, w, h);
  }
  for (const stroke of strokes) drawStroke(ctx, stroke);
  for (const text of texts) drawText(ctx, text);
  return await pictureOn(surface);
}
