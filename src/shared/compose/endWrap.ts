// End Wrap: after the end the first seconds of sound play once more, so that a loop's seam can be heard.

/** How far past the end it plays. */
export const END_WRAP_SEC = 2;

/** Where forward playback stops. */
export function stopSec(endSec: number, isEndWrap: boolean): number {
  return isEndWrap && endSec > 0 ? endSec + END_WRAP_SEC : endSec;
}
