import { ports } from '../../state/ports';
import { region } from './regions';

// In the tall layout the preview stands on the left or on the right of everything else.

export type PreviewSide = 'left' | 'right';

const STORAGE_KEY = 'velloc.previewSide';

const listeners: ((side: PreviewSide) => void)[] = [];
let current: PreviewSide | undefined;

export function previewSide(): PreviewSide {
  current ??= ports.storage.getItem(STORAGE_KEY) === 'right' ? 'right' : 'left';
  return current;
}

/** True when that is a change. */
export function setPreviewSide(side: PreviewSide): boolean {
  if (side === previewSide()) return false;
  current = side;
  ports.storage.setItem(STORAGE_KEY, side);
  initPreviewSide();
  for (const listener of listeners) listener(side);
  return true;
}

export function onPreviewSideChange(listener: (side: PreviewSide) => void): void {
  listeners.push(listener);
}

/** Lays the editor out for the side that was chosen last. */
export function initPreviewSide(): void {
  region('app').classList.toggle('preview-right', previewSide() === 'right');
}
