import { isModal } from '../../../parts/modal';
import { ports } from '../../../state/ports';

/** Which neighbouring event the held keys ask for: the one before the playhead or the one after it. */
export type OnionKey = 'prev' | 'next';

let held: OnionKey | null = null;
const listeners: (() => void)[] = [];

export function heldOnion(): OnionKey | null {
  return held;
}

export function onOnionKeysChange(listener: () => void): void {
  listeners.push(listener);
}

/** Follows Ctrl and Shift from the start, so that whatever takes the keyboard later cannot hide them. */
export function watchOnionKeys(): void {
  const follow = (event: KeyboardEvent) => hold(isModal() ? null : onionKeyOf(event));
  window.addEventListener('keydown', follow, { capture: true });
  window.addEventListener('keyup', follow, { capture: true });
  window.addEventListener('blur', () => hold(null));
}

function onionKeyOf({ ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): OnionKey | null {
  const isCommand = ports.main.platform === 'darwin' ? metaKey : ctrlKey;
  if (!isCommand || altKey) return null;
  return shiftKey ? 'next' : 'prev';
}

function hold(key: OnionKey | null): void {
  if (key === held) return;
  held = key;
  for (const listener of listeners) listener();
}
