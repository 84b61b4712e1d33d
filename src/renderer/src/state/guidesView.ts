import { ports } from './ports';

// How the window treats the project's guides. Only whether they show is kept across runs.

const STORAGE_KEY = 'sorvane.guides.visible';

let visible: boolean | undefined;
let editing = false;

export function guidesVisible(): boolean {
  visible ??= ports.storage.getItem(STORAGE_KEY) !== 'false';
  return visible;
}

/** While guides are edited their lines take the pointer. */
export function guidesEditing(): boolean {
  return editing;
}

/** True when that is a change. */
export function setGuidesVisible(on: boolean): boolean {
  if (on === guidesVisible()) return false;
  visible = on;
  ports.storage.setItem(STORAGE_KEY, String(on));
  return true;
}

/** Only what shows can be edited: turning it on shows the guides. True when either is a change. */
export function setGuidesEditing(on: boolean): boolean {
  const isShown = on && setGuidesVisible(true);
  const isChange = on !== editing;
  editing = on;
  return isChange || isShown;
}
