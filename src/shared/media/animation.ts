// Pictures that move by themselves, such as GIF stickers. Preview and export go by the same times.

import { INTO_PICTURE_SEC } from '../types/timing';

export interface Animation {
  format: 'image/gif' | 'image/png' | 'image/webp';
  /** When each frame comes, counted from the start of a run through all of them. */
  startsSec: number[];
  runSec: number;
  /** After so many the last frame stays; null where it never ends. */
  runs: number | null;
}

/** The number of the frame that shows so long after the first run has begun; before that the first one does. */
export function frameOf({ startsSec, runSec, runs }: Animation, sec: number): number {
  const atSec = Math.max(0, sec) + INTO_PICTURE_SEC;
  if (runs !== null && atSec >= runs * runSec) return startsSec.length - 1;
  const inRunSec = atSec % runSec;
  return startsSec.findLastIndex((startSec) => startSec <= inRunSec);
}
