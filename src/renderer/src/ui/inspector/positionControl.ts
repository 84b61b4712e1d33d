/*
 * Shows a place as two typable whole numbers, X and Y, and hands a typed one to the store for the
 * selected clips. The place last given to `show` is kept here, and both the readouts and the text
 * offered for typing come from it. Typing doesn't change that place itself, so a new number stands
 * once `show` is called with it.
 */
import { writeNumber } from '#faywick/figures';
import { complete, refuse } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { bezel, make } from '../../parts/make';
import { makeTypable, parseTyped } from '../../parts/panel/typable';
import type { ProjectStore } from '../../state/projectStore';

type Axis = 'x' | 'y';

/** Where the picture's centre lies at the playhead, in canvas pixels from the frame's centre. */
export class PositionControl {
  readonly el: HTMLElement;
  readonly anchorSlot = make('div');
  readonly #store: ProjectStore;
  readonly #well: HTMLElement;
  readonly #readouts: Readonly<Record<Axis, HTMLElement>>;
  #place = { x: 0, y: 0 };

  constructor(store: ProjectStore) {
    this.#store = store;
    // The readouts have to exist before the well is put together, since `number` places them in
    // it.
    this.#readouts = { x: this.#readout('x'), y: this.#readout('y') };
    const number = (axis: Axis) =>
      make(
        'div',
        'position-control__number',
        make('span', 'position-control__letter', axis.toUpperCase()),
        this.#readouts[axis],
      );
    this.#well = make(
      'div',
      'fw-well position-control__well',
      make('div', 'position-control__side', make('div', 'fw-label', 'Position'), number('x')),
      make('div', 'position-control__side', number('y')),
    );
    registerUi('positionWell', this.#well);
    this.el = make(
      'div',
      'position-control',
      bezel('', this.#well),
      make(
        'p',
        'position-control__hint',
        'Drag the picture in the preview to move it (Shift snaps to guides).',
      ),
      this.anchorSlot,
    );
    this.show(0, 0);
  }

  show(x: number, y: number): void {
    // Kept unrounded; only the text is rounded, so 12.6 stays 12.6 here and reads 13.
    this.#place = { x, y };
    for (const axis of ['x', 'y'] as const) writeNumber(this.#readouts[axis], this.#text(axis));
  }

  #readout(axis: Axis): HTMLElement {
    const letter = axis.toUpperCase();
    const name = `Position ${letter}`;
    const readout = make('span', 'fw-readout fw-readout--position');
    makeTypable(readout, {
      name,
      desc:
        `Click to type ${letter} in canvas pixels from the center. This sets the event that has started at the ` +
        "playhead (or the clip's own position before its first event).",
      current: () => this.#text(axis),
      onCommit: (text) => {
        const value = parseTyped(text);
        // Text that is no number ends here, before the store is touched. There is no smallest or
        // largest place to check against.
        if (Number.isNaN(value)) {
          refuse(readout, `${name}: type a number of pixels, for example -200.`);
          return;
        }
        // Of several clips each keeps its own place on the other axis.
        this.#store.setViewForSelected({ [axis]: value });
        complete(this.#well, 'fw-flash');
      },
    });
    return readout;
  }

  /**
   * Halves go up: 12.5 reads "13" and -12.5 reads "-12".
   */
  #text(axis: Axis): string {
    // Adding 0 makes a plain 0 of what rounds to "-0".
    return String(Math.round(this.#place[axis]) + 0);
  }
}
