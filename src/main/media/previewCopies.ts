import { statsOf } from '#desktop/host/mediaDisks';
import { DISK_FAULTS } from '#shared/diskFaults';
import {
  type CopyPlan,
  copyPlan,
  isUnsure,
  type MediaFacts,
  playability,
  type VideoFacts,
} from '#shared/media/playability';
import { fileNameOf } from '#shared/paths';
import type { PlaybackState, ProxyProgress } from '#shared/types/media';
import { isShownRight, otherLight } from '../colors/movieColors';
import type { FfprobeStream } from '../ffmpeg/askFfprobe';
import { findCopy } from '../files/copyFolder';
import { freeBytes } from '../files/freeBytes';
import { FileReplaced } from '../files/replaced';
import { type FileFacts, factsOf, hasSoundGap } from './facts';
import { isHeavy } from './isHeavy';
import { contentMark } from './mediaNow';
import { copyPathOf, writeCopy } from './writeCopy';

interface CopyJob extends FileFacts {
  readonly path: string;
  /** The mark of the content that it copies. */
  readonly mark: string | undefined;
  readonly stop: AbortController;
  readonly plan: CopyPlan;
  readonly why: string;
  readonly copyPath: string;
  /** What the player had failed on. */
  readonly unplayable: string | undefined;
}

interface CopyQueue {
  readonly waiting: CopyJob[];
  running: CopyJob | null;
}

type WantedColors =
  /** The colours of ordinary video, where the player would show others. */
  | { readonly hasGraphicsCard: () => Promise<boolean> }
  /** The stored colours, for films whose light is not that of ordinary video. Others get no copy. */
  | 'stored';

/** Little written tells little: at most so many times the room that there was is asked for. */
const MOST_MISSED = 10;
const LONG_FILM_SEC = 60;

/**
 * Copies of the files that the window's player cannot read, made one at a time and kept. Nothing else waits behind those
 * that take long: they have a queue of their own.
 */
export class PreviewCopies {
  readonly #folder: string;
  readonly #tell: (progress: ProxyProgress) => void;
  readonly #colors: WantedColors;
  readonly #states = new Map<string, PlaybackState>();
  /** The marks of what the files held when they were last asked about. */
  readonly #marks = new Map<string, string>();
  /** The bytes that copies need for which the disk was too full, by their paths. */
  readonly #neededRoom = new Map<string, number>();
  readonly #long: CopyQueue = { waiting: [], running: null };
  readonly #others: CopyQueue = { waiting: [], running: null };

  constructor(folder: string, tell: (progress: ProxyProgress) => void, colors: WantedColors) {
    this.#folder = folder;
    this.#tell = tell;
    this.#colors = colors;
  }

  /**
   * How a file plays. `unplayable` is what the player has failed on: the file that it should read, or its copy. With
   * `isOnlySlow` it reads that, but can't keep up.
   */
  async prepare(path: string, unplayable?: string, isOnlySlow = false): Promise<PlaybackState> {
    const stats = await statsOf(path);
    // The player fails on such a file by itself, and says so.
    if (!stats?.size) return { kind: 'native' };
    const mark = contentMark(stats);
    if (this.#marks.get(path) !== mark) {
      this.#states.delete(path);
      for (const { running } of [this.#long, this.#others]) if (running?.path === path) running.stop.abort();
    }
    this.#marks.set(path, mark);
    const known = this.#known(path, unplayable);
    if (known && unplayable) this.#bringForward(path);
    if (known) return known;

    let found: FileFacts;
    try {
      found = await this.#withColors(await factsOf(path));
    } catch (error) {
      return { kind: 'failed', why: `the file could not be read (${(error as Error).message})` };
    }
    const { facts } = found;
    if (this.#colors === 'stored' && !facts.video?.wantedColors) {
      return this.#remember(path, { kind: 'native' });
    }
    const verdict = playability(facts);
    if (verdict.ok && found.readPath !== path && found.readPath !== unplayable) {
      return this.#remember(path, { kind: 'proxy', proxyPath: found.readPath });
    }
    if (verdict.ok && !unplayable) {
      const proxyPath = await this.#earlierCopy(path, found);
      if (proxyPath) return this.#remember(path, { kind: 'proxy', proxyPath });
      return this.#remember(path, { kind: 'native', ...(isUnsure(facts) && { isUnsure: true }) });
    }

    if (isOnlySlow && !(await isHeavy(found))) return this.#states.get(path) ?? { kind: 'native' };

    const failure = isOnlySlow ? 'it is too heavy to play smoothly' : 'the player could not read it';
    const why = verdict.ok ? failure : verdict.why;
    return await this.#copy(path, found, why, unplayable, !isOnlySlow);
  }

  /**
   * For a file that is silent for a while. Some recorders leave such sound out, and the player, which doesn't notice,
   * would go on too early.
   */
  async checkSilence(path: string): Promise<void> {
    if ((await this.prepare(path)).kind !== 'native' || !(await hasSoundGap(path))) return;
    const found = await factsOf(path);
    const facts: MediaFacts = { ...found.facts, fault: 'gaps in its sound' };
    this.#states.delete(path);
    this.#tellState(path, await this.#copy(path, { ...found, facts }, 'gaps in its sound'));
  }

  #tellState(path: string, state: PlaybackState): void {
    this.#tell({ path, name: fileNameOf(path), percent: state.kind === 'proxy' ? 100 : 0, state });
  }

  async #withColors(found: FileFacts): Promise<FileFacts> {
    const { facts, movie } = found;
    const wantedColors = movie && (await this.#wantedColors(movie));
    if (!facts.video || !wantedColors) return found;
    return { ...found, facts: { ...facts, video: { ...facts.video, wantedColors } } };
  }

  async #wantedColors(movie: FfprobeStream): Promise<VideoFacts['wantedColors']> {
    if (this.#colors === 'stored') return otherLight(movie) ? 'stored' : undefined;
    return isShownRight(movie, await this.#colors.hasGraphicsCard()) ? undefined : 'ordinary';
  }

  async #copy(
    path: string,
    found: FileFacts,
    why: string,
    unplayable?: string,
    isDamaged = false,
  ): Promise<PlaybackState> {
    const plan = copyPlan(found.facts, unplayable !== undefined);
    let copyPath: string;
    try {
      copyPath = await copyPathOf(this.#folder, path, found, plan);
    } catch (error) {
      return { kind: 'failed', why: String(error) };
    }
    const isThere = !(isDamaged && copyPath === unplayable) && (await findCopy(copyPath));
    // Somebody else may have asked meanwhile.
    const begun = this.#known(path, unplayable);
    if (begun) return begun;
    if (isThere) return this.#remember(path, { kind: 'proxy', proxyPath: copyPath });

    const mark = this.#marks.get(path);
    const stop = new AbortController();
    const job: CopyJob = { ...found, path, mark, stop, plan, why, copyPath, unplayable };
    if (isQuick(job)) {
      const made = await this.#make(job);
      // A song also plays as it is, only less exactly.
      const playsAnyway = made.kind === 'failed' && plan.mode !== 'still';
      return this.#remember(path, playsAnyway ? { kind: 'native' } : made);
    }

    const queue = takesLong(job) ? this.#long : this.#others;
    queue.waiting.push(job);
    const making = this.#remember(path, { kind: 'making', why });
    void this.#work(queue);
    return making;
  }

  /** The copy of a readable file on which the player has failed in another run. */
  async #earlierCopy(path: string, found: FileFacts): Promise<string | null> {
    const plan = copyPlan(found.facts, true);
    const copyPath = await copyPathOf(this.#folder, path, found, plan).catch(() => null);
    return copyPath !== null && (await findCopy(copyPath)) ? copyPath : null;
  }

  #known(path: string, unplayable?: string): PlaybackState | undefined {
    const state = this.#states.get(path);
    if (state?.kind === 'making') return state;
    const played = state?.kind === 'proxy' ? state.proxyPath : path;
    return state?.kind === 'failed' || played === unplayable ? undefined : state;
  }

  #remember(path: string, state: PlaybackState): PlaybackState {
    this.#states.set(path, state);
    return state;
  }

