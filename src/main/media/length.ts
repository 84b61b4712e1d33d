import type { FfprobeAnswer } from '../ffmpeg/askFfprobe';
import { isCoverArt, secondsIn, usedStreams } from '../ffmpeg/streams';
import { measureEnd, measureTimes } from './measure';

/** Formats whose files mostly count their length from 0, even when their clock starts later. */
const LENGTH_FROM_ZERO = /matroska|flv|mp4/;
/** A clock that starts later than this belongs to a piece of a longer recording. */
const LATE_START_SEC = 0.5;
/** MP4 files round their length up to it. */
const ROUNDED_SEC = 0.001;

/** The seconds from a file's start to its end, as it says itself; 0 when it doesn't. */
export function storedLength({ format }: FfprobeAnswer): number {
  const lengthSec = secondsIn(format?.duration);
  const isFromZero = LENGTH_FROM_ZERO.test(format?.format_name ?? '');
  return isFromZero ? Math.max(0, lengthSec - Math.max(0, secondsIn(format?.start_time))) : lengthSec;
}

/**
 * The seconds from a file's start to the end of its picture or its sound, whichever is later. Read from the file where
 * that isn't stored: recorders that cannot go back to its start leave it out, and subtitles may go on for longer.
 */
export async function readLength(path: string, answer: FfprobeAnswer): Promise<number> {
  const { format, streams = [], isLengthGuessed } = answer;
  const startSec = secondsIn(format?.start_time);
  const fileSec = secondsIn(format?.duration);
  const used = usedStreams(answer);
  const ends = used.flatMap(({ start_time, duration }) =>
    secondsIn(duration) > 0 ? secondsIn(start_time) + secondsIn(duration) : [],
  );
  const lastSec = Math.max(startSec, ...ends) - startSec;
  if (fileSec === 0 && lastSec > 0) return lastSec;
  if (fileSec > 0 && !isLengthGuessed) {
    // The edit would get a frame that the film doesn't have.
    if (Math.abs(fileSec - lastSec) < ROUNDED_SEC) return lastSec;
    const isLate = startSec > LATE_START_SEC && LENGTH_FROM_ZERO.test(format?.format_name ?? '');
    const mayOutlast = streams.some((stream) => !used.includes(stream) && !isCoverArt(stream));
    if (!isLate && !mayOutlast) return fileSec;
    const endSec = await measureEnd(path, startSec + storedLength(answer));
    if (endSec > startSec) return endSec - startSec;
  }
  return (await measureTimes(path)).endSec - startSec;
}
