import type { TipData } from '#faywick/tips';
import { fw } from '../../faywick/fw';
import { make } from '../../parts/make';

/** A key with a figure on it, such as "2x". */
export function numberKey(
  label: string,
  tip: TipData,
  onClick: (key: HTMLButtonElement) => void,
): HTMLButtonElement {
  const key = make('button', 'fw-key fw-key--small fw-key--number number-key', label);
  key.type = 'button';
  fw()?.attachTip(key, tip);
  key.addEventListener('click', () => onClick(key));
  return key;
}
