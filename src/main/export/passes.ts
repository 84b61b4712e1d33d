import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import type { ExportPhase, PassProgress } from '#shared/types/exportJob';
import { hasWritten } from '../ffmpeg/hasWritten';
import { graphFileOption } from '../ffmpeg/programs';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { lastLines } from '../process/lastLines';
import type { FfmpegJob } from './commandBuilder';
import { requireWhole } from './requireWhole';

/** The stretch of the progress bar that a run of FFmpeg fills. */
export interface Share {
  readonly phase: ExportPhase;
  /** Where the stretch begins, 0 to 1 of the whole bar. */
  readonly from: number;
  readonly to: number;
}

export type Tell = (progress: PassProgress) => void;

/** Takes raw sound piece by piece; wait for it before making more. */
export type Take = (piece: Buffer) => Promise<void>;

/** Writes a stream of pictures or sound. Once the signal aborts, nothing reads the stream any more. */
export type Source = (to: Writable, signal: AbortSignal) => Promise<void>;

/** The runs of FFmpeg that make up one export. After a cancel no further one starts; disposing waits for their end. */
export class ExportPasses implements AsyncDisposable {
  readonly signal: AbortSignal;
  /** The folder in which FFmpeg works. */
  readonly folder: string;
  readonly #totalSec: number;
  readonly #tell: Tell;
  /** All runs so far: those that a failure has ended may still be closing. */
  readonly #runs: Promise<string>[] = [];

  constructor(folder: string, totalSec: number, signal: AbortSignal, tell: Tell = () => {}) {
    this.folder = folder;
    this.#totalSec = totalSec;
    this.signal = signal;
    this.#tell = tell;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await Promise.allSettled(this.#runs);
  }

  /** Runs a job that writes files. Answers FFmpeg's error output, and fails with the end of it. */
  async write(job: FfmpegJob, signal: AbortSignal, onOutSec: (outSec: number) => void): Promise<string> {
    return await this.#run(job, { signal, onOutSec });
  }

  /** Runs a job that writes to "pipe:1", and tells of its progress on "pipe:3" if somebody listens. */
  async make(
    job: FfmpegJob,
    take: Take | Writable,
    signal: AbortSignal,
    onOutSec?: (outSec: number) => void,
  ): Promise<void> {
    await this.#run(job, { onOutput: take, signal, ...(onOutSec && { onOutSec }) });
  }

  /**
   * Runs a job that reads what the sources make: the first one from "pipe:0", the next one from "pipe:3". Without a share
   * the sources themselves report how far they are.
   */
  async read(sources: readonly Source[], job: FfmpegJob, share?: Share): Promise<string> {
    this.signal.throwIfAborted();
    const ended = new AbortController();
    const signal = AbortSignal.any([this.signal, ended.signal]);
    // A source that waits for its reader would wait for ever once the reader has ended.
    const isOver = new Promise<never>((_, fail) => {
      signal.addEventListener('abort', () => fail(signal.reason), { once: true });
    });
    const feeds = sources.map((source) => {
      let open = (_reader: Writable) => {};
      const opened = new Promise<Writable>((resolve) => {
        open = resolve;
      });
      const feed = async () => {
        const reader = await opened;
        try {
          await source(reader, signal);
          reader.end();
        } catch (error) {
          // The job itself tells why its reader has gone.
          if (!reader.destroyed) throw error;
        }
      };
      return { open, feeding: Promise.race([feed(), isOver]) };
    });
    const feeding = Promise.all(feeds.map((feed) => feed.feeding));
    const inputs = feeds.map(({ open }) => open);
    const onOutSec = share && ((outSec: number) => this.report(outSec, share));
    const reading = this.#run(job, { inputs, signal, ...(onOutSec && { onOutSec }) });
    try {
      // Whichever fails first ends the other, and a reader may have had enough before its source ends.
      return await Promise.race([reading, feeding.then(() => reading)]);
    } finally {
      ended.abort();
      await Promise.allSettled([reading, feeding]);
    }
  }

  /** Has a job write a file as long as the edit, with a stream of what each source makes. */
  async readInto(path: string, sources: readonly Source[], job: FfmpegJob, share?: Share): Promise<void> {
    const said = await this.read(sources, job, share);
    await requireWhole(path, sources.length, this.#totalSec, said);
  }

  #run(job: FfmpegJob, options: PassOptions): Promise<string> {
    const graphPath = join(this.folder, `graph-${this.#runs.length}.txt`);
    const run = this.#runNow(job, graphPath, options);
    this.#runs.push(run);
    return run;
  }

  async #runNow(
    { inputArgs, graph, outputArgs }: FfmpegJob,
    graphPath: string,
    options: PassOptions,
  ): Promise<string> {
    const args = [...inputArgs, ...(graph ? await graphArgs(graph, graphPath) : []), ...outputArgs];
    const end = await runFfmpegPass(args, { signal: this.signal, folder: this.folder, ...options });
    if (!hasWritten(end)) throw new Error(lastLines(end.errorText));
    return end.errorText;
  }

  report(outSec: number, { phase, from, to }: Share): void {
    const totalSec = this.#totalSec;
    this.#tell({
      outSec,
      totalSec,
      fraction: from + (to - from) * Math.min(1, outSec / totalSec),
      phase,
    });
  }
}

async function graphArgs(graph: readonly string[], path: string): Promise<string[]> {
  await writeFile(path, graph.join(';\n')).catch((error: Error) => {
    throw new Error(`Could not write the filter script: ${error.message}`);
  });
  return [await graphFileOption(), path];
}
