import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ExportPhase, ExportProgress } from '#shared/types/exportJob';
import { graphFileOption } from '../ffmpeg/programs';
import { runFfmpegPass } from '../ffmpeg/runFfmpegPass';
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

/** The runs of FFmpeg that make up one export. After a cancel no further one starts. */
export class ExportPasses {
  readonly signal: AbortSignal;
  /** For files that go with the export's end. */
  readonly folder: string;
  readonly #totalSec: number;
  readonly #tell: (progress: ExportProgress) => void;
  readonly #begun = performance.now();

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
    try {
      return await work(new ExportPasses(folder, totalSec, signal, tell));
    } finally {
      await removeFolder(folder);
    }
  }

  /** Answers FFmpeg's error output, and fails with the end of it. */
  async run({ inputArgs, graph, outputArgs }: FfmpegJob, share: Share): Promise<string> {
    const graphPath = join(this.folder, 'graph.txt');
    await writeFile(graphPath, graph.join(';\n')).catch((error: Error) => {
      throw new Error(`Could not write the filter script: ${error.message}`);
    });
    return await this.runArgs([...inputArgs, await graphFileOption(), graphPath, ...outputArgs], share);
  }

  /** The same for a job that writes a file of a known length. */
  async write(path: string, durationSec: number, job: FfmpegJob, share: Share): Promise<void> {
    await requireWhole(path, durationSec, await this.run(job, share));
  }

  async runArgs(args: readonly string[], share: Share): Promise<string> {
    const { exitCode, errorText } = await runFfmpegPass(args, {
      signal: this.signal,
      folder: this.folder,
      onOutSec: (outSec) => this.#report(outSec, share),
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
