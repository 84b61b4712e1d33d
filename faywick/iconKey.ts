/*
 * Makes small icon buttons that either act on a click or latch on and off. compactKey supplies the
 * bare button with its press sound, also for controls outside this module, and iconKey adds icon,
 * finish and tip. A latching key keeps its state in its aria-pressed attribute alone, which the
 * tip and the next flip both read.
 */
import { haptic } from './core';
import { icon } from './icons/icons';
import { type SoundName, sound } from './sounds';
import { attachTip, refreshTip, type TipData } from './tips';

export interface IconKeyOptions extends TipData {
  readonly icon: string;
  /** "sm" is the size of panels, without it that of toolbars. */
  readonly size?: 'sm' | undefined;
  readonly finish?: 'gateway' | 'danger' | 'flat' | undefined;
  /** Latches on and off. */
  readonly toggle?: boolean;
  readonly pressed?: boolean;
  readonly descOn?: string;
  readonly descOff?: string;
  readonly onToggle?: (isOn: boolean, key: HTMLButtonElement) => void;
  /**
   * Not called for a key that toggles; onToggle takes its place.
   */
  readonly onPress?: (key: HTMLButtonElement) => void;
}

export function iconKey(options: IconKeyOptions): HTMLButtonElement {
  const { name, desc, keys, size, finish } = options;
  const key = compactKey(size, finish === 'gateway' ? 'heavy' : 'key', () => {
    if (options.toggle) flip(key, options);
    else options.onPress?.(key);
  });
  if (finish) key.classList.add(`fw-ikey--${finish}`);
  key.innerHTML = icon(options.icon);
  if (options.toggle) makeSwitch(key, options);
  else attachTip(key, { name, desc, keys });
  return key;
}

/** The plate under every compact control. With Alt held it is dead. */
export function compactKey(
  size: 'sm' | undefined,
  pressSound: SoundName,
  onClick: () => void,
): HTMLButtonElement {
  const key = document.createElement('button');
  key.type = 'button';
  key.className = size === 'sm' ? 'fw-ikey fw-ikey--sm' : 'fw-ikey';
  // The sound comes with the press and the action with the click, so a press let go elsewhere
  // sounds but does nothing.
  key.addEventListener('pointerdown', ({ altKey }) => {
    // An element marked aria-disabled still gets pointer events, so it has to be asked for here.
    if (altKey || key.matches(':disabled, [aria-disabled="true"]')) return;
    sound(pressSound);
    haptic();
  });
  key.addEventListener('click', ({ altKey }) => {
    if (!altKey) onClick();
  });
  return key;
}

function makeSwitch(key: HTMLButtonElement, options: IconKeyOptions): void {
  // Without texts of their own, both states use the common description.
  const { name, desc, keys, descOn = desc, descOff = desc, pressed = false } = options;
  key.setAttribute('aria-pressed', String(pressed));
  // A function, so that the tip tells the state at the time it is asked for.
  attachTip(key, () =>
    isOn(key) ? { name: `${name}: On`, desc: descOn, keys } : { name: `${name}: Off`, desc: descOff, keys },
  );
  // Assistive technology tells the state by itself, and the view may change it at any time.
  key.setAttribute('aria-label', name);
}

function flip(key: HTMLButtonElement, { onToggle }: IconKeyOptions): void {
  const turnsOn = !isOn(key);
  key.setAttribute('aria-pressed', String(turnsOn));
  // The attribute has changed by now, and the tip is refreshed afterwards: if the callback sets
  // the key back, the tip shows that.
  onToggle?.(turnsOn, key);
  refreshTip(key);
}

function isOn(key: HTMLButtonElement): boolean {
  return key.getAttribute('aria-pressed') === 'true';
}
