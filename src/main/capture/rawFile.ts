// What a recorder gives lies under a raw name until it is finished: a copy then has what only the whole recording tells.

import { open, stat } from 'node:fs/promises';
import { moveFile, removeQuietly } from '#desktop/host/heldFiles';
import { hasWritten } from '../ffmpeg/hasWritten';
import { getFfmpegPath } from '../ffmpeg/programs';
import { exists } from '../files/exists';
import { freeFilePath, isNameTaken } from '../files/freeNames';
import { fillNewFile } from '../files/partFile';
import { isEnding, runProgram } from '../process/runProgram';

export const RAW_ENDING = '.raw.webm';
/** H.264 has no place in a WebM file. A recorder gives it as Matroska, which stays only when it can't be copied. */
const ENDINGS = ['.webm', '.mp4', '.mkv'] as const;
const SHOWN_ERROR_CHARS = 400;
/** The copy holds the same pictures and sounds; only their wrapping differs. */
const LEAST_COPIED = 0.95;

/** The path without its ending. */
export function baseOf(rawPath: string): string {
  return rawPath.slice(0, -RAW_ENDING.length);
}

export async function isTaken(base: string): Promise<boolean> {
  const isThere = await Promise.all(ENDINGS.map((ending) => exists(base + ending)));
  return isThere.includes(true);
}

/** Recorders name the format at the file's very start. */
async function isMatroska(rawPath: string): Promise<boolean> {
  await using file = await open(rawPath);
  return (await file.read(Buffer.alloc(64), 0, 64, 0)).buffer.includes('matroska');
}

/** The recorder writes neither length nor index: a copy has both. Null when nothing was recorded. */
export async function finishRaw(rawPath: string, stamps: string | null = null): Promise<string | null> {
  if ((await stat(rawPath)).size === 0) {
    await removeQuietly(rawPath);
    return null;
  }
  const [ending, rawEnding] = (await isMatroska(rawPath)) ? ['.mp4', '.mkv'] : ['.webm', '.webm'];
  const base = baseOf(rawPath);
  try {
    const path = await fillNewFile(
      base + ending,
      (partPath) => remux(rawPath, partPath, stamps),
      () => freeName(base, ending),
    );
    await removeQuietly(rawPath);
    return path;
  } catch (error) {
    // The next start does it.
    if (isEnding()) throw error;
    console.error('Recording: the remux failed; keeping the raw file', error);
    const keptPath = freeName(base, rawEnding);
    await moveFile(rawPath, keptPath);
    return keptPath;
  }
}

/** The user may have made a file of a lost recording by hand. Without the 1 its time would pass for a number. */
function freeName(base: string, ending: string): string {
  return isNameTaken(base + ending) ? freeFilePath(`${base}-1${ending}`) : base + ending;
}

/**
 * What becomes of a recording's time stamps; null when they are right. Sound follows on sound without a gap, and
 * pictures keep to it. One that came late is there from the start on, and what follows is in its place.
 */
export function timeStamps(lateMs: number, pace: number | null, isVoice: boolean): string | null {
  if (isVoice) return pace === null ? null : 'if(N\\,PREV_OUTPTS+PREV_OUTDURATION\\,TS)';
  return lateMs > 0 || pace !== null ? `if(N\\,TS*${pace ?? 1}+${lateMs / 1000}/TB\\,TS)` : null;
}

async function remux(rawPath: string, path: string, stamps: string | null): Promise<void> {
  const quietly = ['-y', '-hide_banner', '-v', 'error'];
  const stamped = stamps === null ? [] : ['-bsf', `setts=ts=${stamps}`];
  // Both files count in milliseconds, as the delay is added in the one's and understood in the other's.
  const clock = path.includes('.mp4') ? ['-video_track_timescale', '1000'] : [];
  const args = [...quietly, '-i', rawPath, '-c', 'copy', ...stamped, ...clock, path];
  const end = await runProgram(getFfmpegPath(), args);
  const [raw, copy] = await Promise.all([stat(rawPath), stat(path).catch(() => null)]);
  if (hasWritten(end) && copy && copy.size >= raw.size * LEAST_COPIED) return;
  throw new Error(`The copy is not whole: ${end.errorText.slice(-SHOWN_ERROR_CHARS)}`);
}
