import type { Spinner } from '#faywick/physics';
import { defaultTitle, TITLE_MAX_SIZE, TITLE_MIN_SIZE } from '#shared/types/title';
import { complete, fw, refuse } from '../../faywick/fw';
import { bezel, make, rulerBody, setText } from '../../parts/make';
import { makeTypable, parseTyped } from '../../parts/panel/typable';

/** Title pixels between the ruler's detents. */
const STEP = 4;

export interface SizeHandlers {
  /** While the ruler moves under the user's hand, or runs out. */
  preview(size: number): void;
  /** Answers whether anything has changed since the ruler was taken. */
  commit(size: number): boolean;
}

export class TitleSizeControl {
  readonly el: HTMLElement;
  readonly #handlers: SizeHandlers;
  readonly #readout = make('span', 'fw-readout fw-readout--panel');
  readonly #spinner: Spinner | undefined;
  #size = defaultTitle(false).size;
  /** From the press on the ruler until its size is taken. */
  #isLive = false;

  constructor(handlers: SizeHandlers) {
    this.#handlers = handlers;
    const range = `from ${TITLE_MIN_SIZE} to ${TITLE_MAX_SIZE}.`;
    makeTypable(this.#readout, {
      name: 'Size',
      desc: `How tall the letters are, in pixels of the frame. Click to type a size ${range}`,
      current: () => String(this.#size),
      onCommit: (text) => {
        const size = Math.round(parseTyped(text));
        if (size >= TITLE_MIN_SIZE && size <= TITLE_MAX_SIZE) this.#take(size);
        else refuse(this.#readout, `Size: type a size ${range}`);
      },
    });
    const ruler = rulerBody();
    this.#spinner = fw()?.ruler(ruler, {
      min: 0,
      max: TITLE_MAX_SIZE,
      step: STEP,
      value: this.#size,
      unitPx: 8,
      majorEvery: 25,
      midEvery: 5,
      onPreview: (value) => {
        if (!this.#isLive) return;
        setText(this.#readout, String(sizeAt(value)));
        this.#handlers.preview(sizeAt(value));
      },
      onCommit: (value) => {
        if (this.#isLive || sizeAt(value) !== this.#size) this.#take(sizeAt(value));
      },
    });
    ruler.addEventListener('pointerdown', ({ altKey }) => {
      if (!altKey && !this.#spinner?.resting) this.#setLive(true);
    });
    const figure = make('div', '', this.#readout, make('span', 'fw-unit', 'px'));
    const well = make('div', 'fw-well title-size__well', make('div', 'fw-label', 'Size'), figure);
    this.el = make('div', 'title-size', bezel('', well), bezel('', ruler));
    this.show(this.#size);
  }

  /** Silent. What the user's own drag has had redrawn leaves the ruler to the hand. */
  show(size: number): void {
    if (this.#isLive) return;
    this.#size = size;
    setText(this.#readout, String(size));
    this.#spinner?.jumpTo(Math.round(size / STEP));
  }

  /** The ruler slips out of the hand, without its size being taken. */
  drop(): void {
    if (!this.#isLive) return;
    this.#spinner?.drop();
    this.#setLive(false);
  }

  #take(size: number): void {
    this.#setLive(false);
    if (this.#handlers.commit(size)) complete(this.#readout, 'fw-flash');
    this.show(size);
  }

  #setLive(isLive: boolean): void {
    this.#isLive = isLive;
    this.#readout.classList.toggle('is-live', isLive);
  }
}

function sizeAt(value: number): number {
  return Math.max(TITLE_MIN_SIZE, Math.round(value));
}
