import { pointIn } from '#desktop/page/zoom';
import type { GradeWheel, WheelName } from '#shared/types/grade';
import { complete, fw } from '../../faywick/fw';
import { DragLoop, type DragTool } from '../../parts/dragLoop';
import { attachInstrumentKeys } from '../../parts/instrumentKeys';
import { bezel, make, setText } from '../../parts/make';
import { SharpCanvas } from '../../parts/sharpCanvas';
import type { ProjectStore } from '../../state/projectStore';
import { timelineTheme } from '../timeline/drawing/theme';
import { wheelPicture } from './wheelPicture';

/** The side of the drawing and the length of a full push, in layout pixels. */
const SIZE = 76;
const RADIUS = SIZE / 2 - 4;
/** How near to the puck's middle the pointer is over it. */
const HOT_PX = 10;
const REST_COLOR = 'rgb(214, 226, 222)';
/** How far an arrow key pushes. */
const KEY_PUSH = 0.04;

type Push = Pick<GradeWheel, 'x' | 'y'>;

export interface WheelHandlers {
  preview(wheel: WheelName, x: number, y: number): void;
  /** Answers whether the push was taken. */
  commit(wheel: WheelName, x: number, y: number): boolean;
}

/** A puck that is dragged away from the middle of a disc of colours, toward one of them. */
export class WheelDisc {
  readonly el: HTMLElement;
  readonly #wheel: WheelName;
  readonly #handlers: WheelHandlers;
  readonly #canvas = new SharpCanvas('wheel__disc', (ctx) => this.#draw(ctx));
  readonly #readout = make('span', 'fw-readout', '0');
  readonly #loop: DragLoop;
  /** Upward and to the right, inside the unit circle. */
  #push: Push = { x: 0, y: 0 };
  /** What the grade has, while a hand shows something else. */
  #stored: Push = this.#push;
  #isHot = false;

  constructor(store: ProjectStore, wheel: WheelName, title: string, desc: string, handlers: WheelHandlers) {
    this.#wheel = wheel;
    this.#handlers = handlers;
    const { el } = this.#canvas;
    const toLocal = (event: PointerEvent) => pointIn(el, event);
    this.#loop = new DragLoop(el, store, toLocal, () => this.#showLive());

    fw()?.attachTip(el, {
      name: `${title} Wheel`,
      desc: `${desc} Drag to push it toward a colour (Shift: finer); double-click to centre it.`,
    });
    el.role = 'slider';
    el.ariaValueNow = '0';
    el.addEventListener('pointerdown', (press) => {
      if (this.#loop.isHeld || press.button !== 0 || press.altKey) return;
      // With the keyboard on the wheel, the arrow keys would no longer move the playhead.
      press.preventDefault();
      this.#loop.hold(this.#dragTool(toLocal(press)), press);
      this.#showLive();
    });
    el.addEventListener('pointermove', (event) => {
      const { x, y } = toLocal(event);
      this.#setHot(Math.hypot(x - this.#puckX, y - this.#puckY) < HOT_PX);
    });
    el.addEventListener('pointerleave', () => this.#setHot(false));
    el.addEventListener('dblclick', ({ altKey }) => {
      if (!altKey) this.#centre();
    });
    attachInstrumentKeys(el, {
      hint: `${title} Wheel: the arrow keys push it toward a colour (Shift: finer), Delete centres it.`,
      move: (x, y, isFine) => {
        const step = isFine ? KEY_PUSH / 4 : KEY_PUSH;
        this.#preview({ x: this.#push.x + x * step, y: this.#push.y + y * step });
      },
      end: () => this.#commit(),
      others: { Delete: () => this.#centre() },
    });

    const foot = make('div', 'wheel__foot', make('span', 'fw-label', title), this.#readout);
    this.el = bezel('wheel', make('div', 'fw-well wheel__well', el, foot));
  }

  /** Silent; a puck that is held stays in the hand. */
  show({ x, y }: Push): void {
    this.#stored = { x, y };
    if (!this.#loop.isHeld) this.#setPush(this.#stored);
  }

  /** Lets go of the puck, where it is. */
  drop(): void {
    this.#loop.drop();
  }

  get #puckX(): number {
    return SIZE / 2 + RADIUS * this.#push.x;
  }

  get #puckY(): number {
    return SIZE / 2 - RADIUS * this.#push.y;
  }

  /** The puck goes half as far as the pointer, from where it was. */
  #dragTool(press: Push): DragTool {
    const from = this.#push;
    return {
      edits: true,
      onMove: (x, y, { shiftKey }) => {
        const factor = (shiftKey ? 0.25 : 0.5) / RADIUS;
        this.#preview({ x: from.x + (x - press.x) * factor, y: from.y - (y - press.y) * factor });
      },
      onUp: () => this.#commit(),
      onClick: () => this.#commit(),
      onEnd: () => this.#setPush(this.#stored),
    };
  }

  #preview({ x, y }: Push): void {
    const length = Math.max(1, Math.hypot(x, y));
    this.#setPush({ x: x / length, y: y / length });
    this.#handlers.preview(this.#wheel, this.#push.x, this.#push.y);
  }

  #commit(): void {
    if (this.#handlers.commit(this.#wheel, this.#push.x, this.#push.y)) complete(this.#readout, 'fw-flash');
  }

  #centre(): void {
    this.#setPush({ x: 0, y: 0 });
    this.#commit();
  }

  #setPush(push: Push): void {
    if (Math.abs(push.x - this.#push.x) < 1e-9 && Math.abs(push.y - this.#push.y) < 1e-9) return;
    this.#push = push;
    const percent = String(Math.round(100 * Math.hypot(push.x, push.y)));
    setText(this.#readout, percent);
    this.#canvas.el.ariaValueNow = percent;
    this.#canvas.redraw();
  }

  #setHot(isHot: boolean): void {
    if (isHot === this.#isHot || this.#loop.isHeld) return;
    this.#isHot = isHot;
    this.#canvas.redraw();
  }

  #showLive(): void {
    this.#readout.classList.toggle('is-live', this.#loop.isHeld);
    this.#canvas.redraw();
  }

  #draw(ctx: CanvasRenderingContext2D): void {
    const middle = SIZE / 2;
    ctx.drawImage(wheelPicture(ctx.canvas.width, RADIUS * this.#canvas.scale), 0, 0, SIZE, SIZE);
    ctx.fillStyle = 'rgba(255, 255, 255, 0.18)';
    ctx.fillRect(middle - 5, middle - 0.5, 10, 1);
    ctx.fillRect(middle - 0.5, middle - 5, 1, 10);

    const color = this.#isHot || this.#loop.isHeld ? timelineTheme().accent : REST_COLOR;
    ctx.strokeStyle = color;
    if (Math.hypot(this.#push.x, this.#push.y) > 0.01) {
      ctx.globalAlpha = 0.6;
      ctx.beginPath();
      ctx.moveTo(middle, middle);
      ctx.lineTo(this.#puckX, this.#puckY);
      ctx.stroke();
      ctx.globalAlpha = 1;
    }
    ctx.beginPath();
    ctx.arc(this.#puckX, this.#puckY, 4.5, 0, 2 * Math.PI);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.55)';
    ctx.fill();
    ctx.lineWidth = 2;
    ctx.stroke();
  }
}