  /** Somebody is looking at the place where this one should play. */
  #bringForward(path: string): void {
    for (const { waiting } of [this.#long, this.#others]) {
      const at = waiting.findIndex((job) => job.path === path);
      if (at > 0) waiting.unshift(...waiting.splice(at, 1));
    }
  }

  async #work(queue: CopyQueue): Promise<void> {
    if (queue.running) return;
    for (let job = queue.waiting.shift(); job; job = queue.waiting.shift()) {
      const { path, mark } = job;
      // For a file that has changed meanwhile there is another job.
      const isOutdated = () => this.#marks.get(path) !== mark;
      if (isOutdated()) continue;
      queue.running = job;
      const state = await this.#make(job);
      if (isOutdated()) continue;
      this.#remember(path, state);
      this.#tellState(path, state);
    }
    queue.running = null;
  }

  async #make(job: CopyJob): Promise<PlaybackState> {
    const { path, plan, why, copyPath, durationSec } = job;
    if (!(await this.#hasRoom(copyPath))) return { kind: 'failed', why: DISK_FAULTS.isFull };
    let told = 0;
    const onOutSec = (outSec: number) => {
      if (durationSec <= 0 || isQuick(job)) return;
      const percent = Math.floor(Math.min(99, (outSec / durationSec) * 100));
      if (percent === told) return;
      told = percent;
      this.#tell({ path, name: fileNameOf(path), percent, state: { kind: 'making', why } });
    };
    try {
      await writeCopy(job, plan, copyPath, { urgency: 'aside', onOutSec, signal: job.stop.signal });
      return { kind: 'proxy', proxyPath: copyPath };
    } catch (error) {
      if (error instanceof FileReplaced) return await this.#prepareAnew(job);
      const { message } = error as Error;
      if (message === DISK_FAULTS.isFull) await this.#noteNeededRoom(copyPath, told / 100);
      return { kind: 'failed', why: message };
    }
  }

  /** For a path that leads to another file by now. */
  async #prepareAnew({ path, unplayable, mark }: CopyJob): Promise<PlaybackState> {
    if (this.#marks.get(path) === mark) this.#states.delete(path);
    const state = await this.prepare(path, unplayable);
    if (state.kind !== 'making') this.#tellState(path, state);
    return state;
  }

  /** Without room a copy would only fill the disk again. A disk that can't tell may take it. */
  async #hasRoom(copyPath: string): Promise<boolean> {
    const needed = this.#neededRoom.get(copyPath);
    return needed === undefined || (await freeBytes(this.#folder).catch(() => Infinity)) > needed;
  }

  /** What was written of the copy is gone again, and tells how large all of it would be. */
  async #noteNeededRoom(copyPath: string, writtenShare: number): Promise<void> {
    const room = await freeBytes(this.#folder).catch(() => 0);
    this.#neededRoom.set(copyPath, room / Math.max(writtenShare, 1 / MOST_MISSED));
  }
}

/** Pictures, and songs that are taken over as they are, take less time than it takes to read about them. */
function isQuick({ facts, plan }: CopyJob): boolean {
  return plan.mode === 'still' || (plan.mode === 'remux' && !facts.video);
}

/** A long film whose pictures are encoded anew. */
function takesLong({ plan, durationSec }: CopyJob): boolean {
  return plan.mode === 'av' && !plan.videoCopy && durationSec >= LONG_FILM_SEC;
}
