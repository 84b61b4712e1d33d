import { askedOnce } from '../ffmpeg/askedOnce';
import { mediaInput } from '../ffmpeg/mediaInput';
import { readLines } from '../ffmpeg/readLines';

// What FFprobe tells only when it reads on behind a file's head.

export interface MeasuredTimes {
  /** The moment at which picture and sound have ended, by the file's own clock; 0 when their packets have no times. */
  readonly endSec: number;
  /** The longest time for which the file has no sound between two packets of it. */
  readonly soundGapSec: number;
}

/** Reads the file to its end, for those that don't store how long they are. */
export const measureTimes = askedOnce((path) => readTimes(path));

/** Reads a file's sound to its end: where the file lists its packets, its pictures then needn't be read. */
export const measureSound = askedOnce((path) => readTimes(path, ['-select_streams', 'a:0']));

/** When picture and sound have ended, of which only what comes near the end of the whole file is read. */
export async function measureEnd(path: string, fileEndSec: number): Promise<number> {
  return (await readTimes(path, ['-read_intervals', `${fileEndSec - 1}%`])).endSec;
}

async function readTimes(path: string, part: readonly string[] = []): Promise<MeasuredTimes> {
  let endSec = 0;
  let soundGapSec = 0;
  // Some files say of the packet before a gap that it lasts until the next one.
  let shortestSec = Number.POSITIVE_INFINITY;
  let lastSoundSec = Number.POSITIVE_INFINITY;
  const entries = ['-show_entries', 'packet=codec_type,pts_time,duration_time', '-of', 'csv=p=0'];
  await readLines([...part, ...entries, path], (line) => {
    const [type, start = '', length = ''] = line.split(',');
    const startSec = Number.parseFloat(start);
    if (Number.isNaN(startSec) || (type !== 'video' && type !== 'audio')) return;
    const lengthSec = Number.parseFloat(length) || 0;
    endSec = Math.max(endSec, startSec + lengthSec);
    if (type !== 'audio') return;
    if (lengthSec > 0) shortestSec = Math.min(shortestSec, lengthSec);
    soundGapSec = Math.max(soundGapSec, startSec - lastSoundSec - shortestSec);
    lastSoundSec = startSec;
  });
  return { endSec, soundGapSec };
}

/** When each frame of a picture that moves by itself comes, and when the last one is over. */
export async function measureFrames(path: string): Promise<{ startsSec: number[]; endSec: number }> {
  const startsSec: number[] = [];
  let endSec = 0;
  const entries = ['-select_streams', 'v:0', '-show_entries', 'packet=pts_time,duration_time'];
  await readLines([...entries, '-of', 'csv=p=0', ...mediaInput(path)], (line) => {
    const [startSec = 0, lengthSec = 0] = line.split(',').map(Number);
    startsSec.push(startSec);
    endSec = startSec + lengthSec;
  });
  return { startsSec, endSec };
}

/**
 * How far a picture can be from the key frame before it, going by `lengthSec` of the file from each of the given seconds
 * on; infinite when there is no key frame.
 */
export async function readKeyFrameGap(
  path: string,
  fromSec: readonly number[],
  lengthSec: number,
): Promise<number> {
  const intervals = fromSec.map((sec) => `${sec}%+${lengthSec}`).join();
  const entries = ['-show_entries', 'packet=pts_time,flags', '-read_intervals', intervals];
  let keySec = Number.NEGATIVE_INFINITY;
  let gapSec = 0;
  await readLines(['-select_streams', 'V:0', ...entries, '-of', 'csv=p=0', path], (line) => {
    const [time = '', flags = ''] = line.split(',');
    const sec = Number.parseFloat(time);
    if (flags.startsWith('K')) keySec = sec;
    gapSec = Math.max(gapSec, sec - keySec);
  });
  return Number.isFinite(keySec) ? gapSec : Number.POSITIVE_INFINITY;
}
