/*
 * Makes noise-reduced FLAC copies of sound files and keeps them in a cache folder, each with JSON
 * notes on the noise found. A request gets two keys: one from its path and settings, which
 * progress and answers carry, and one that also takes in the file's state and names the copy.
 * Rendering waits in a queue that all requests of an instance share, then goes through either the
 * voice model or the gate. Failures come back as a reason in the answer, unless the wish was
 * aborted.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { isRecord } from '#shared/checks';
import { cleanAskKey, cleanFileKey } from '#shared/denoise/cleanKey';
import { canHearRemoved } from '#shared/denoise/denoiseFilters';
import { fileNameOf } from '#shared/paths';
import type { CleanProgress, CleanRequest, CleanResult, FoundNoise } from '#shared/types/denoise';
import { ffmpegRelease, getFfmpegPath } from '../ffmpeg/programs';
import { secondsIn, soundStream } from '../ffmpeg/streams';
import { InOrder } from '../files/inOrder';
import { readJsonFile } from '../files/jsonFile';
import { anewIfReplaced, noteFiles } from '../files/replaced';
import { clockOf } from '../media/movieInput';
import { type Render, RenderCache, type RenderWish } from '../media/renderCache';
import { reasonOf } from '../process/lastLines';
import { findReadable } from '../standIns/readable';
import type { Progress } from './gate/gateJob';
import { runGate } from './runGate';
import { cleanVoice, findNoiseModel, noiseModelFolders } from './voice';

/**
 * 20 GiB, or 21,474,836,480 bytes.
 */
const KEEP_BYTES = 20 * 1024 ** 3;
const NOTES = '.json';

/** Cleaned copies of whole sound files, made one at a time. */
export class CleanCopies {
  readonly #cache: RenderCache;
  readonly #queue = new InOrder();
  readonly #modelFolders: ReturnType<typeof noiseModelFolders>;
  readonly #tell: (progress: CleanProgress) => void;

  constructor(dataFolder: string, tell: (progress: CleanProgress) => void) {
    const folder = join(dataFolder, 'clean-audio');
    this.#cache = new RenderCache({
      folder,
      extension: '.flac',
      keepBytes: KEEP_BYTES,
    });
    this.#modelFolders = noiseModelFolders(dataFolder);
    this.#tell = tell;
  }

  /** Answers a copy that is there, or makes it. Rejects only when the signal of the wish comes. */
  async prepare(request: CleanRequest, wish: RenderWish = {}): Promise<CleanResult> {
    const { path, denoise, removed } = request;
    const askKey = cleanAskKey(path, denoise, removed);
    if (!askKey) return { ok: false, askKey: '', why: 'noise reduction is off for this clip.' };
    try {
      // Checked inside the `try`, so that the message reaches the caller as `why`.
      if (removed && !canHearRemoved(denoise)) {
        throw new Error('Hear Removed works with Steady and Learned, with an amount above 0.');
      }
      // Passed as a function: each run notes the file and builds the key afresh.
      const key = await anewIfReplaced(() => this.#make(request, askKey, wish));
      const found = await readFound(this.#cache.pathOf(key, NOTES));
      return { ok: true, askKey, path: this.#cache.pathOf(key), ...found };
    } catch (error) {
      // An abort has to reject. Without this line it would be answered as a failed cleaning.
      wish.signal?.throwIfAborted();
      return { ok: false, askKey, why: reasonOf(error as Error) };
    }
  }

  /** Answers the copy's key. */
  async #make(request: CleanRequest, askKey: string, wish: RenderWish): Promise<string> {
    const { path } = request;
    const requireSame = await noteFiles([path]);
    const stats = await statsOf(path);
    if (!stats) throw new Error(`${fileNameOf(path)} is missing.`);
    // A file with another size or time, or another FFmpeg release, asks for another copy.
    const key = cleanFileKey(askKey, stats.size, stats.mtimeMs, await ffmpegRelease());
    const render: Render = (partPath, signal, tell) =>
      this.#queue.run(async () => {
        // The wish may have been aborted during the wait, before any work was done.
        signal.throwIfAborted();
        // A file may change while it waits for its turn, and would then be cleaned in vain.
        await requireSame();
        const found = await this.#clean(request, partPath, signal, (fraction) => {
          this.#tell({ askKey, fraction });
          tell(fraction);
        });
        // The file may also change while it is read. Failing here leaves the notes unwritten and
        // fails the render.
        await requireSame();
        await writeFile(this.#cache.pathOf(key, NOTES), JSON.stringify(found));
      });
    await this.#cache.get(key, render, wish);
    return key;
  }

  async #clean(
    { path, denoise, removed }: CleanRequest,
    outPath: string,
    signal: AbortSignal,
    tell: Progress,
  ): Promise<FoundNoise> {
    const { mode, amount, print, declick, hum } = denoise;
    // Looked for before the file is examined, so a missing model fails early. With an amount of 0
    // none is needed.
    const modelPath = mode === 'voice' && amount > 0 ? await this.#noiseModel() : null;
    const answer = await findReadable(path);
    const sound = soundStream(answer.streams ?? []);
    if (!sound) throw new Error('it has no sound.');
    const file = {
      path: answer.readPath,
      outPath,
      clock: await clockOf(answer, sound),
      durationSec: secondsIn(answer.format?.duration),
    };
    tell(0);
    if (mode === 'voice') {
      await cleanVoice({ ...file, denoise, modelPath }, signal, tell);
      // Nothing is measured on this way, so the answer is fixed.
      return { hasNoise: true, hums: [] };
    }
    // Mono stays mono; any other count, such as 6 or an unknown one, becomes 2. Voice has returned
    // above, so what isn't learned is steady.
    const job = {
      ...file,
      ffmpeg: getFfmpegPath(),
      channels: sound.channels === 1 ? 1 : 2,
      mode: mode === 'learned' ? 'learned' : 'steady',
      print,
      amount,
      declick,
      removed,
      hum: hum === true,
    } as const;
    return await runGate(job, signal, tell);
  }

  async #noiseModel(): Promise<string> {
    // Searched anew each time, so a model added after a failure is found on the next try.
    const found = await findNoiseModel(this.#modelFolders);
    if (found) return found;
    throw new Error(
      'Voice needs an RNNoise model (.rnnn file, a plain name such as voice.rnnn). ' +
        `Put one in ${this.#modelFolders[0]} and press Voice again.`,
    );
  }
}

/**
 * Only an explicit `false` denies noise: notes of `{"hums":[50,"60"]}` give `hasNoise` true and
 * `hums` [50].
 */
async function readFound(notesPath: string): Promise<FoundNoise> {
  const notes = await readJsonFile(notesPath);
  const { hasNoise, hums } = isRecord(notes) ? notes : {};
  return {
    hasNoise: hasNoise !== false,
    hums: Array.isArray(hums) ? hums.filter((hz) => typeof hz === 'number') : [],
  };
}
