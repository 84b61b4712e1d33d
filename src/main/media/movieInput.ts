import type { FileClock } from '#shared/types/media';
import type { FfprobeAnswer, FfprobeStream } from '../ffmpeg/askFfprobe';
import { ffmpegVersion } from '../ffmpeg/programs';
import { pictureStream, secondsIn } from '../ffmpeg/streams';

/** Finer ticks are neither seen nor heard. */
const COARSE_TICK_SEC = 0.002;

/** Kinds of files whose times may jump, as FFprobe names them. */
const BROADCASTS = ['mpegts', 'mpeg', 'flv', 'ogg', 'dhav', 'ty'];

/** `read` are the streams that one reads together. */
export async function clockOf(
  { format, streams = [] }: FfprobeAnswer,
  ...read: readonly (FfprobeStream | undefined)[]
): Promise<FileClock> {
  const [ticks = 0, perSec = 1] = (read[0]?.time_base ?? '').split('/').map(Number);
  const tickSec = ticks / perSec;
  const fileSec = secondsIn(format?.start_time);
  return {
    startSec: Math.min(0, fileSec),
    pictureSec: Math.max(0, secondsIn(pictureStream(streams)?.start_time) - fileSec),
    tickSec: tickSec > COARSE_TICK_SEC ? tickSec : 0,
    ...(await ownCount(
      format,
      read.filter((stream) => stream !== undefined),
    )),
  };
}

/**
 * FFmpeg counts the times of a broadcast from the first stream that it uses: sound that begins after the pictures
 * would come too early. Up to version 5 it doesn't when it is told of some offset, and up to 7 it forgets, behind there,
 * where the file begins.
 */
async function ownCount(
  format: FfprobeAnswer['format'],
  read: readonly FfprobeStream[],
): Promise<Pick<FileClock, 'lateSec' | 'slipSec'>> {
  const isBroadcast = BROADCASTS.includes(format?.format_name ?? '');
  const version = isBroadcast ? await ffmpegVersion() : 0;
  const fileSec = secondsIn(format?.start_time);
  const lateSec = Math.min(...read.map((stream) => secondsIn(stream.start_time))) - fileSec;
  if (version < 6 || read.length === 0 || lateSec <= 0) return { lateSec: 0, slipSec: 0 };
  return { lateSec, slipSec: version < 8 ? fileSec : 0 };
}

/** Where reading has to begin to get all that follows a second of the file. */
export function readableSec(sec: number, clock?: FileClock): number {
  if (!clock) return sec;
  const { pictureSec, tickSec } = clock;
  if (sec <= pictureSec) return 0;
  return tickSec > 0 ? Math.floor(sec / tickSec + 1e-6) * tickSec : sec;
}

/** An offset that changes nothing. */
const NO_OFFSET_SEC = 0.000001;

/** Old films have a margin around their pictures, of which FFmpeg would leave a few pixels where that is quicker. */
const WITHOUT_MARGIN = ['-flags:v', 'unaligned'];

/** The arguments that open a movie or a sound at a readable second. */
export function movieInput(path: string, fromSec = 0, clock?: FileClock): string[] {
  const { startSec = 0, lateSec = 0, slipSec = 0 } = clock ?? {};
  // It counts from where the clock begins, players never from before 0.
  const offsetSec = startSec + Math.max(-slipSec, lateSec - fromSec);
  return [
    ...WITHOUT_MARGIN,
    ...['-itsoffset', (offsetSec || NO_OFFSET_SEC).toFixed(6)],
    // From its start on nothing is sought: in some files FFmpeg would land behind it.
    ...(fromSec > 0 ? ['-ss', String(Number(fromSec.toFixed(6)))] : []),
    ...['-i', path],
  ];
}
