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

/**
 * Every picture that FFmpeg opens takes some 50 MB of new memory. Linux hands that out in pieces of 4 KB unless
 * asked for large ones, which halves the time that an edit with many cuts takes on a virtual machine.
 */
const LARGE_PAGES =
  'GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.arena_max=1' +
  ':glibc.malloc.mmap_threshold=1000000000:glibc.malloc.top_pad=67108864';

/** Runs FFmpeg once. Fails when it cannot be started, and with the signal's reason. */
export function runFfmpegPass(
  args: readonly string[],
  { onOutSec, onOutput, ...options }: PassOptions,
): Promise<ProgramEnd> {
  const progress = new ProgressParser();
  const command = [getFfmpegPath(), ...args];
  const [path = '', ...rest] =
    process.platform === 'linux' ? ['/usr/bin/env', LARGE_PAGES, ...command] : command;
  return runProgram(path, rest, {
    ...options,
    onOutput:
      onOutput ??
      ((piece) => {
        if (progress.feed(piece)) onOutSec?.(progress.outSec);
      }),
  });
}
