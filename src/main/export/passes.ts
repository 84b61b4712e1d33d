import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import type { ExportPhase, ExportProgress } from '#shared/types/exportJob';
import { graphFileOption } from '../ffmpeg/programs';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { removeFolder } from '../files/removal';
import { lastLines } from '../process/lastLines';
import type { FfmpegJob } from './commandBuilder';
import { requireWhole } from './requireWhole';

/** The stretch of the progress bar that a run of FFmpeg fills. */
export interface Share {
  readonly phase: ExportPhase;
  /** Of the whole bar, 0 to 1. */
  readonly from: number;
  readonly to: number;
  /** Where the run's output begins, for one that writes a part of the edit. */
  readonly startSec?: number;
}

/** Takes raw pictures or sound piece by piece; wait for it before making more. */
export type Take = (piece: Buffer) => Promise<void>;

/** Makes raw pictures or sound. Once the signal says so, nobody needs them any more. */
export type Source = (take: Take, signal: AbortSignal) => Promise<void>;

/** The runs of FFmpeg that make up one export. After a cancel no further one starts. */
export class ExportPasses {
  readonly signal: AbortSignal;
  /** For files that go with the export's end. */
  readonly folder: string;
  readonly #totalSec: number;
  readonly #tell: (progress: ExportProgress) => void;
  readonly #begun = performance.now();
  /** All that were begun: those that a failure has ended may still be closing. */
  readonly #runs: Promise<string>[] = [];

  private constructor(
    folder: string,
    totalSec: number,
    signal: AbortSignal,
    tell: (progress: ExportProgress) => void,
  ) {
    this.folder = folder;
    this.#totalSec = totalSec;
    this.signal = signal;
    this.#tell = tell;
  }

  /** Gives `work` a temporary folder for its time. */
  static async during<T>(
    totalSec: number,
    signal: AbortSignal,
    tell: (progress: ExportProgress) => void,
    work: (passes: ExportPasses) => Promise<T>,
  ): Promise<T> {
    const folder = await mkdtemp(join(tmpdir(), `velloc-export-${process.pid}-`));
    const passes = new ExportPasses(folder, totalSec, signal, tell);
    try {
      return await work(passes);
    } finally {
      await Promise.allSettled(passes.#runs);
      await removeFolder(folder);
    }
  }

  /** Runs a job that writes files. Answers FFmpeg's error output, and fails with the end of it. */
  async write(job: FfmpegJob, share: Share): Promise<string> {
    return await this.#run(job, { onOutSec: (outSec) => this.#report(outSec, share) });
  }

  /** Runs a job that writes to "pipe:1". */
  async make(job: FfmpegJob, take: Take, signal: AbortSignal): Promise<void> {
    await this.#run(job, { onOutput: take, signal });
  }

  /** Runs a job that reads from "pipe:0" what the source makes. */
  async read(source: Source, job: FfmpegJob, share: Share): Promise<string> {
    let resume = () => {};
    const input = new Readable({ read: () => resume() });
    const ended = new AbortController();
    const signal = AbortSignal.any([this.signal, ended.signal]);
    const take: Take = async (piece) => {
      if (input.push(piece)) return;
      await new Promise<void>((wake) => {
        resume = wake;
      });
    };
    // A source that waits for its reader would wait for ever when that has ended.
    const isOver = new Promise<never>((_, fail) => {
      signal.addEventListener('abort', () => fail(signal.reason), { once: true });
    });
    const making = Promise.race([source(take, signal), isOver]).then(
      () => void input.push(null),
      (error: Error) => {
        input.destroy();
        throw error;
      },
    );
    const reading = this.#run(job, { input, onOutSec: (outSec) => this.#report(outSec, share) });
    try {
      // Whichever fails first ends the other, and a reader may have had enough before its source ends.
      return await Promise.race([reading, making.then(() => reading)]);
    } finally {
      ended.abort();
      await Promise.allSettled([reading, making]);
    }
  }

  /** The same for a job that writes a file as long as the edit. */
  async readInto(path: string, source: Source, job: FfmpegJob, share: Share): Promise<void> {
    await requireWhole(path, this.#totalSec, await this.read(source, job, share));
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
    const { exitCode, errorText } = await runFfmpegPass(args, {
      signal: this.signal,
      folder: this.folder,
      ...options,
    });
    if (exitCode !== 0) throw new Error(lastLines(errorText));
    return errorText;
  }

  #report(passSec: number, { phase, from, to, startSec = 0 }: Share): void {
    const totalSec = this.#totalSec;
    const outSec = startSec + passSec;
    this.#tell({
      outSec,
      totalSec,
      fraction: from + (to - from) * Math.min(1, outSec / totalSec),
      elapsedSec: (performance.now() - this.#begun) / 1000,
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
