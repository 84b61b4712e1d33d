/*
 * Shows one drawn picture on its own canvas, sized in the pixels of the screen. Each `show` sets
 * the stacking, then draws only if the look, size, box or image has changed. `stepBack` leaves the
 * last drawing in place at a lower level, until `dispose` or another `show`.
 */
import type { PlacedRect } from '#shared/compose/placeSource';
import { screenBox } from '#shared/compose/screenBox';
import type { Canvas } from '#shared/types/project';
import { motionImage } from '../../../drawn/motionImages';
import { BEHIND, type Display, type StackedDrawing } from './moment';

/** A picture that the program draws itself, on a surface as large as the frame. */
export class DrawnLayer {
  readonly #canvas = document.createElement('canvas');
  #drawn = '';
  #image: ImageBitmap | null = null;
  #level = 0;

  constructor(parent: HTMLElement) {
    this.#canvas.className = 'preview-layer drawn-layer';
    parent.append(this.#canvas);
  }

  show(
    { picture, level, drawing }: StackedDrawing,
    canvas: Canvas,
    display: Display,
    isBoxShown: boolean,
  ): void {
    const surface = this.#canvas;
    // Stacking is set before the early return below, so a layer that stepped back comes forward
    // again even if its drawing is unchanged.
    this.#level = level;
    surface.style.zIndex = String(level);
    // From canvas units to screen pixels: scale 0.25 at a pixel ratio of 2 gives 0.5, so a canvas
    // 1920 wide gets a surface of 960.
    const pxScale = display.scale * display.pixelRatio;
    const width = Math.max(1, Math.round(canvas.width * pxScale));
    const height = Math.max(1, Math.round(canvas.height * pxScale));
    const image = drawing.file && motionImage(drawing.file);
    const wanted = JSON.stringify([drawing.look, width, height, isBoxShown]);
    // The image is compared by identity, apart from the text, so one that arrives later causes a
    // new drawing.
    if (wanted === this.#drawn && image === this.#image) return;
    this.#drawn = wanted;
    this.#image = image;

    // Setting a canvas's size clears it and its buffer, even to the same value, so it is done only
    // on a change.
    if (surface.width !== width || surface.height !== height) Object.assign(surface, { width, height });
    const ctx = surface.getContext('2d');
    if (!ctx) return;
    // Clears the last drawing and its transform; otherwise the scales would multiply from one
    // drawing to the next.
    ctx.reset();
    ctx.scale(pxScale, pxScale);
    drawing.draw(ctx, pxScale, image);
    if (isBoxShown) drawBox(ctx, picture.rect, pxScale);
  }

  /** Leaves the picture on screen, behind the one that takes its place. */
  stepBack(): void {
    this.#canvas.style.zIndex = String(this.#level - BEHIND);
  }

  dispose(): void {
    this.#canvas.remove();
  }
}

/** Dashed in dark and light, so that it reads on any picture. */
function drawBox(ctx: CanvasRenderingContext2D, rect: PlacedRect, pxScale: number): void {
  // The context is scaled, so one screen pixel is 1 / pxScale units: 2 units at a scale of 0.5.
  const pixel = 1 / pxScale;
  const { left, top, width, height } = screenBox(rect);
  ctx.lineWidth = pixel;
  ctx.setLineDash([5 * pixel, 4 * pixel]);
  ctx.strokeStyle = 'rgba(0,0,0,.7)';
  ctx.strokeRect(left + pixel, top + pixel, width, height);
  ctx.strokeStyle = 'rgba(255,255,255,.85)';
  ctx.strokeRect(left, top, width, height);
}
