import { status } from '../faywick/fw';

const WAYS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

export interface InstrumentKeys {
  /** What the keys do, told when the keyboard comes to the instrument. */
  readonly hint: string;
  /** Once for each press and repeat of an arrow key; up is above 0. */
  move(x: number, y: number, isFine: boolean): void;
  /** The arrow keys were let go of. */
  end(): void;
  /** What other keys do, by their names. */
  readonly others: Readonly<Record<string, () => void>>;
}

/** Lets the keyboard work on something that is drawn: what the pointer drags, the arrow keys move. */
export function attachInstrumentKeys(element: HTMLElement, keys: InstrumentKeys): void {
  let isMoving = false;
  const end = () => {
    if (isMoving) keys.end();
    isMoving = false;
  };
  element.tabIndex = 0;
  element.addEventListener('focus', () => {
    if (element.matches(':focus-visible')) status(keys.hint);
  });
  element.addEventListener('blur', end);
  element.addEventListener('keyup', ({ key }) => {
    if (key in WAYS) end();
  });
  element.addEventListener('keydown', (event) => {
    const way = WAYS[event.key];
    const act = keys.others[event.key];
    if ((!way && !act) || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    // The same keys work on the timeline.
    event.stopPropagation();
    if (way) {
      isMoving = true;
      keys.move(...way, event.shiftKey);
    } else {
      end();
      act?.();
    }
  });
}
