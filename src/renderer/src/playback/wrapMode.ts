import { resetOnLoad } from '../state/loadResets';

/** What playback does at the end: stop, start over, or play the first seconds of sound again and then stop. */
export type WrapMode = 'normal' | 'auto' | 'end';

const DEFAULT_WRAP_MODE: WrapMode = 'auto';

const listeners: ((mode: WrapMode) => void)[] = [];
let current: WrapMode = DEFAULT_WRAP_MODE;
let firstVisibleSource = () => 0;

resetOnLoad(resetWrapMode);

export function wrapMode(): WrapMode {
  return current;
}

export function setWrapMode(mode: WrapMode): void {
  if (mode === current) return;
  current = mode;
  for (const listener of listeners) listener(mode);
}

export function resetWrapMode(): void {
  setWrapMode(DEFAULT_WRAP_MODE);
}

export function onWrapModeChange(listener: (mode: WrapMode) => void): void {
  listeners.push(listener);
}

export function autoWrap(): boolean {
  return current === 'auto';
}

export function endWrap(): boolean {
  return current === 'end';
}

/** The timeline hands in what answers its first visible second. */
export function setFirstVisibleSource(source: () => number): void {
  firstVisibleSource = source;
}

/** Where playing starts over in End Wrap: at what the user looks at, else shortly before the end. */
export function endWrapRestartSec(endSec: number, leadSec: number): number {
  const visibleSec = firstVisibleSource();
  if (!Number.isFinite(visibleSec) || visibleSec <= 0) return 0;
  return visibleSec < endSec ? visibleSec : Math.max(0, endSec - leadSec);
}
