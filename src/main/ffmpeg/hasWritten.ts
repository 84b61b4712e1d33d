import { lastLine } from '../process/lastLines';
import type { ProgramEnd } from '../process/runProgram';

/** Whether FFmpeg has written all of a file: on a full disk it can end well and yet have left out the file's end. */
export function hasWritten({ exitCode, errorText }: ProgramEnd): boolean {
  return exitCode === 0 && !/no space left/i.test(errorText);
}

/** Fails with FFmpeg's own reason unless it has. */
export function requireWritten(end: ProgramEnd): void {
  if (!hasWritten(end)) throw new Error(lastLine(end.errorText) || `ffmpeg stopped (${end.exitCode})`);
}
