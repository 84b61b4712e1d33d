/*
 * Turns pointer and key input on a canvas into edits of one channel's curve. A press, a drag or an
 * arrow key puts a changed copy of the points in the hand, which is previewed and drawn at once;
 * the end of the gesture commits it. While something is held it hides the curve given by show(),
 * so a refresh from outside does not disturb the edit. The caller's handlers do the storing, and
 * the geometry of points and pixels is left to the curve point helpers.
 */
import { pointIn } from '#desktop/page/zoom';
import { clamp01 } from '#shared/easing';
import { curveFunction } from '#shared/grade/curveMath';
import { type CurveChannel, type CurvePoint, type GradeCurves, MAX_CURVE_POINTS } from '#shared/types/grade';
import { fw, refuse } from '../../faywick/fw';
import { DragLoop, type DragTool } from '../../parts/dragLoop';
import { attachInstrumentKeys } from '../../parts/instrumentKeys';
import { SharpCanvas } from '../../parts/sharpCanvas';
import type { ProjectStore } from '../../state/projectStore';
import {
  addedPoint,
  fromPx,
  hitPoint,
  isMiddlePoint,
  isOffWell,
  movedPoint,
  type WellSize,
  within,
} from './curvePoints';
import { drawCurves } from './drawCurves';

/** How far an arrow key moves a point. */
const KEY_STEP = 0.01;

/**
 * Each change of the held points brings a preview, and the end of the edit one commit. Both get
 * the curve as it would stay, without a point that is being taken off.
 */
export interface CurveHandlers {
  preview(points: readonly CurvePoint[]): void;
  /** Ends what the previews began; `isTakenOff` when it took a point away. */
  commit(points: readonly CurvePoint[], isTakenOff: boolean): void;
  /** The point that a readout tells of: in the hand, under the pointer, or the curve's at the pointer. */
  onPoint(point: CurvePoint | null): void;
}

/** A point in the hand. */
interface HeldPoint {
  /**
   * Still holds the point that is to be taken off, so dragging it back into the well restores it.
   */
  readonly points: readonly CurvePoint[];
  readonly at: number;
  readonly isTakenOff: boolean;
}

/** Where a channel's curve is bent: by points that are added, dragged and taken off. */
export class CurveWell {
  readonly el: HTMLCanvasElement;
  readonly #handlers: CurveHandlers;
  readonly #canvas: SharpCanvas;
  readonly #loop: DragLoop;
  /**
   * Null until the first show(); presses, hovering and drawing do nothing until then.
   */
  #curves: GradeCurves | null = null;
  #channel: CurveChannel = 'master';
  /**
   * The index of the highlighted point among the current points, and the one that the keys act on;
   * -1 for none.
   */
  #hot = -1;
  /**
   * While set, its points stand in for those of the shown curve.
   */
  #held: HeldPoint | null = null;

