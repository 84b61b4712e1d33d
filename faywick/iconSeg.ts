/*
 * Builds a row of icon buttons of which one is the choice, and hands the picking to segmented.
 * Each button carries its option's value as data; the value reported back is looked up among the
 * options, so the caller gets the whole option and not just a string.
 */
import type { IconOption } from './iconDropdown';
import { icon } from './icons/icons';
import { segmented } from './segmented';
import { attachTip } from './tips';

export interface IconSegOptions<V extends string = string> {
  readonly name: string;
  readonly value: V;
  readonly options: readonly IconOption<V>[];
  readonly onPick?: (value: V, option: IconOption<V>, button: HTMLButtonElement) => void;
}

/** A segmented choice with an icon on each button. */
export function iconSeg<V extends string>({ name, value, options, onPick }: IconSegOptions<V>): HTMLElement {
  const track = document.createElement('div');
  track.className = 'fw-seg fw-seg--icons';
  track.role = 'radiogroup';
  track.ariaLabel = name;
  for (const option of options) {
    const button = document.createElement('button');
    button.type = 'button';
    button.dataset.value = option.value;
    // If the starting value fits no option, no button starts out pressed.
    button.setAttribute('aria-pressed', String(option.value === value));
    button.innerHTML = icon(option.icon);
    attachTip(button, { name: `${name}: ${option.name}`, desc: option.desc, keys: option.keys });
    track.append(button);
  }
  segmented(track, (picked, button) => {
    const option = options.find((candidate) => candidate.value === picked);
    // A value that none of the options has is dropped without a callback.
    if (option) onPick?.(option.value, option, button);
  });
  return track;
}
