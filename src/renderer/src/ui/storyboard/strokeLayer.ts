import type { StoryboardStroke } from '#shared/types/storyboard';
import { make } from '../../parts/make';
import { Surfaces } from '../timeline/surfaces';
import { drawStroke } from './drawStoryboard';

/** The pen lines. Finished ones stay on a surface of their own, so that a new one never waits for them. */
export class StrokeLayer {
  readonly el = make('div', 'page-strokes');
  readonly #surfaces: Surfaces;
  /** Screen pixels for each canvas pixel. */
  #scale = 1;
  #drawn: readonly StoryboardStroke[] = [];

  constructor() {
    const redraw = () => {
      const strokes = this.#drawn;
      this.#drawn = [];
      this.#surfaces.clear(this.#surfaces.ground);
      this.render(strokes, this.#scale);
    };
    this.#surfaces = new Surfaces(this.el, redraw, redraw);
  }

  render(strokes: readonly StoryboardStroke[], scale: number): void {
    const { ground } = this.#surfaces;
    const isLonger = this.#drawn.every((stroke, at) => stroke === strokes[at]) && scale === this.#scale;
    this.#scale = scale;
    if (!isLonger) this.#surfaces.clear(ground);
    for (const stroke of isLonger ? strokes.slice(this.#drawn.length) : strokes) this.#draw(ground, stroke);
    this.#drawn = strokes;
  }

  /** Draws the end of the line that the pen is at, from its last few points on. */
  extend(stroke: StoryboardStroke, fromPoint: number): void {
    const points = stroke.points.slice(Math.max(0, fromPoint) * 2);
    this.#draw(this.#surfaces.marks, { ...stroke, points });
  }

  /** The pen has left the page. */
  lift(): void {
    this.#surfaces.clear(this.#surfaces.marks);
  }

  #draw(ctx: CanvasRenderingContext2D, stroke: StoryboardStroke): void {
    ctx.save();
    ctx.scale(this.#scale, this.#scale);
    drawStroke(ctx, stroke);
    ctx.restore();
  }
}
