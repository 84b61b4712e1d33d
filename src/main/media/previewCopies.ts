import { join } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { type CopyPlan, copyPlan, playability, proxyExtension } from '#shared/media/playability';
import { fileNameOf } from '#shared/paths';
import type { PlaybackState, ProxyProgress } from '#shared/types/media';
import { hdrKind, writeHdrTable } from '../colors/hdrColors';
import { toHdColors } from '../colors/movieColors';
import { getFfmpegPath } from '../ffmpeg/programs';
import { ProgressParser } from '../ffmpeg/progressParser';
import { cacheKey } from '../files/fileCache';
import { fillFile } from '../files/partFile';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { type FileFacts, factsOf } from './facts';
import { proxyArgs } from './proxyArgs';

interface CopyJob extends FileFacts {
  readonly path: string;
  readonly plan: CopyPlan;
  readonly why: string;
  readonly copyPath: string;
}

/** Copies of the files that the window's player cannot read, made one at a time and kept. */
export class PreviewCopies {
  readonly #folder: string;
  readonly #tell: (progress: ProxyProgress) => void;
  readonly #states = new Map<string, PlaybackState>();
  readonly #waiting: CopyJob[] = [];
  #isWorking = false;

  constructor(folder: string, tell: (progress: ProxyProgress) => void) {
    this.#folder = folder;
    this.#tell = tell;
  }

  /** How a file plays. `force` when the player has failed on one that it should read. */
  async prepare(path: string, force: boolean): Promise<PlaybackState> {
    const known = this.#known(path, force);
    if (known) return known;
    // The player fails on such a file by itself, and says so.
    if (!(await holdsSomething(path))) return { kind: 'native' };

    let found: FileFacts;
    try {
      found = await factsOf(path);
    } catch (error) {
      return { kind: 'failed', why: `the file could not be read (${(error as Error).message})` };
    }
    const { facts } = found;
    const verdict = playability(facts);
    if (verdict.ok && !force) return this.#remember(path, { kind: 'native' });

    const plan = copyPlan(facts, force);
    const why = verdict.ok ? 'the player could not read it' : verdict.why;
    let copyPath: string;
    try {
      copyPath = await this.#copyPath(path, plan);
    } catch (error) {
      return { kind: 'failed', why: String(error) };
    }
    const isThere = await holdsSomething(copyPath);
    // Somebody else may have asked meanwhile.
    const begun = this.#known(path, force);
    if (begun) return begun;
    if (isThere) return this.#remember(path, { kind: 'proxy', proxyPath: copyPath });

    this.#waiting.push({ ...found, path, plan, why, copyPath });
    const making = this.#remember(path, { kind: 'making', why });
    void this.#work();
    return making;
  }

  #known(path: string, force: boolean): PlaybackState | undefined {
    const state = this.#states.get(path);
    return state?.kind === 'failed' || (state?.kind === 'native' && force) ? undefined : state;
  }

  #remember(path: string, state: PlaybackState): PlaybackState {
    this.#states.set(path, state);
    return state;
  }

  async #copyPath(path: string, plan: CopyPlan): Promise<string> {
    return join(this.#folder, (await cacheKey(path, '1', JSON.stringify(plan))) + proxyExtension(plan));
  }

  async #work(): Promise<void> {
    if (this.#isWorking) return;
    this.#isWorking = true;
    for (let job = this.#waiting.shift(); job; job = this.#waiting.shift()) {
      const { path, copyPath } = job;
      const state = await this.#make(job).then(
        (): PlaybackState => ({ kind: 'proxy', proxyPath: copyPath }),
        (error: Error): PlaybackState => ({ kind: 'failed', why: error.message }),
      );
      this.#remember(path, state);
      this.#tell({ path, name: fileNameOf(path), percent: state.kind === 'proxy' ? 100 : 0, state });
    }
    this.#isWorking = false;
  }

  #make({ path, facts, movie, plan, why, copyPath, durationSec }: CopyJob): Promise<void> {
    const progress = new ProgressParser();
    let told = 0;
    const tellProgress = (piece: Buffer) => {
      if (!progress.feed(piece) || durationSec <= 0) return;
      const percent = Math.floor(Math.min(99, (progress.outSec / durationSec) * 100));
      if (percent === told) return;
      told = percent;
      this.#tell({ path, name: fileNameOf(path), percent, state: { kind: 'making', why } });
    };
    return fillFile(copyPath, async (partPath) => {
      const hdr = movie && hdrKind(movie);
      if (hdr) await writeHdrTable(this.#folder, hdr);
      const { exitCode, errorText } = await runProgram(
        getFfmpegPath(),
        proxyArgs(path, plan, partPath, facts.video, movie && toHdColors(movie)),
        { folder: this.#folder, onOutput: tellProgress, keptErrorChars: 2000 },
      );
      if (exitCode === 0) return;
      throw new Error(lastLine(errorText) || `ffmpeg stopped (${exitCode})`);
    });
  }
}

async function holdsSomething(path: string): Promise<boolean> {
  const found = await statsOf(path);
  return found !== null && found.size > 0;
}
