import { dragThresholdPx } from '../faywick/fw';
import type { ProjectStore } from '../state/projectStore';

/**
 * What a held pointer does. The drag loop calls it: a tool never listens to the pointer itself. It works from what
 * it noted at the press, not from the last move, and looks clips up by id on every move.
 */
export interface DragTool {
  /** The tool edits, by `store.gesture`: keys that edit let go of it first, and Escape takes all back. */
  readonly edits?: true;
  /** The way the pointer has to go before the press is a drag; without one the first move is. */
  readonly threshold?: 'x' | 'y' | 'any';
  /** The press has become a drag; the first move follows. */
  onStart?(): void;
  /** The point may lie outside the surface. */
  onMove(x: number, y: number, event: PointerEvent): void;
  /** Let go after a drag. */
  onUp?(x: number, y: number, event: PointerEvent): void;
  /** Let go without a drag. */
  onClick?(x: number, y: number, event: PointerEvent): void;
  /** Given up with Escape. The document is put back already; this is for the rest, such as the selection. */
  onCancel?(): void;
  /** Called last of all, however the press ended. */
  onEnd?(): void;
}

interface Held {
  readonly tool: DragTool;
  readonly startX: number;
  readonly startY: number;
  readonly release: AbortController;
  last: PointerEvent;
  hasStarted: boolean;
}

/**
 * Holds the one tool from its press to its end: the release of any button, Escape, a lost pointer, or a document
 * that was undone under it. Only Escape takes back what the drag did.
 */
export class DragLoop {
  readonly #surface: HTMLElement;
  readonly #store: ProjectStore;
  readonly #toLocal: (event: PointerEvent) => { x: number; y: number };
  readonly #onEnd: () => void;
  #held: Held | null = null;

  constructor(
    surface: HTMLElement,
    store: ProjectStore,
    toLocal: (event: PointerEvent) => { x: number; y: number },
    onEnd: () => void,
  ) {
    this.#surface = surface;
    this.#store = store;
    this.#toLocal = toLocal;
    this.#onEnd = onEnd;
  }

  get isHeld(): boolean {
    return this.#held !== null;
  }

  hold(tool: DragTool, press: PointerEvent): void {
    const { x, y } = this.#toLocal(press);
    const release = new AbortController();
    const { project, gesture } = this.#store;
    this.#held = { tool, release, startX: x, startY: y, last: press, hasStarted: false };
    this.#surface.setPointerCapture(press.pointerId);
    const { signal } = release;
    this.#surface.addEventListener('pointermove', (event) => this.#move(event), { signal });
    for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
      this.#surface.addEventListener(type, (event) => this.#letGo(event), { signal });
    }
    window.addEventListener('keydown', (event) => this.#key(event), { signal, capture: true });
    if (tool.edits) {
      const endHold = gesture.hold(() => this.drop());
      signal.addEventListener('abort', endHold);
    }
    // Undo, redo and loading put another document in its place, which ends every drag.
    const followDocument = () => {
      if (this.#store.project !== project) this.#end();
    };
    signal.addEventListener('abort', this.#store.subscribe(followDocument));
  }

  #move(event: PointerEvent): void {
    const held = this.#held;
    // A second finger holds nothing.
    if (held?.last.pointerId !== event.pointerId) return;
    const hasLetGo = (held.last.buttons & ~event.buttons) !== 0;
    held.last = event;
    if (hasLetGo) {
      this.#letGo(event);
      return;
    }
    const { x, y } = this.#toLocal(event);
    if (held.hasStarted || isDrag(held, x, y)) this.#drag(held);
  }

  /** The surface has scrolled under the pointer: what is held goes along with it. */
  followView(): void {
    if (this.#held?.hasStarted) this.#drag(this.#held);
  }

  #drag(held: Held): void {
    const { x, y } = this.#toLocal(held.last);
    if (!held.hasStarted) held.tool.onStart?.();
    held.hasStarted = true;
    held.tool.onMove(x, y, held.last);
  }

  /** Lets go for another edit, or a view that moves on. What was only pressed noted places that may be gone. */
  drop(): void {
    if (this.#held?.hasStarted) this.#letGo(this.#held.last);
    else this.#end();
  }

  /** A lost pointer has no place of its own: the drag ends where it last was. */
  #letGo(event: PointerEvent): void {
    const held = this.#held;
    if (held?.last.pointerId !== event.pointerId) return;
    const at = event.type === 'pointerup' || event.type === 'pointermove' ? event : held.last;
    const { x, y } = this.#toLocal(at);
    this.#held = null;
    held.release.abort();
    if (held.hasStarted) held.tool.onUp?.(x, y, at);
    else held.tool.onClick?.(x, y, at);
    this.#finish(held);
  }

  #key(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || !this.#held) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const held = this.#held;
    this.#held = null;
    held.release.abort();
    if (held.tool.edits) this.#store.gesture.cancel();
    held.tool.onCancel?.();
    this.#finish(held);
  }

  #end(): void {
    const held = this.#held;
    if (!held) return;
    this.#held = null;
    held.release.abort();
    this.#finish(held);
  }

  #finish(held: Held): void {
    if (held.tool.edits) this.#store.gesture.end();
    held.tool.onEnd?.();
    if (this.#surface.hasPointerCapture(held.last.pointerId)) {
      this.#surface.releasePointerCapture(held.last.pointerId);
    }
    this.#onEnd();
  }
}

function isDrag({ tool, startX, startY }: Held, x: number, y: number): boolean {
  if (!tool.threshold) return true;
  const along = { x: Math.abs(x - startX), y: Math.abs(y - startY) };
  const travelPx = tool.threshold === 'any' ? Math.max(along.x, along.y) : along[tool.threshold];
  return travelPx >= dragThresholdPx();
}
