import { type ChildProcess, spawn } from 'node:child_process';
import { setMaxListeners } from 'node:events';
import { constants } from 'node:os';
import type { Readable, Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { endsWithUs } from '#desktop/host/keeper';
import { shutLeftPipes } from './leftPipes';
import { setProgramPriority } from './priority';
import { Turns, type Urgency } from './turns';

/** Pieces, or something that writes and ends by itself. */
type Input = AsyncIterable<Uint8Array | string> | ((reader: Writable) => void);

/** Takes a program's output. Much of it goes faster into a stream, which ends with the output. */
type Take = Writable | ((piece: Buffer) => void | Promise<void>);

export interface ProgramOptions {
  /** "now" when not given. */
  readonly urgency?: Urgency;
  /** How many cores a long one keeps busy; 1 when not given. */
  readonly cores?: number;
  /** The folder it works in. */
  readonly folder?: string;
  /** What it reads, as fast as it does: its standard input first, then its "pipe:3". */
  readonly inputs?: readonly Input[];
  /** Takes its standard output piece by piece; while a promise is pending the program waits. */
  readonly onOutput?: Take;
  /** Hears what it writes to its "pipe:3" piece by piece. Only for one with a single input or none. */
  readonly onAside?: (piece: Buffer) => void;
  /** Hears its error output piece by piece. */
  readonly onErrorText?: (text: string) => void;
  /** How many of the last characters of its error output are kept; 8000 when not given. */
  readonly keptErrorChars?: number;
  /** Ends the program. */
  readonly signal?: AbortSignal;
}

export interface ProgramEnd {
  /** 0 when it did what it was asked; null when something ended it. */
  readonly exitCode: number | null;
  /** The end of what it wrote on its error output. */
  readonly errorText: string;
}

const turns = new Turns();
const ending = new AbortController();
// One for each running or waiting program and thread.
setMaxListeners(0, ending.signal);
const running = new Set<Promise<unknown>>();

/**
 * Runs a program to its end. Fails when it cannot be started, when one of the `inputs` or `onOutput` fails (the program is
 * then ended), and with the signal's reason when the signal ends it.
 */
export async function runProgram(
  path: string,
  args: readonly string[],
  options: ProgramOptions = {},
): Promise<ProgramEnd> {
  return await whileOpen(options.signal, async (signal) => {
    const giveBack = await turns.take(options.urgency ?? 'now', signal, options.cores);
    try {
      signal.throwIfAborted();
      return await runNow(path, args, options, signal);
    } finally {
      giveBack();
    }
  });
}

/** Does work that is given up when this program closes, too. */
export async function whileOpen<T>(
  own: AbortSignal | undefined,
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const signal = own ? AbortSignal.any([own, ending.signal]) : ending.signal;
  signal.throwIfAborted();
  const run = work(signal);
  running.add(run);
  return await run.finally(() => running.delete(run));
}

/** Whether programs fail now only because this one closes. */
export function isEnding(): boolean {
  return ending.signal.aborted;
}

/** Ends every program and thread and lets none start any more. Answers when they are gone. */
export async function endAllPrograms(): Promise<void> {
  ending.abort(new Error('Sorvane is closing.'));
  await Promise.allSettled(running);
}

async function runNow(
  path: string,
  args: readonly string[],
  { urgency, folder, inputs, onOutput, onAside, onErrorText, keptErrorChars = 8000 }: ProgramOptions,
  signal: AbortSignal,
): Promise<ProgramEnd> {
  const child = spawn(path, args, {
    ...(folder ? { cwd: folder } : {}),
    stdio: [
      inputs ? 'pipe' : 'ignore',
      onOutput ? 'pipe' : 'ignore',
      'pipe',
      ...(inputs ?? []).slice(1).map(() => 'pipe' as const),
      ...(onAside ? ['pipe' as const] : []),
    ],
    windowsHide: true,
    // A group of its own: Ctrl+C in a terminal reaches only the main process, which may ask about unsaved work.
    detached: process.platform !== 'win32',
  });
  const closed = new Promise<number | null>((resolve, reject) => {
    child.on('error', reject);
    child.on('close', resolve);
  });
  child.on('exit', () => {
    kill(child);
    void shutLeftPipes(child);
  });
  endsWithUs(child, { leadsGroup: true });
  if (urgency === 'later' || urgency === 'aside') giveWay(child);

  let errorText = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    errorText = (errorText + text).slice(-keptErrorChars);
    onErrorText?.(text);
  });
  if (onAside) (child.stdio[3] as Readable).on('data', onAside);
  const outputFault = onOutput && child.stdout ? passOn(child.stdout, onOutput, () => kill(child)) : null;
  let inputFault: { readonly error: unknown } | null = null;
  for (const [index, input] of (inputs ?? []).entries()) {
    const reader = child.stdio[index === 0 ? 0 : index + 2] as Writable;
    feed(reader, input, (error) => {
      inputFault = { error };
      kill(child);
    });
  }

  let giveUp = () => {};
  const givenUp = new Promise<null>((resolve) => {
    giveUp = () => resolve(null);
  });
  const abort = () => {
    kill(child);
    // Whoever takes it may be waiting for something else that has ended, and unread output keeps the program open.
    child.stdout?.destroy();
    giveUp();
  };
  signal.addEventListener('abort', abort, { once: true });
  try {
    const exitCode = await closed;
    // It may have ended long before whoever takes its output has taken the last of it.
    const fault = inputFault ?? (await Promise.race([outputFault, givenUp]));
    signal.throwIfAborted();
    if (fault) throw fault.error;
    return { exitCode, errorText };
  } finally {
    signal.removeEventListener('abort', abort);
  }
}

/** Answers what went wrong, if anything did, after ending the program by `stop`. */
async function passOn(
  output: Readable,
  take: Take,
  stop: () => void,
): Promise<{ readonly error: unknown } | null> {
  try {
    if (typeof take !== 'function') await pipeline(output, take);
    else for await (const piece of output) await take(piece);
    return null;
  } catch (error) {
    stop();
    return { error };
  }
}

/** That a program ends before it has read everything is its own affair. */
function feed(reader: Writable, input: Input, fail: (error: unknown) => void): void {
  if (typeof input === 'function') {
    reader.on('error', () => {});
    input(reader);
    return;
  }
  async function* pieces(from: AsyncIterable<Uint8Array | string>) {
    try {
      yield* from;
    } catch (error) {
      fail(error);
    }
  }
  pipeline(pieces(input), reader).catch(() => {});
}

/** With all that it has started itself. */
function kill(child: ChildProcess): void {
  if (child.pid === undefined) return;
  try {
    if (process.platform === 'win32') child.kill('SIGKILL');
    else process.kill(-child.pid, 'SIGKILL');
  } catch {
    // It has ended by itself.
  }
}

/** Playing, and whatever else the user does, goes first. */
function giveWay({ pid }: ChildProcess): void {
  // It may have ended already, or not have started.
  if (pid !== undefined) setProgramPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL).catch(() => {});
}
