import { make } from '../../parts/make';
import { coveredPixels } from '../../parts/sharpCanvas';

/**
 * Two drawing surfaces that fill an element, one over the other: the ground and the marks that move on it. They
 * are as fine as the screen, whatever the page's zoom, and cleared and drawn whole.
 */
export class Surfaces {
  readonly ground: CanvasRenderingContext2D;
  readonly marks: CanvasRenderingContext2D;
  /** The element's size in layout pixels. */
  width = 0;
  height = 0;
  /** Device pixels in a layout pixel. */
  scale = 1;
  readonly #root: HTMLElement;
  #pixelRatio = devicePixelRatio;

  constructor(root: HTMLElement, onLost: () => void, onResized: () => void) {
    this.#root = root;
    this.ground = addSurface(root, onLost);
    this.marks = addSurface(root, onLost);
    this.#resize();
    new ResizeObserver(([entry]) => {
      this.#resize(entry?.devicePixelContentBoxSize[0]);
      onResized();
    }).observe(this.marks.canvas, { box: 'device-pixel-content-box' });
  }

  /** The one on top, which gets the pointer. */
  get top(): HTMLCanvasElement {
    return this.marks.canvas;
  }

  /** Follows a change of the screen that left the element's size alone; answers whether there was one. */
  followScreen(): boolean {
    if (devicePixelRatio === this.#pixelRatio) return false;
    this.#resize();
    return true;
  }

  /** An empty surface on which everything is laid out in layout pixels. */
  clear(surface: CanvasRenderingContext2D): void {
    surface.setTransform(this.scale, 0, 0, this.scale, 0, 0);
    surface.clearRect(0, 0, this.width, this.height);
  }

  #resize(covered?: ResizeObserverSize): void {
    this.#pixelRatio = devicePixelRatio;
    this.width = this.#root.clientWidth;
    this.height = this.#root.clientHeight;
    const size = coveredPixels(this.top, covered);
    this.scale = this.width > 0 ? size.width / this.width : 1;
    for (const { canvas } of [this.ground, this.marks]) Object.assign(canvas, size);
  }
}

function addSurface(root: HTMLElement, onLost: () => void): CanvasRenderingContext2D {
  const canvas = make('canvas', 'timeline-surface');
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The timeline needs a drawing surface.');
  canvas.addEventListener('contextrestored', onLost);
  root.append(canvas);
  return context;
}
