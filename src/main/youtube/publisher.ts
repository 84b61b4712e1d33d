/*
 * Takes one publish from the upload to its last extra step and turns whatever happens into an
 * outcome. The upload comes first and alone decides whether the publish fails; captions and
 * thumbnail follow, and their errors end up as notes. One abort controller runs through all of it,
 * so a cancel reaches the step that is under way. Afterwards the kept record of the upload is
 * dropped, silenced or left alone, depending on how the publish ended and on whether it was
 * cancelled or interrupted.
 */
import {
  notUploaded,
  type PublishJob,
  type PublishOutcome,
  type PublishPhase,
  type PublishProgress,
} from '#shared/types/youtube';
import { studioUrl } from '#shared/youtube/youtubeMeta';
import type { YouTubeAccount } from './account';
import { DataApi } from './dataApi';
import { withFittingThumbnail } from './fitThumbnail';
import type { KeptUpload } from './keptUpload';
import { VideoUpload } from './videoUpload';
import { sleep, type Wait } from './wait';

/** Each phase's part of the whole bar. */
const SPAN: Readonly<Record<PublishPhase, readonly [start: number, end: number]>> = {
  video: [0, 0.85],
  captions: [0.85, 0.88],
  processing: [0.88, 0.97],
  thumbnail: [0.97, 1],
};

/** Nobody knows how long YouTube takes: the bar creeps for so long, and then holds. */
const USUAL_PROCESSING_SEC = 300;
/**
 * Share of the processing span, not of the whole bar: it holds at 0.88 + 0.09 * 0.95 = 0.9655,
 * reached after 285 seconds.
 */
const CREEPS_TO = 0.95;

type Report = (phase: PublishPhase, share: number) => void;

/** Puts one video at a time on the user's channel. */
export class Publisher {
  readonly #account: YouTubeAccount;
  readonly #upload: VideoUpload;
  readonly #kept: KeptUpload;
  readonly #wait: Wait;
  /**
   * Doubles as the lock: not null exactly while a publish runs.
   */
  #running: AbortController | null = null;
  /**
   * Set by an interrupt, so that the record of the upload stays as it is and can be offered again.
   */
  #goesOnLater = false;

  constructor(account: YouTubeAccount, kept: KeptUpload, wait = sleep) {
    this.#account = account;
    this.#kept = kept;
    this.#upload = new VideoUpload(account, kept);
    this.#wait = wait;
  }

  cancel(): void {
    this.#running?.abort();
  }

  /** Stops until the next start, which offers to go on. */
  interrupt(): void {
    this.#goesOnLater = true;
    this.cancel();
  }

  async publish(job: PublishJob, onProgress: (progress: PublishProgress) => void): Promise<PublishOutcome> {
    if (this.#running) return notUploaded('failed', 'A publish is already running.');
    const running = new AbortController();
    // Nothing is awaited between the check and this line, so two calls can't both get past it.
    this.#running = running;
    this.#goesOnLater = false;
    try {
      const outcome = await this.#run(job, running.signal, onProgress);
      if (!this.#goesOnLater) await this.#settle(outcome);
      return outcome;
    } finally {
      this.#running = null;
    }
  }

  /** An upload that failed is offered again, unless Google refused it. */
  async #settle({ status, videoId }: PublishOutcome): Promise<void> {
    // The id is asked first because a publish cancelled after the upload has one too, and its
    // record must go. Cancelled without an id, the record stays but is no longer offered. A plain
    // failure changes nothing here.
    if (videoId !== null) await this.#kept.forget();
    else if (status === 'canceled') await this.#kept.offerNoMore();
  }

  async #run(
    job: PublishJob,
    signal: AbortSignal,
    onProgress: (progress: PublishProgress) => void,
  ): Promise<PublishOutcome> {
    const startMs = performance.now();
    // Shared by all phases: captions and thumbnail go on reporting the last counts of the upload.
    // They stay 0 when the video was already up from an earlier run.
    const bytes = { sentBytes: 0, totalBytes: 0 };
    const report: Report = (phase, share) => {
      const [start, end] = SPAN[phase];
      // Half of the video sent gives 0 + 0.85 * 0.5 = 0.425; a share outside 0 to 1 can't leave
      // its phase's span.
      const fraction = start + (end - start) * Math.min(1, Math.max(0, share));
      onProgress({ phase, fraction, ...bytes, elapsedSec: (performance.now() - startMs) / 1000 });
    };
    let videoId: string;
    try {
      report('video', 0);
      videoId = await this.#upload.send(job, {
        signal,
        wait: this.#wait,
        onBytes: (sentBytes, totalBytes) => {
          Object.assign(bytes, { sentBytes, totalBytes });
          report('video', totalBytes > 0 ? sentBytes / totalBytes : 0);
        },
      });
    } catch (error) {
      // The signal decides, not the error: a cancel may surface as any kind of error.
      return signal.aborted ? notUploaded('canceled') : notUploaded('failed', (error as Error).message);
    }
    return this.#finish(job, videoId, signal, report);
  }

  /** The video is up: from here on nothing makes the publish fail, and what went wrong becomes a note. */
  async #finish(
    { captionsPath, captionsLanguage, thumbnailPath }: PublishJob,
    videoId: string,
    signal: AbortSignal,
    report: Report,
  ): Promise<PublishOutcome> {
    const api = new DataApi(this.#account, signal, this.#wait);
    const notes: string[] = [];
    // Runs one extra step and never throws. After a cancel it skips the step, and an error that
    // arrives then gets no note, because the cancel has its own below.
    const attempt = async (failed: string, work: () => Promise<unknown>) => {
      if (signal.aborted) return;
      try {
        await work();
      } catch (error) {
        if (!signal.aborted) notes.push(`${failed}: ${(error as Error).message}`);
      }
    };
    if (captionsPath !== null) {
      report('captions', 0);
      await attempt('Captions were not added', () =>
        api.insertCaptions(videoId, captionsPath, captionsLanguage),
      );
    }
    if (thumbnailPath !== null) {
      await attempt('The thumbnail was not set', async () => {
        // Processing is waited for only here, so a publish without a thumbnail ends without that
        // wait.
        const fault = await this.#processed(api, videoId, report);
        report('thumbnail', 0);
        if (fault !== null) notes.push(fault);
        else {
          await withFittingThumbnail(thumbnailPath, signal, (path) => api.setThumbnail(videoId, path));
        }
      });
    }
    // Holds the notes array itself, so the note pushed below still reaches the outcome.
    const end = { videoId, studioUrl: studioUrl(videoId), notes };
    if (signal.aborted) {
      notes.push('Cancelled after the upload: the video is on YouTube (private); finish it in Studio.');
      return { status: 'canceled', ...end };
    }
    report('thumbnail', 1);
    return { status: 'done', ...end };
  }

  /** YouTube takes a thumbnail only for a video that it has processed. Answers why there will be none, or null. */
  async #processed(api: DataApi, videoId: string, report: Report): Promise<string | null> {
    report('processing', 0);
    const state = await api.waitForProcessing(videoId, (waitedSec) =>
      report('processing', Math.min(CREEPS_TO, waitedSec / USUAL_PROCESSING_SEC)),
    );
    if (state === 'succeeded') return null;
    return state === 'processing'
      ? 'YouTube was still processing after 20 minutes, so the thumbnail was not set. Add it in Studio.'
      : `YouTube could not process the video (${state}), so the thumbnail was not set.`;
  }
}
