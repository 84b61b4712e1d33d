import { type ProgramEnd, type ProgramOptions, runProgram } from '../process/runProgram';
import { getFfmpegPath } from './programs';
import { ProgressParser } from './progressParser';

export interface PassOptions {
  readonly signal?: AbortSignal;
  /** The folder it works in. */
  readonly folder?: string;
  readonly inputs?: NonNullable<ProgramOptions['inputs']>;
  /** Takes what a run writes to "pipe:1"; it then can't tell its progress there. */
  readonly onOutput?: ProgramOptions['onOutput'];
  /** Told how far the output has got, whenever that moves. Needs "-progress pipe:1" among the arguments. */
  readonly onOutSec?: (outSec: number) => void;
}

/** Runs FFmpeg once. Fails when it cannot be started, and with the signal's reason. */
export function runFfmpegPass(
  args: readonly string[],
  { onOutSec, onOutput, ...options }: PassOptions,
): Promise<ProgramEnd> {
  const progress = new ProgressParser();
  return runProgram(getFfmpegPath(), args, {
    ...options,
    onOutput:
      onOutput ??
      ((piece) => {
        if (progress.feed(piece)) onOutSec?.(progress.outSec);
      }),
  });
}
