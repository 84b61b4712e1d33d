// End Wrap: after the end the first seconds of sound play once more, so that a loop's seam can be heard.

/** How far past the end it plays. */
export const END_WRAP_SEC = 2;

/** How far a time lies into the tail past the end, which is also the edit time whose sound is heard there. */
export function wrapOffset(sec: number, endSec: number): number | null {
  if (endSec <= 0) return null;
  const offsetSec = sec - endSec;
  return offsetSec >= 0 && offsetSec < END_WRAP_SEC ? offsetSec : null;
}

/** Where forward playback stops. */
export function stopSec(endSec: number, isEndWrap: boolean): number {
  return isEndWrap && endSec > 0 ? endSec + END_WRAP_SEC : endSec;
}
