/*
 * Builds a named group of buttons, one for each key in the order given, and leaves it to `fw()` to
 * report picks; none is marked as pressed yet.
 */
import type { TipData } from '#faywick/tips';
import { fw } from '../faywick/fw';
import { make } from './make';

interface SegKey extends TipData {
  readonly value: string;
  readonly face: Node | string;
}

/** A choice of words or small drawings. `showPressed` shows a value. */
export function segKeys(
  name: string,
  className: string,
  keys: readonly SegKey[],
  onPick: (value: string) => void,
): HTMLElement {
  const buttons = keys.map(({ value, face, ...tip }) => {
    const button = make('button', '', face);
    button.type = 'button';
    // `showPressed` compares this with the value to show, so values should differ within a row.
    button.dataset.value = value;
    fw()?.attachTip(button, tip);
    return button;
  });
  const row = make('div', `fw-seg ${className}`, ...buttons);
  row.role = 'group';
  row.ariaLabel = name;
  fw()?.segmented(row, onPick);
  return row;
}
