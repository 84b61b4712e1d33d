/** Hears a key press before the rest of the window. */
export type KeyTaker = (event: KeyboardEvent) => void;

const takers: KeyTaker[] = [];

/** While a word is being composed, as in Japanese, its field has the keys to itself. */
const hearFirst: KeyTaker = (event) => {
  if (!event.isComposing) takers.at(-1)?.(event);
};

/**
 * For menus and dialogs: of all that lies over the window, only what came last gets the keys. Answers how to give
 * the keyboard back, with the focus where the user last saw it.
 */
export function takeKeyboard(taker: KeyTaker): () => void {
  const focused = document.activeElement;
  const wasSeen = focused instanceof HTMLElement && focused.matches(':focus-visible');
  if (takers.push(taker) === 1) window.addEventListener('keydown', hearFirst, { capture: true });
  return () => {
    const isLast = takers.at(-1) === taker;
    takers.splice(takers.indexOf(taker), 1);
    if (takers.length === 0) window.removeEventListener('keydown', hearFirst, { capture: true });
    if (isLast && wasSeen) focused.focus({ preventScroll: true });
  };
}

export function isKeyboardTaken(): boolean {
  return takers.length > 0;
}

/** Whether what is typed there goes into a field. */
export function isField(target: EventTarget | null): target is HTMLElement {
  return (
    target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'))
  );
}

/** The press does nothing by itself and reaches nothing else. */
export function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
