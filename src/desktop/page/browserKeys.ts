type Key = Pick<
  KeyboardEvent,
  'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'getModifierState'
>;

interface KeyPlace {
  readonly onMac: boolean;
  readonly inText: boolean;
}

const MODIFIERS = ['control', 'shift', 'meta'];
const CLIPBOARD_KEYS = ['c', 'x', 'v', 'insert'];
const TEXT_KEYS = [...CLIPBOARD_KEYS, 'a', 'z', 'y', 'backspace', 'delete', 'home', 'end'];
const SHIFT_TEXT_KEYS = ['v', 'z', 'home', 'end'];
/** Hide, minimise and close, which belong to the system. */
const MAC_WINDOW_KEYS = ['h', 'm', 'w', '`'];

/** Whether the browser would do something of its own on this key that users of an editor don't expect. */
export function isBrowserKey(event: Key, { onMac, inText }: KeyPlace): boolean {
  const name = letterOf(event);
  // Full screen, closing the window, and the menu of what has the focus.
  if (/^f\d+$/.test(name)) {
    return !(name === 'f11' || (name === 'f4' && event.altKey) || (name === 'f10' && event.shiftKey));
  }
  if (name.startsWith('browser')) return true;
  // The browser's task manager.
  if (name === 'escape') return event.shiftKey;
  // On many keyboards AltGr types signs such as "@".
  if (MODIFIERS.includes(name) || event.getModifierState('AltGraph')) return false;
  // Emoji, full screen and the like.
  if (onMac && event.metaKey && event.ctrlKey) return false;
  if (onMac ? event.metaKey : event.ctrlKey) return !isExpected(name, event.shiftKey, { onMac, inText });
  // Alone, the key moves the focus into the browser's own menu.
  if (!onMac) return name === 'alt' || (event.altKey && /^([a-z]|arrowleft|arrowright|home)$/.test(name));
  return false;
}

export function wantsToQuit(event: Key): boolean {
  return event.metaKey && letterOf(event) === 'q';
}

function isExpected(name: string, withShift: boolean, { onMac, inText }: KeyPlace): boolean {
  if (onMac && MAC_WINDOW_KEYS.includes(name)) return true;
  if (!inText) return !withShift && CLIPBOARD_KEYS.includes(name);
  return name.startsWith('arrow') || (withShift ? SHIFT_TEXT_KEYS : TEXT_KEYS).includes(name);
}

/** Shortcuts go by the letter, and by the key's place where a keyboard has no Latin letters. */
export function letterOf({ key, code }: Pick<Key, 'key' | 'code'>): string {
  const isForeignLetter = key.length === 1 && key > '~';
  return (isForeignLetter && code.startsWith('Key') ? code.slice(3) : key).toLowerCase();
}
