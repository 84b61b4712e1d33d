/*
 * Decides which noise-reduced copies of sound files the preview needs and finds the one a clip
 * should play. Requests are worked out from the project's clips and keyed by path, settings and
 * whether the removed noise is wanted; a RenderTracker has them made through the main process and
 * keeps their status. The player's questions go through the same key, so a clip with new settings
 * plays its own file until the matching copy is ready.
 */
import { heardClips } from '#shared/compose/seenAndHeard';
import { cleanAskKey } from '#shared/denoise/cleanKey';
import { canHearRemoved } from '#shared/denoise/denoiseFilters';
import { liveDenoise } from '#shared/denoise/liveDenoise';
import { humWords, NO_NOISE } from '#shared/denoise/noiseWords';
import { fileNameOf } from '#shared/paths';
import type { CleanRequest, FoundNoise } from '#shared/types/denoise';
import type { Clip } from '#shared/types/project';
import { onFileChanged } from './fileChanges';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';
import { type RenderStatus, RenderTracker } from './renderTracker';

export interface CleanCopy extends Readonly<FoundNoise> {
  readonly path: string;
}

export type CleanStatus = RenderStatus<CleanCopy>;

let running: CleanAudio | null = null;

/** Null until the window's start has made it. */
export function cleanAudio(): CleanAudio | null {
  return running;
}

export function initCleanAudio(store: ProjectStore): CleanAudio {
  // Made once: a later call returns the first instance, even when it is given another store.
  running ??= new CleanAudio(store);
  return running;
}

/** The cleaned copies that the preview plays in place of files. */
export class CleanAudio {
  readonly #store: ProjectStore;
  readonly #copies: RenderTracker<CleanRequest, CleanCopy>;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#copies = new RenderTracker<CleanRequest, CleanCopy>(store, {
      wanted: () => this.#wanted(),
      ask: async (request) => {
        const result = await ports.main.cleanPrepare(request);
        // A refusal arrives as an ordinary result. Throwing turns it into a rejection, so it
        // leaves `ask` the same way as a call that failed.
        if (!result.ok) throw new Error(result.why);
        return result;
      },
      giveUp: (key) => void ports.main.cleanGiveUp(key),
      onReady: (...made) => {
        tellReady(...made);
        // A finished copy may have been the last one heard, and #wanted then widens to the rest;
        // the recheck below a failure is there for the same reason.
        this.recheck();
      },
      onFailed: ({ path }, why) => {
        ports.feedback.refuse(null, `Noise reduction on ${fileNameOf(path)}: ${why}`);
        this.recheck();
      },
    });
    // Which copy a clip plays depends on this id, which belongs to the view and not to the
    // project. Remembering the last one keeps other changes, such as a moving playhead, from
    // causing a recheck here.
    let { noiseClipId } = store.view;
    store.subscribeToChanges(() => {
      if (store.view.noiseClipId === noiseClipId) return;
      noiseClipId = store.view.noiseClipId;
      this.recheck();
    });
    // The key is built from the path and not from the content, so a file changed in place keeps
    // its key and its copies have to be renewed explicitly.
    onFileChanged((path) => this.#copies.renew((request) => request.path === path));
    ports.main.onCleanProgress(({ askKey, fraction }) => this.#copies.tellProgress(askKey, fraction));
  }

  /** What to play for a clip in place of its file, if anything. */
  pathFor(clip: Clip): string | undefined {
    const key = this.#keyOf(clip);
    return key === null ? undefined : this.#copies.ready(key)?.path;
  }

  /** The player can't read the copy of a clip, which may have been removed: the clip's own file plays on. */
  reportUnplayable(clip: Clip): void {
    const key = this.#keyOf(clip);
    // Marking the copy as failed also brings up the message of onFailed.
    if (key !== null) this.#copies.fail(key, 'the cleaned copy could not be played.');
  }

  statusOf(clip: Clip): CleanStatus {
    return this.#copies.statusOf(this.#keyOf(clip));
  }

  onChange(listener: () => void): void {
    this.#copies.onChange(listener);
  }

  recheck(): void {
    this.#copies.recheck();
  }

  retry(): void {
    this.#copies.retry();
  }

  /** What is heard comes first: copies are made one at a time, and take minutes for an hour of sound. */
  #wanted(): ReadonlyMap<string, CleanRequest> {
    const all = this.#requests(this.#store.project.clips);
    // With none or one to make there is no order to settle, so the search for heard clips is
    // skipped.
    if (all.size < 2) return all;
    const heard = this.#requests(heardClips(this.#store.index()).map(({ clip }) => clip));
    // A failed copy counts as done; otherwise one failure among the heard clips would hold back
    // the others for good.
    const isDone = (key: string) => ['ready', 'failed'].includes(this.#copies.statusOf(key).kind);
    // While a heard copy is unfinished only the heard ones are asked for. If no heard clip needs
    // one, `every` is true of the empty list and all are wanted at once.
    return [...heard.keys()].every(isDone) ? all : heard;
  }

  #requests(clips: readonly Clip[]): Map<string, CleanRequest> {
    const index = this.#store.index();
    const requests = new Map<string, CleanRequest>();
    for (const clip of clips) {
      const denoise = liveDenoise(clip.denoise);
      const path = index.asset(clip.assetId)?.path;
      if (!denoise || !path || index.track(clip.trackId)?.kind !== 'audio') continue;
      // The clip whose noise is being listened to needs both copies, the cleaned one first, so
      // that going back to the cleaned sound need not start a new one.
      for (const removed of this.#hearsRemoved(clip) ? [false, true] : [false]) {
        const key = cleanAskKey(path, denoise, removed);
        // Clips with the same file and settings have the same key, so they share one copy.
        if (key) requests.set(key, { path, denoise, removed });
      }
    }
    return requests;
  }

  /** Stands for the copy that this clip should play now. */
  #keyOf(clip: Clip): string | null {
    // Null means that there is no copy to look for, and pathFor then leaves the clip with its own
    // file.
    if (!clip.denoise) return null;
    const path = this.#store.index().asset(clip.assetId)?.path;
    return path ? cleanAskKey(path, clip.denoise, this.#hearsRemoved(clip)) : null;
  }

  #hearsRemoved({ id, denoise }: Clip): boolean {
    return id === this.#store.view.noiseClipId && denoise !== undefined && canHearRemoved(denoise);
  }
}

function tellReady(
  { path, denoise, removed }: CleanRequest,
  { hasNoise, hums }: CleanCopy,
  wasMade: boolean,
): void {
  // Stays silent about a copy that was not newly made, so the news is not repeated for one that
  // was there already.
  if (!wasMade) return;
  if (!hasNoise) {
    ports.feedback.refuse(null, `Noise reduction on ${fileNameOf(path)}: ${NO_NOISE}`);
    return;
  }
  const what = removed ? 'The noise taken out of' : 'Noise reduced in';
  const hum = humWords(denoise, hums, 'No steady hum found to notch.');
  ports.feedback.news(`${what} ${fileNameOf(path)}: ready in the preview.${hum}`);
}
