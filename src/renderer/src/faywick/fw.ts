import type { Faywick } from '#faywick/kit';
import type { CompletionAnimation } from '../state/ports';

/** Hears every line that is put into the status line, and whether it is a refusal. */
export type StatusListener = (message: string, isRefusal: boolean) => void;

const taps: StatusListener[] = [];
let isRefusalShown = false;
let toldAtMs = Number.NEGATIVE_INFINITY;
/** What is told while a line ticks can be read for so long. */
const READ_MS = 3000;

/** The window's UI kit; nothing when it did not load. */
export function fw(): Faywick | undefined {
  return globalThis.Faywick;
}

/** How far the pointer travels from its press before a click becomes a drag. */
export function dragThresholdPx(): number {
  return fw()?.settings.clickDragThreshold ?? 4;
}

/** The answer to a finished action: the element moves, a sound is heard. */
export function complete(
  element?: Element | null,
  animation?: CompletionAnimation | null,
  sound: 'settle' | 'confirm' = 'settle',
  hapticMs?: number,
): void {
  fw()?.complete(element, animation, sound, hapticMs);
}

/** Shakes the control that would have done the job and shows the reason in red. */
export function refuse(element: Element | null | undefined, message: string): void {
  tell(message, true);
  const kit = fw();
  if (kit) kit.refuse(element, message);
  else console.warn(message);
}

export function status(message: string): void {
  tell(message, false);
  fw()?.status(message);
}

/** A line about what goes on by itself, which never takes the place of a refusal. */
export function news(message: string): void {
  if (!isRefusalShown) status(message);
}

/** A line that counts on. It comes back when whatever else was told has been read. */
export function tick(message: string): void {
  if (performance.now() - toldAtMs > READ_MS) fw()?.status(message);
}

/** How far something has come that goes on by itself: it waits until the answer to what the user did has been read. */
export function progress(message: string): void {
  if (!isRefusalShown) tick(message);
}

/** Whoever listens to what is told hears nothing of this. */
export function clearStatus(): void {
  isRefusalShown = false;
  toldAtMs = Number.NEGATIVE_INFINITY;
  fw()?.status('');
}

/** A limit met during a drag: a knock and the reason in red. */
export function bump(message: string): void {
  tell(message, true);
  const kit = fw();
  if (!kit) {
    console.warn(message);
    return;
  }
  kit.status(message, true);
  bonk();
}

function bonk(): void {
  const kit = fw();
  kit?.tone(240, 0.12, 0.09, 'triangle', 95);
  kit?.tone(1200, 0.012, 0.03, 'square');
}

/** Answers how to stop listening. */
export function tapStatus(listener: StatusListener): () => void {
  taps.push(listener);
  return () => {
    const at = taps.indexOf(listener);
    if (at >= 0) taps.splice(at, 1);
  };
}

function tell(message: string, isRefusal: boolean): void {
  isRefusalShown = isRefusal;
  toldAtMs = performance.now();
  for (const listener of [...taps]) listener(message, isRefusal);
}
