import './typable.css';
import { fw } from '../../faywick/fw';

export interface TypableOptions {
  readonly name: string;
  readonly desc: string;
  /** The text that typing starts from, asked for at the click. */
  readonly current: () => string;
  readonly onCommit: (text: string) => void;
}

/** A click in the readout's well, or Enter, opens a field in its place. */
export function makeTypable(readout: HTMLElement, options: TypableOptions): void {
  readout.classList.add('is-typable');
  readout.role = 'textbox';
  readout.tabIndex = 0;
  fw()?.attachTip(readout, options);
  readout.addEventListener('click', () => startTyping(readout, options));
  readout.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return;
    // Else the field would hear it too.
    event.preventDefault();
    startTyping(readout, options, () => readout.focus());
  });
}

function startTyping(
  readout: HTMLElement,
  { name, current, onCommit }: TypableOptions,
  onKeyEnd?: () => void,
): void {
  if (readout.hidden) return;
  // Of several numbers in it each has a part to itself.
  const well = readout.offsetParent as HTMLElement;
  const field = document.createElement('input');
  field.className = readout.className;
  field.classList.remove('is-typable', 'is-live');
  field.classList.add('typing');
  // The size is for browsers that can't fit a field to its text.
  Object.assign(field, {
    value: current(),
    size: 4,
    inputMode: 'decimal',
    spellcheck: false,
    autocomplete: 'off',
  });
  field.ariaLabel = name;

  const ended = new AbortController();
  /** A number that is typed anew counts, too: of several clips only the first may have it already. */
  let isTyped = false;
  const finish = (isApplied: boolean) => {
    if (ended.signal.aborted) return;
    ended.abort();
    const text = field.value.trim();
    field.remove();
    readout.hidden = false;
    if (isApplied && isTyped && text !== '') onCommit(text);
  };
  const during = { signal: ended.signal };
  field.addEventListener('input', () => {
    isTyped = true;
  });
  field.addEventListener('blur', () => finish(true), during);
  field.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    finish(event.key === 'Enter');
    onKeyEnd?.();
  });
  // A press elsewhere may select another clip, before this field loses the focus: the text is for this one.
  const leave = ({ target }: PointerEvent) => {
    if (!well.contains(target as Node)) finish(true);
  };
  document.addEventListener('pointerdown', leave, { ...during, capture: true });
  well.addEventListener(
    'mousedown',
    (event) => {
      if (event.target !== field) event.preventDefault();
    },
    during,
  );

  readout.after(field);
  readout.hidden = true;
  field.focus();
  field.select();
}

/**
 * The number that a text begins with, whatever signs and units stand around it; else not a number. A comma is a decimal
 * one, unless it parts thousands or a point follows.
 */
export function parseTyped(text: string): number {
  const figures = plainFigures(text).replace(/[^\d.,+-]/g, '');
  const hasDecimalComma = /^[^,]*,\d*$/.test(figures) && !/^[+-]?[1-9]\d*,\d{3}$/.test(figures);
  return Number.parseFloat(
    hasDecimalComma ? figures.replaceAll('.', '').replace(',', '.') : figures.replaceAll(',', ''),
  );
}

/** Keyboards set to Japanese, Chinese, Arabic or Persian type figures, points and minus signs of their own. */
export function plainFigures(text: string): string {
  return text
    .replace(/[０-９٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) % 16))
    .replace(/[。｡．٫]/g, '.')
    .replace(/，/g, ',')
    .replace(/[ー－−]/g, '-');
}
