import { ports } from './ports';

/** The bin's width on screen while it is folded to a column of icons. */
export const NARROW_BIN_W = 56;

const STORAGE_KEY = 'sorvane.mediaBin.narrow';

const listeners: (() => void)[] = [];
let narrow: boolean | undefined;

export function mediaBinNarrow(): boolean {
  narrow ??= ports.storage.getItem(STORAGE_KEY) === 'true';
  return narrow;
}

export function setMediaBinNarrow(on: boolean): void {
  if (on === mediaBinNarrow()) return;
  narrow = on;
  ports.storage.setItem(STORAGE_KEY, String(on));
  for (const listener of listeners) listener();
}

export function onMediaBinNarrowChange(listener: () => void): void {
  listeners.push(listener);
}
