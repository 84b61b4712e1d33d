import { type ProgramEnd, type ProgramOptions, runProgram } from '../process/runProgram';
import { getFfmpegPath } from './programs';
import { ProgressParser } from './progressParser';

export interface PassOptions {
  readonly urgency?: NonNullable<ProgramOptions['urgency']>;
  readonly signal?: AbortSignal;
  /** The folder it works in. */
  readonly folder?: string;
  readonly inputs?: NonNullable<ProgramOptions['inputs']>;
  /** Takes what a run writes to "pipe:1". */
  readonly onOutput?: ProgramOptions['onOutput'];
  /**
   * Told how far the output has got, whenever that moves. Needs "-progress pipe:1" among the arguments, or "pipe:3"
   * where the output goes to "pipe:1".
   */
  readonly onOutSec?: (outSec: number) => void;
}

/** Runs FFmpeg once. Fails when it cannot be started, and with the signal's reason. */
export function runFfmpegPass(
  args: readonly string[],
  { onOutSec, onOutput, ...options }: PassOptions,
): Promise<ProgramEnd> {
  const progress = new ProgressParser();
  const hear = (piece: Buffer) => {
    if (progress.feed(piece)) onOutSec?.(progress.outSec);
  };
  return runProgram(getFfmpegPath(), args, {
    ...options,
    onOutput: onOutput ?? hear,
    ...(onOutput && onOutSec && { onAside: hear }),
  });
}
