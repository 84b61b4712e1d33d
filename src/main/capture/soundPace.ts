import { readLines } from '../ffmpeg/readLines';

/** Single packets come sooner or later than they should, so many together hardly. */
const TOGETHER = 50;
/** More from one lot to the next is no clock's doing: sound is missing there. */
const GAP_SEC = 0.02;
/** In a shorter recording nobody sees or hears the difference. */
const LEAST_SEC = 60;

interface Lot {
  readonly atSec: number;
  /** How much more sound there is up to then than time has passed. */
  readonly aheadSec: number;
}

/**
 * How long the sound of a recording lasts for each second that it took: a sound card has a clock of its own. Null when
 * it can't be told.
 */
export async function soundPace(path: string): Promise<number | null> {
  const lots: Lot[] = [];
  let [packets, soundSec, timeSec, aheadSec] = [0, 0, 0, 0];
  await readLines(['-show_entries', 'packet=pts_time,duration_time', '-of', 'csv=p=0', path], (line) => {
    const [time = 0, duration = 0] = line.split(',').map(Number);
    timeSec += time;
    aheadSec += soundSec - time;
    soundSec += duration;
    packets += 1;
    if (packets < TOGETHER) return;
    lots.push({ atSec: timeSec / packets, aheadSec: aheadSec / packets });
    [packets, timeSec, aheadSec] = [0, 0, 0];
  });
  const [first, last] = [lots[0], lots.at(-1)];
  if (!first || !last || last.atSec < LEAST_SEC) return null;
  const hasGap = lots.some((lot, at) => Math.abs(lot.aheadSec - (lots[at - 1] ?? lot).aheadSec) > GAP_SEC);
  return hasGap ? null : 1 + (last.aheadSec - first.aheadSec) / (last.atSec - first.atSec);
}
