import type { FileClock } from '#shared/types/media';
import type { FfprobeAnswer, FfprobeStream } from '../ffmpeg/runFfprobe';
import { pictureStream, secondsIn } from './streams';

/** Finer ticks are neither seen nor heard. */
const COARSE_TICK_SEC = 0.002;

/** `stream` is the one that is read. */
export function clockOf({ format, streams = [] }: FfprobeAnswer, stream?: FfprobeStream): FileClock {
  const [ticks = 0, perSec = 1] = (stream?.time_base ?? '').split('/').map(Number);
  const tickSec = ticks / perSec;
  const fileSec = secondsIn(format?.start_time);
  return {
    startSec: Math.min(0, fileSec),
    pictureSec: Math.max(0, secondsIn(pictureStream(streams)?.start_time) - fileSec),
    tickSec: tickSec > COARSE_TICK_SEC ? tickSec : 0,
  };
}

/** Where reading has to begin to get all that follows a second of the file. */
export function readableSec(sec: number, clock?: FileClock): number {
  if (!clock) return sec;
  const { pictureSec, tickSec } = clock;
  if (sec <= pictureSec) return 0;
  return tickSec > 0 ? Math.floor(sec / tickSec + 1e-6) * tickSec : sec;
}

/**
 * Unless told of some offset, FFmpeg counts the times of a broadcast from the first stream that it uses: sound that
 * begins after the pictures would come too early.
 */
const NO_OFFSET_SEC = 0.000001;

/** Old films have a margin around their pictures, of which FFmpeg would leave a few pixels where that is quicker. */
const WITHOUT_MARGIN = ['-flags:v', 'unaligned'];

/** The arguments that open a movie or a sound at a readable second. */
export function movieInput(path: string, fromSec = 0, clock?: FileClock): string[] {
  return [
    ...WITHOUT_MARGIN,
    // It counts from where the clock begins, players never from before 0.
    ...['-itsoffset', (clock?.startSec || NO_OFFSET_SEC).toFixed(6)],
    // From its start on nothing is sought: in some files FFmpeg would land behind it.
    ...(fromSec > 0 ? ['-ss', String(Number(fromSec.toFixed(6)))] : []),
    ...['-i', path],
  ];
}
