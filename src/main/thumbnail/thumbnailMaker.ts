/*
 * Runs a thumbnail job from request to written file and turns its outcome into a result: done,
 * canceled or failed. `make` guards the single running job and does the final logging, `#draw`
 * checks the request and calls the model, and `#write` stores the picture. The lower steps just
 * throw; `make` catches. The job's `AbortController` is the shared state through which `cancel`
 * reaches the model call.
 */
import { basename, join } from 'node:path';
import { requireAwake } from '#desktop/host/mediaDisks';
import type { ModelPicture } from '#shared/thumbnail/imageAnswer';
import { isPictureName, withImageExtension } from '#shared/thumbnail/pictureFile';
import { buildThumbnailPrompt, transcriptPart } from '#shared/thumbnail/thumbnailPrompt';
import { MAX_THUMBNAIL_SHOTS, type ThumbnailRequest, type ThumbnailResult } from '#shared/types/thumbnail';
import { freeFilePath } from '../files/freeNames';
import { writeNewFile } from '../files/partFile';
import type { GoogleApiKey } from '../google/apiKey';
import { reasonOf } from '../process/lastLines';
import { callNanoBanana } from './callNanoBanana';
import type { ThumbnailLog } from './thumbnailLog';

/** Makes one thumbnail at a time. */
export class ThumbnailMaker {
  readonly #apiKey: GoogleApiKey;
  readonly #log: ThumbnailLog;
  readonly #spareFolder: string;
  /**
   * Set while a job runs. `cancel` does nothing when it is null.
   */
  #running: AbortController | null = null;

  /** A picture that can't be written where it was wanted is kept in the spare folder: it was paid for. */
  constructor(apiKey: GoogleApiKey, log: ThumbnailLog, spareFolder: string) {
    this.#apiKey = apiKey;
    this.#log = log;
    this.#spareFolder = spareFolder;
  }

  cancel(): void {
    this.#running?.abort();
  }

  /** Every failure is an answer. */
  async make(request: ThumbnailRequest): Promise<ThumbnailResult> {
    const startMs = performance.now();
    const elapsedSec = () => (performance.now() - startMs) / 1000;
    const { outputPath } = request;
    const job = new AbortController();
    try {
      // Nothing is awaited between this check and the next line, so two calls can't both pass. The
      // refusal is thrown inside the `try` to become a `failed` answer like other errors.
      if (this.#running) throw new Error('A thumbnail is already being made.');
      this.#running = job;
      const { path, mimeType, words } = await this.#draw(request, job.signal);
      const said = words ? `\nThe model said: ${words}` : '';
      this.#log.add('ok', `Done in ${elapsedSec().toFixed(1)} s: ${mimeType} written to ${path}${said}`);
      return { status: 'done', outputPath: path, elapsedSec: elapsedSec(), ...(words && { message: words }) };
    } catch (error) {
      // Asked of the signal and not of the error, since an abort can surface as whatever error the
      // interrupted step throws.
      if (job.signal.aborted) {
        this.#log.add('info', 'Cancelled.');
        return { status: 'canceled', outputPath, elapsedSec: elapsedSec() };
      }
      const message = reasonOf(error as Error);
      this.#log.add('error', `FAILED after ${elapsedSec().toFixed(1)} s: ${message}`);
      return { status: 'failed', outputPath, elapsedSec: elapsedSec(), message };
    } finally {
      // A refused second call comes through here too, and must not clear the job that is still
      // running.
      if (this.#running === job) this.#running = null;
    }
  }

  async #draw({ srtText, shotPaths, aspect, notes, outputPath }: ThumbnailRequest, signal: AbortSignal) {
    const key = await this.#apiKey.load();
    if (!key) throw new Error('No Nano Banana API key is saved. Add one in Settings.');
    // Filtered before it is cut, so that files of other kinds don't use up places. These checks
    // all come before the model is called.
    const shots = shotPaths.filter(isPictureName).slice(0, MAX_THUMBNAIL_SHOTS);
    if (shots.length === 0) throw new Error('No screenshots.');
    if (srtText.trim() === '') throw new Error('No transcript.');
    this.#log.add(
      'info',
      `Make Thumbnail: ${shots.length} screenshot(s), ${aspect}, notes: ${notes.trim() || '(none)'}. ` +
        `Saving to ${outputPath}`,
    );
    const { picture, words } = await callNanoBanana(
      {
        apiKey: key.key,
        model: key.model,
        shotPaths: shots,
        aspect,
        prompt: buildThumbnailPrompt(aspect, shots.length, notes),
        transcript: transcriptPart(srtText),
      },
      this.#log,
      signal,
    );
    // The signal isn't passed on: a cancel that comes once the picture is here doesn't stop the
    // writing, and the answer is still `done`.
    return { path: await this.#write(picture, outputPath), mimeType: picture.mimeType, words };
  }

  async #write({ base64, mimeType }: ModelPicture, outputPath: string): Promise<string> {
    // The ending follows the type the model sent, so the path written may differ from the one
    // asked for. `make` answers the real one.
    const path = withImageExtension(outputPath, mimeType);
    const bytes = Buffer.from(base64, 'base64');
    try {
      await requireAwake(path);
      // The `await` is needed: without it a failed write would pass by the `catch` below and the
      // picture would not reach the spare folder.
      return await writeNewFile(freeFilePath(path), bytes);
    } catch (error) {
      this.#log.add('error', `Could not write ${path}: ${reasonOf(error as Error)}`);
      return writeNewFile(join(this.#spareFolder, basename(path)), bytes);
    }
  }
}
