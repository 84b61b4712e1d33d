/** The one lit row of an open list or menu. */
export interface ListHighlight {
  /** -1 when no row is lit. */
  readonly index: number;
  readonly row: HTMLElement | undefined;
  /** Lights a row, moves the keyboard focus to it and scrolls the list just enough to show it. */
  light(index: number): void;
  /** Moves down or up, wrapping round. */
  step(by: 1 | -1): void;
  /**
   * Lights the row under the pointer and answers whether that is another one than before. For `pointermove`: the
   * browser tells of a row that was scrolled or opened under a resting pointer too, but not as a move.
   */
  follow(pointer: PointerEvent): boolean;
  clear(): void;
}

/** `rows` are those that can be lit, in their order on screen. */
export function listHighlight(rows: () => readonly HTMLElement[]): ListHighlight {
  let lit: HTMLElement | undefined;

  const highlight: ListHighlight = {
    get index() {
      return lit ? rows().indexOf(lit) : -1;
    },
    get row() {
      return lit;
    },
    light(index) {
      const row = rows()[index];
      if (!row) return;
      highlight.clear();
      lit = row;
      row.classList.add('is-hot');
      row.focus({ preventScroll: true });
      row.scrollIntoView({ block: 'nearest' });
    },
    step(by) {
      const last = rows().length - 1;
      const next = highlight.index + by;
      if (next > last) highlight.light(0);
      else highlight.light(next < 0 ? last : next);
    },
    follow({ target }) {
      const index = rows().findIndex((row) => target instanceof Node && row.contains(target));
      if (index === -1 || index === highlight.index) return false;
      highlight.light(index);
      return true;
    },
    clear() {
      lit?.classList.remove('is-hot');
      lit = undefined;
    },
  };
  return highlight;
}
