/*
 * Paints a title onto a 2D surface, and makes a picture of it. For a picture, the faces are loaded
 * first, because both measuring and painting need them; then the layout gives the size of an
 * offscreen canvas, and the same layout places what is painted on it. Background, box and words go
 * down in that order, each over the last.
 */
import type { TitleLayout } from '#shared/titles/titleLayout';
import type { TitleDoc } from '#shared/types/title';
import { pictureOn } from '../drawn/picture';
import type { Surface } from '../drawn/surface';
import { loadFaces } from '../drawn/words';
import type { DrawnPicture } from '../state/ports';
import { fontFor, titleLayoutFor } from './titleFont';

const BOX_COLOR = 'rgba(0, 0, 0, 0.62)';
const OUTLINE_COLOR = 'rgba(0, 0, 0, 0.9)';

export function drawTitle(ctx: Surface, doc: TitleDoc, layout: TitleLayout): void {
  const { size, color, outline, background } = doc;
  const { width, height, box, lines, lineHeight } = layout;
  if (layout.paintBackground && background !== null) {
    ctx.fillStyle = background;
    ctx.fillRect(0, 0, width, height);
  }
  if (box) {
    ctx.fillStyle = BOX_COLOR;
    ctx.beginPath();
    // The corners grow with the letters up to a radius of 24: size 60 gives 12, size 120 and above
    // give 24.
    ctx.roundRect(box.x, box.y, box.w, box.h, Math.min(24, 0.2 * size));
    ctx.fill();
  }
  ctx.font = fontFor(doc);
  ctx.textRendering = 'geometricPrecision';
  ctx.textAlign = 'left';
  ctx.textBaseline = 'top';
  ctx.lineJoin = 'round';
  ctx.lineWidth = Math.max(2, 0.12 * size);
  ctx.strokeStyle = OUTLINE_COLOR;
  ctx.fillStyle = color;
  for (const { text, direction, x, y } of lines) {
    // In the middle of its line.
    const top = y + (lineHeight - size) / 2;
    ctx.direction = direction;
    // A stroke runs along the middle of the letters' edge, so the fill has to come second to cover
    // its inner half. At size 50 the line is 6 wide, and 3 of that shows outside.
    if (outline) ctx.strokeText(text, x, top);
    ctx.fillText(text, x, top);
  }
}

export async function titleToPng(doc: TitleDoc, canvasW: number, canvasH: number): Promise<DrawnPicture> {
  await loadFaces(fontFor(doc), doc.text);
  const layout = titleLayoutFor(doc, canvasW, canvasH);
  const width = Math.max(2, layout.width);
  const height = Math.max(2, layout.height);
  const surface = new OffscreenCanvas(width, height);
  const ctx = surface.getContext('2d');
  if (!ctx) throw new Error('No 2D canvas');
  drawTitle(ctx, doc, layout);
  return await pictureOn(surface);
}