  constructor(store: ProjectStore, handlers: CurveHandlers) {
    this.#handlers = handlers;
    this.#canvas = new SharpCanvas('curve-well', (ctx, width, height) => this.#draw(ctx, { width, height }));
    const { el } = this.#canvas;
    this.el = el;
    this.#loop = new DragLoop(
      el,
      store,
      (event) => pointIn(el, event),
      () => this.#release(),
    );
    fw()?.attachTip(el, {
      name: 'Curve',
      desc:
        'Press to add a point and drag it. Drag a point to move it. Drag a middle point off the well, or ' +
        'double-click it, to take it away.',
    });
    el.addEventListener('pointerdown', (press) => this.#press(press));
    el.addEventListener('pointermove', (event) => this.#hover(event));
    el.addEventListener('pointerleave', () => {
      // A drag may leave the well, and its readout must then go on.
      if (!this.#held) this.#handlers.onPoint(null);
    });
    el.addEventListener('dblclick', (event) => {
      if (!event.altKey) this.#takeOff(this.#pointAt(event));
    });
    this.#attachKeys();
  }

  /** Silent; a point that is held stays in the hand. */
  show(curves: GradeCurves, channel: CurveChannel): void {
    // The index belongs to the old channel's points and could mean another point, or none, in the
    // new one.
    if (channel !== this.#channel) this.#hot = -1;
    this.#curves = curves;
    this.#channel = channel;
    this.#canvas.redraw();
  }

  /** Lets go of the point, where it is. */
  drop(): void {
    this.#loop.drop();
    this.#hot = -1;
  }

  /**
   * The held points come first, so hits, keys and drawing work on the curve as it looks now.
   */
  get #points(): readonly CurvePoint[] {
    return this.#held?.points ?? this.#curves?.[this.#channel] ?? [];
  }

  #pointAt(event: MouseEvent): number {
    const { x, y } = pointIn(this.el, event);
    return hitPoint(this.#canvas, this.#points, x, y);
  }

  #press(press: PointerEvent): void {
    if (this.#loop.isHeld || press.button !== 0 || press.altKey || !this.#curves) return;
    // With the keyboard on the well, the arrow keys would no longer move the playhead.
    press.preventDefault();
    const { x, y } = pointIn(this.el, press);
    const at = this.#pointAt(press);
    // A press on a point takes that one; elsewhere it adds a point, which is then in the hand and
    // can be dragged on in the same gesture.
    const taken = at >= 0 ? { points: this.#points, at } : this.#add(fromPx(this.#canvas, x, y));
    if (!taken) return;
    this.#loop.hold(this.#dragTool(), press);
    this.#hold({ ...taken, isTakenOff: false });
  }

  #add(place: CurvePoint): Pick<HeldPoint, 'points' | 'at'> | null {
    if (this.#points.length >= MAX_CURVE_POINTS) {
      refuse(
        this.el,
        `Curves: a curve holds at most ${MAX_CURVE_POINTS} points. Drag one off the well to free a place.`,
      );
      return null;
    }
    const added = addedPoint(this.#points, place);
    if (!added) {
      refuse(this.el, 'Curves: too close to a point that is already there. Drag that one instead.');
    }
    return added;
  }

  #dragTool(): DragTool {
    return {
      edits: true,
      onMove: (x, y) => {
        if (!this.#held) return;
        // Worked out afresh at each move: a middle point more than 22 px outside the well counts
        // as taken off, and counts as kept again once it is back. The first and last point cannot
        // be taken off.
        const { at } = this.#held;
        const points = movedPoint(this.#held.points, at, fromPx(this.#canvas, x, y));
        this.#hold({ points, at, isTakenOff: isMiddlePoint(points, at) && isOffWell(this.#canvas, x, y) });
      },
      onUp: () => this.#commit(),
      // A press without a drag has to commit too, or a point added by a plain click would stay a
      // mere preview.
      onClick: () => this.#commit(),
    };
  }

  #hold(held: HeldPoint): void {
    this.#held = held;
    this.#hot = held.at;
    this.#handlers.onPoint(held.points[held.at] ?? null);
    this.#handlers.preview(left(held));
    this.#canvas.redraw();
  }

  #commit(): void {
    const held = this.#held;
    if (!held) return;
    // Emptied before the handler runs, so that a show() called from within it draws the shown
    // curve and not the held one.
    this.#held = null;
    if (held.isTakenOff) this.#hot = -1;
    this.#handlers.commit(left(held), held.isTakenOff);
    this.#canvas.redraw();
  }

  /** However the drag ended. */
  #release(): void {
    // After a commit this is already null; without one, the held points are given up and the shown
    // curve returns.
    this.#held = null;
    this.#canvas.redraw();
  }

  #takeOff(at: number): void {
    // Turns away -1 as well as both end points, without a message.
    if (!isMiddlePoint(this.#points, at)) return;
    this.#held = { points: this.#points, at, isTakenOff: true };
    this.#commit();
  }

  #hover(event: PointerEvent): void {
    if (this.#held || !this.#curves) return;
    const at = this.#pointAt(event);
    const { x, y } = pointIn(this.el, event);
    // The margin round the curve gives values outside 0 to 1: in a well 212 wide, x = 2 is (2 - 6)
    // / 200 = -0.02, read as 0.
    const value = clamp01(fromPx(this.#canvas, x, y).x);
    // Off every point the index is -1, so the readout falls back to the curve's own value there.
    this.#handlers.onPoint(this.#points[at] ?? { x: value, y: curveFunction(this.#points)(value) });
    this.#setHot(at);
  }

  #setHot(at: number): void {
    if (at === this.#hot) return;
    this.#hot = at;
    this.#canvas.redraw();
  }

  #attachKeys(): void {
    // Stops at the first and last point. From -1, either key picks the first.
    const pick = (step: number) => this.#setHot(within(0, this.#hot + step, this.#points.length - 1));
    attachInstrumentKeys(this.el, {
      hint:
        'Curve: the arrow keys move a point (Shift: finer), Page Up and Page Down pick another, Enter adds one, ' +
        'Delete takes it away.',
      move: (x, y, isFine) => {
        // With no point picked, the first one moves.
        const at = Math.max(0, this.#hot);
        const point = this.#points[at];
        if (!point) return;
        const step = isFine ? KEY_STEP / 4 : KEY_STEP;
        const to = { x: point.x + x * step, y: point.y + y * step };
        // Builds on the held points, so repeated keys add up: three steps of 0.01 move it by 0.03
        // before end() commits them as one edit.
        this.#hold({ points: movedPoint(this.#points, at, to), at, isTakenOff: false });
      },
      end: () => this.#commit(),
      others: {
        PageUp: () => pick(1),
        PageDown: () => pick(-1),
        Enter: () => this.#addBesideHot(),
        Delete: () => this.#takeOff(this.#hot),
      },
    });
  }

  /** On the curve, half way to the next point. */
  #addBesideHot(): void {
    // The last point has no next one, so it uses the gap before it: with 3 points and the last one
    // hot, this is 1. A curve of fewer than two points ends at the check below.
    const at = within(0, this.#hot, this.#points.length - 2);
    const [point, next] = this.#points.slice(at);
    if (!point || !next) return;
    const x = (point.x + next.x) / 2;
    const added = this.#add({ x, y: curveFunction(this.#points)(x) });
    if (!added) return;
    // The commit takes its points from the hand, so they have to be put there first.
    this.#hold({ ...added, isTakenOff: false });
    this.#commit();
  }

  #draw(ctx: CanvasRenderingContext2D, size: WellSize): void {
    if (!this.#curves) return;
    drawCurves(ctx, size, {
      curves: { ...this.#curves, [this.#channel]: this.#points },
      channel: this.#channel,
      hot: this.#hot,
      isTakenOff: this.#held?.isTakenOff ?? false,
    });
  }
}

/** The points that stay when the one in the hand is let go of. */
function left({ points, at, isTakenOff }: HeldPoint): readonly CurvePoint[] {
  // Makes a copy, so the held points stay whole while the drag goes on.
  return isTakenOff ? points.toSpliced(at, 1) : points;
}
