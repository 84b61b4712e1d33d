// Playing stretches of the timeline faster, on every unlocked track at once, so that all stays in step.

import { ClipIndex } from '#shared/project/clipIndex';
import { frameSec, type TimeRange } from '#shared/project/time';
import { openTrackIds } from '#shared/project/tracks';
import { type Project, TIME_EPS } from '#shared/types/project';
import { cutFinder } from '../clips/cutPoints';
import { shortenRanges } from '../time/shortenRanges';
import { type Retimed, TimeChange } from '../time/timeChange';

export interface SpeedUps {
  /** How many ranges held anything to speed up. */
  ranges: number;
  /** How many clips play faster. */
  clips: number;
  /** How much shorter the timeline got. */
  savedSec: number;
}

/** The ranges are in order and apart. */
export function speedUpRanges(
  project: Project,
  ranges: readonly TimeRange[],
  factor: number,
): Retimed<SpeedUps> {
  const none = { result: { ranges: 0, clips: 0, savedSec: 0 }, time: new TimeChange([]) };
  if (factor <= 1) return none;
  const open = openTrackIds(project);
  const index = new ClipIndex(project);
  const cutAt = cutFinder(project, open);
  const shortestSec = frameSec(project.canvas.fps) - TIME_EPS;
  const held = ranges
    .map(({ startSec, endSec }) => ({ startSec: cutAt(startSec), endSec: cutAt(endSec) }))
    .filter(({ startSec, endSec }) => {
      const isIn = (trackId: string) =>
        index.clipsBetween(trackId, startSec + shortestSec, endSec - shortestSec).length > 0;
      return endSec - startSec >= shortestSec && [...open].some(isIn);
    });
  if (held.length === 0) return none;
  const { result: inside, time } = shortenRanges(project, held, 1 / factor, open);
  const savedSec = -time.stretches.reduce((sum, { bySec }) => sum + bySec, 0);
  return { result: { ranges: held.length, clips: inside.size, savedSec }, time };
}
