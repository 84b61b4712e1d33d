import { DISK_FAULTS } from '#shared/diskFaults';
import { NO_H264 } from '#shared/media/noFfmpeg';

const SHOWN_LINES = 4;
/** Lines of FFmpeg's that say nothing: in place of repeated ones, and after the one with the reason. */
const EMPTY = [
  /^Last message repeated \d+ times$/,
  /^Error opening output files?\b/,
  /^Task finished with error/,
  /^Terminating thread/,
  /^Cannot determine format of input stream \S+ after EOF$/,
  /^Error marking filters as finished$/,
];
/** The part of FFmpeg that speaks. */
const SPEAKER = /^\[[^\]]* @ 0x[0-9a-f]+\] /;

/** The end of what FFmpeg said before it stopped, as one line for the user. */
export function lastLines(errorText: string, count = SHOWN_LINES): string {
  return linesOf(errorText).slice(-count).join(' | ') || 'ffmpeg stopped without saying why.';
}

/** Where programs say what stopped them. What can be told in plain words may stand further up. */
export function lastLine(errorText: string): string {
  const lines = linesOf(errorText);
  return lines.find((line) => REASONS.some(([pattern]) => pattern.test(line))) ?? lines.at(-1) ?? '';
}

/** FFmpeg tells of a full disk in many words, for each file that it had open. */
const REASONS: readonly (readonly [RegExp, string])[] = [
  [/no space left on device|disk quota exceeded/i, DISK_FAULTS.isFull],
  [/read-only file system/i, DISK_FAULTS.isReadOnly],
  [/unknown encoder 'libx264/i, NO_H264],
  [/^ENAMETOOLONG: /, DISK_FAULTS.nameIsTooLong],
  [/^E(IO|NOTCONN|STALE): |endpoint is not connected|stale file handle/i, DISK_FAULTS.hasGone],
  [/^EBUSY: /, DISK_FAULTS.isInUse],
  [/^E(ACCES|PERM): /, DISK_FAULTS.isClosed],
];

/** What made a job fail, for the user. */
export function reasonOf({ message }: Error): string {
  return REASONS.find(([pattern]) => pattern.test(message))?.[1] ?? message;
}

/** Has an error say so itself, and answers it. */
export function tellReason(error: unknown, reword = (reason: string) => reason): unknown {
  if (!(error instanceof Error)) return error;
  const message = reword(reasonOf(error));
  // That of a cancelled job can't be set.
  if (message !== error.message) error.message = message;
  return error;
}

function linesOf(errorText: string): string[] {
  const lines = errorText.split('\n').map((line) => line.trim().replace(SPEAKER, ''));
  return lines.filter((line) => line && !EMPTY.some((pattern) => pattern.test(line)));
}
