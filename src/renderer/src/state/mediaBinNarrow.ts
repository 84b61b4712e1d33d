import { ports } from './ports';
import type { ProjectStore } from './projectStore';

/** The bin's width on screen while it is folded to a column of icons. */
export const NARROW_BIN_W = 56;

const STORAGE_KEY = 'sorvane.mediaBin.narrow';

const listeners: (() => void)[] = [];
let narrow: boolean | undefined;

export function mediaBinNarrow(): boolean {
  narrow ??= ports.storage.getItem(STORAGE_KEY) === 'true';
  return narrow;
}

function setMediaBinNarrow(on: boolean): void {
  if (on === mediaBinNarrow()) return;
  narrow = on;
  ports.storage.setItem(STORAGE_KEY, String(on));
  for (const listener of listeners) listener();
}

export function onMediaBinNarrowChange(listener: () => void): void {
  listeners.push(listener);
}

export function toggleMediaBinNarrow(store: ProjectStore): void {
  const { feedback } = ports;
  setMediaBinNarrow(!mediaBinNarrow());
  store.notifyWindow();
  feedback.complete(feedback.uiEl('mediaNarrow'), 'fw-pop');
  feedback.status(
    mediaBinNarrow() ? 'Media bin folded to icons. Hover a file for its name.' : 'Media bin opened out.',
  );
}
