import { make } from '../../parts/make';
import { SharpCanvas } from '../../parts/sharpCanvas';
import { drawChamferFrame, innerChamfer, octagonPoints } from './chamferFrame';

const GROOVE = { inset: 4, bevel: 5, chamfer: 14, groove: true, lit: [150, 160, 176] } as const;

/** The raised frame around the page; the page's corners follow its inner edge. */
export class StoryboardFrame {
  readonly el: HTMLElement;
  readonly #page: HTMLElement;
  readonly #canvas: SharpCanvas;

  constructor(page: HTMLElement) {
    this.#page = page;
    this.#canvas = new SharpCanvas('page-frame__canvas', (ctx, width, height) => {
      drawChamferFrame(ctx, 0, 0, width, height, editorFrame(page.offsetHeight));
    });
    this.el = make('div', 'page-frame', this.#canvas.el, page);
  }

  /** What a page of about this height leaves for its frame on each side. */
  bevelFor(height: number): number {
    return editorFrame(height).bevel;
  }

  /** After the page was laid out. */
  layout(): void {
    const { offsetWidth: width, offsetHeight: height } = this.#page;
    const { bevel, chamfer } = editorFrame(height);
    this.el.style.padding = `${bevel}px`;
    this.#page.style.clipPath = octagonClipPath(innerChamfer(chamfer, bevel), width, height);
    this.#canvas.redraw();
  }
}

/** The groove along the window's edge. */
export function storyboardWindowFrame(): HTMLElement {
  const { inset, ...style } = GROOVE;
  const canvas = new SharpCanvas('storyboard-groove', (ctx, width, height) => {
    drawChamferFrame(ctx, inset, inset, width - 2 * inset, height - 2 * inset, style);
  });
  return canvas.el;
}

function editorFrame(height: number): { bevel: number; chamfer: number } {
  const part = (share: number, min: number, max: number) =>
    Math.min(max, Math.max(min, Math.round(share * height)));
  return { bevel: part(0.03, 6, 14), chamfer: part(0.085, 14, 56) };
}

function octagonClipPath(chamfer: number, width: number, height: number): string {
  const corners = octagonPoints(0, 0, width, height, chamfer);
  return `polygon(${corners.map(([x, y]) => `${x.toFixed(2)}px ${y.toFixed(2)}px`).join()})`;
}
