import { make } from './make';

/** Draws on an empty surface, laid out in the canvas's own layout pixels. */
export type Draw = (ctx: CanvasRenderingContext2D, width: number, height: number) => void;

/** A small drawing surface, as large as the page lays it out and as fine as the screen. */
export class SharpCanvas {
  readonly el: HTMLCanvasElement;
  /** In layout pixels; nothing while it is not laid out. */
  width = 0;
  height = 0;
  readonly #draw: Draw;

  constructor(className: string, draw: Draw) {
    this.el = make('canvas', className);
    this.#draw = draw;
    // Its size is noted when it changes: asking at every drawing would make the browser lay out the page.
    new ResizeObserver(([entry]) => {
      this.width = this.el.clientWidth;
      this.height = this.el.clientHeight;
      Object.assign(this.el, coveredPixels(this.el, entry?.devicePixelContentBoxSize[0]));
      this.redraw();
    }).observe(this.el, { box: 'device-pixel-content-box' });
  }

  /** Device pixels for each layout pixel. */
  get scale(): number {
    return this.width > 0 ? this.el.width / this.width : 1;
  }

  redraw(): void {
    const ctx = this.width > 0 ? this.el.getContext('2d') : null;
    if (!ctx) return;
    ctx.reset();
    ctx.scale(this.scale, this.scale);
    this.#draw(ctx, this.width, this.height);
  }
}

/**
 * How many device pixels lie under a canvas: those that the browser says are covered, except on a pretended screen,
 * where it counts the real one's.
 */
export function coveredPixels(
  canvas: HTMLCanvasElement,
  covered?: ResizeObserverSize,
): { width: number; height: number } {
  const box = canvas.getBoundingClientRect();
  const whole = (length: number, said = length) => Math.floor(Math.abs(said - length) <= 1 ? said : length);
  return {
    width: whole(box.width * devicePixelRatio, covered?.inlineSize),
    height: whole(box.height * devicePixelRatio, covered?.blockSize),
  };
}
