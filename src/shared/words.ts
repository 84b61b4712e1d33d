// Numbers as the program writes them into its sentences.

/** "1 clip", "3 clips". */
export function plural(count: number, word: string): string {
  return `${count} ${word}${count === 1 ? '' : 's'}`;
}

/** Rounded, halves up, and without trailing zeros: 2, 1.5, 0.33. */
export function shortNumber(value: number, decimals = 2): string {
  const steps = 10 ** decimals;
  return String(Math.round(value * steps) / steps);
}

/** Rounded down: 100% is said when all is done. */
export function percent(fraction: number): string {
  // 0.29 of 100 is a hair less than 29.
  return `${Math.floor(fraction * 100 + 1e-6)}%`;
}

/** Minutes and two-digit seconds, as in "1:15"; there are no hours. */
export function formatDuration(sec: number): string {
  const wholeSec = Math.floor(sec);
  return `${Math.floor(wholeSec / 60)}:${String(wholeSec % 60).padStart(2, '0')}`;
}

/** Minutes and seconds to the hundredth, as in "1:05.50". */
export function formatPreciseTime(sec: number): string {
  const hundredths = Math.round(sec * 100);
  return `${Math.floor(hundredths / 6000)}:${((hundredths % 6000) / 100).toFixed(2).padStart(5, '0')}`;
}

/** Hours, minutes, seconds and frames, as in "00:01:01:15". Rates such as 29.97 count in whole frames a second. */
export function formatTimecode(sec: number, fps: number): string {
  const framesPerSec = Math.round(fps);
  const frames = Math.round(sec * fps);
  const wholeSec = Math.floor(frames / framesPerSec);
  return [Math.floor(wholeSec / 3600), Math.floor(wholeSec / 60) % 60, wholeSec % 60, frames % framesPerSec]
    .map((part) => String(part).padStart(2, '0'))
    .join(':');
}

/** For a reason that goes into a sentence: many are sentences themselves. */
export function withoutFullStop(reason: string): string {
  return reason.replace(/\.$/, '');
}

/** One after the other, without those that are empty. */
export function sentences(...parts: readonly string[]): string {
  return parts.filter(Boolean).join(' ');
}
