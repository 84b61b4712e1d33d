/*
 * Paints the view's ghost mask onto a canvas laid over the preview frame. The surface's own
 * callback and a change of the store lead to the same draw. That draw shows the surface when the
 * mask has the project canvas's size, then scales the mask to the surface's pixels.
 */
import { GHOST_RGB } from '../../faywick/icons/ghostGlyph';
import type { ProjectStore } from '../../state/projectStore';
import type { GhostMask } from '../../state/view';
import { frameSurface } from '../preview/frameSurface';

/** The ghost's outline over the pictures. */
export class GhostOverlay {
  readonly #store: ProjectStore;
  readonly #surface: HTMLCanvasElement;
  #drawn: GhostMask | null = null;

  constructor(frame: HTMLElement, store: ProjectStore) {
    this.#store = store;
    this.#surface = frameSurface(frame, 'ghost-overlay', () => this.#draw());
    store.subscribeToChanges(() => {
      // Compared by identity, so changes that leave the mask alone cost no repaint.
      if (this.#mask !== this.#drawn) this.#draw();
    });
  }

  get #mask(): GhostMask | null {
    return this.#store.view.ghost?.mask ?? null;
  }

  #draw(): void {
    const { canvas } = this.#store.project;
    const mask = this.#mask;
    // Noted before the early return, so a mask that cannot be shown is not tried again at each
    // change.
    this.#drawn = mask;
    // On a canvas of another shape it would be drawn out of shape.
    const isShown = mask?.width === canvas.width && mask.height === canvas.height;
    this.#surface.classList.toggle('is-shown', isShown);
    const ctx = isShown && this.#surface.getContext('2d');
    if (!ctx) return;
    const { width, height } = this.#surface;
    // Starts transparent, and putting it replaces the old pixels, so nothing has to be cleared.
    const picture = ctx.createImageData(width, height);
    paintMask(mask, picture.data, width, height);
    ctx.putImageData(picture, 0, 0);
  }
}

/** Paints the outline into an empty picture of any size: smaller, it stays whole; larger, its pixels grow. */
function paintMask(mask: GhostMask, rgba: Uint8ClampedArray, width: number, height: number): void {
  const pixels = new Uint32Array(rgba.buffer);
  // Built from bytes, so the word has the platform's own byte order.
  const [color = 0] = new Uint32Array(Uint8Array.of(...GHOST_RGB, 255).buffer);
  const [scaleX, scaleY] = [width / mask.width, height / mask.height];
  for (let pixel = mask.data.indexOf(1); pixel >= 0; pixel = mask.data.indexOf(1, pixel + 1)) {
    const x = pixel % mask.width;
    const y = Math.floor(pixel / mask.width);
    const left = Math.floor(x * scaleX);
    const top = Math.floor(y * scaleY);
    // At least one pixel wide: at scale 0.5, x = 0 would end at 0, so it ends at 1. At scale 2.5,
    // x = 1 covers 2 up to 5.
    const right = Math.max(left + 1, Math.floor((x + 1) * scaleX));
    const bottom = Math.max(top + 1, Math.floor((y + 1) * scaleY));
    for (let row = top; row < bottom; row += 1) {
      pixels.fill(color, row * width + left, row * width + right);
    }
  }
}
