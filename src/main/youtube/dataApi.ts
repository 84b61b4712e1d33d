/*
 * Does the work that follows an upload: adds captions, sets the thumbnail and follows YouTube's
 * processing. The public methods build their requests and pass them to `#ask`, which repeats what
 * may succeed later, while `#send` puts a token of the account on each try. `#request` is the
 * stricter way in, throwing on a bad answer; `insertCaptions` uses `#ask` directly because it
 * accepts one such status. One signal, given at the start, ends requests and waits alike.
 */
import { readFile } from 'node:fs/promises';
import { isRecord } from '#shared/checks';
import { captionResource, multipartBody, pickBoundary } from '#shared/youtube/captionUpload';
import { backoffSec, retryable } from '#shared/youtube/uploadMath';
import { googleAddress } from '../google/address';
import { type GoogleAnswer, reachGoogle, Unreachable } from '../google/reachGoogle';
import type { YouTubeAccount } from './account';
import type { Wait } from './wait';

const API = '/youtube/v3';
export const UPLOAD_API = '/upload/youtube/v3';

/** The video has such captions already. */
const CONFLICT = 409;

const TRIES = 4;
const POLL_SEC = 15;
const LONGEST_PROCESSING_SEC = 1200;

export type Processing = 'processing' | 'succeeded' | 'failed' | 'terminated';

/** What is done to a video that is up. Each fails with one line of what Google says. */
export class DataApi {
  readonly #account: YouTubeAccount;
  readonly #signal: AbortSignal;
  readonly #wait: Wait;

  constructor(account: YouTubeAccount, signal: AbortSignal, wait: Wait) {
    this.#account = account;
    this.#signal = signal;
    this.#wait = wait;
  }

  /** An upload that goes on may have added them before. */
  async insertCaptions(videoId: string, srtPath: string, language: string): Promise<void> {
    const srtText = await readFile(srtPath, 'utf8');
    // Chosen from the text itself, since a boundary that also occurs in the captions would cut the
    // body there.
    const boundary = pickBoundary(srtText);
    const { ok, status, fault } = await this.#ask(
      `${UPLOAD_API}/captions?uploadType=multipart&part=snippet`,
      {
        method: 'POST',
        headers: { 'Content-Type': `multipart/related; boundary=${boundary}` },
        body: multipartBody(boundary, captionResource(videoId, language), srtText),
      },
    );
    // A conflict counts as done, so a repeated call doesn't fail on captions that are already
    // there.
    if (!ok && status !== CONFLICT) throw new Error(fault);
  }

  async setThumbnail(videoId: string, picturePath: string): Promise<void> {
    const id = encodeURIComponent(videoId);
    await this.#request(`${UPLOAD_API}/thumbnails/set?uploadType=media&videoId=${id}`, {
      method: 'POST',
      headers: { 'Content-Type': /\.png$/i.test(picturePath) ? 'image/png' : 'image/jpeg' },
      body: new Uint8Array(await readFile(picturePath)),
    });
  }

  async processingStatus(videoId: string): Promise<Processing> {
    const id = encodeURIComponent(videoId);
    const { items } = await this.#request(`${API}/videos?part=processingDetails,status&id=${id}`);
    const first: unknown = Array.isArray(items) ? items[0] : null;
    const { processingDetails, status } = isRecord(first) ? first : {};
    const state = isRecord(processingDetails) && processingDetails.processingStatus;
    // A final processing state decides. Otherwise the upload's own status is asked, as the details
    // may be missing: `processed` counts as succeeded, `rejected` as failed, and anything else,
    // even an empty list, as still processing.
    if (state === 'succeeded' || state === 'failed' || state === 'terminated') return state;
    const upload = isRecord(status) && status.uploadStatus;
    if (upload === 'processed') return 'succeeded';
    return upload === 'failed' || upload === 'rejected' ? 'failed' : 'processing';
  }

  /** Answers "processing" when YouTube takes too long. */
  async waitForProcessing(videoId: string, onWaited: (waitedSec: number) => void): Promise<Processing> {
    const startMs = performance.now();
    for (;;) {
      const state = await this.processingStatus(videoId);
      const waitedSec = (performance.now() - startMs) / 1000;
      // The state is asked before the time is checked, so at least one real answer is given. With
      // 15 s between questions the limit of 1200 s allows about 80 waits, fewer when the requests
      // are slow.
      if (state !== 'processing' || waitedSec >= LONGEST_PROCESSING_SEC) return state;
      onWaited(waitedSec);
      await this.#wait(POLL_SEC, this.#signal);
    }
  }

  /**
   * For calls where any bad answer is a failure.
   */
  async #request(path: string, request: RequestInit = {}): Promise<Record<string, unknown>> {
    const { ok, body, fault } = await this.#ask(path, request);
    if (!ok) throw new Error(fault);
    return body;
  }

  /** A line may break for a moment, and a token may have ended before its time. */
  async #ask(path: string, request: RequestInit): Promise<GoogleAnswer> {
    let isRefused = false;
    // Up to four tries with a wait between them. A 401 is repeated at once, with a token asked for
    // anew. The last answer is returned even when it is bad, so callers must look at `ok`. The
    // same request is sent each time, so its body must be text or bytes, not a stream that can be
    // read once.
    for (let attempt = 0; ; attempt++) {
      const isLast = attempt === TRIES - 1;
      try {
        const answer = await this.#send(path, request, isRefused);
        isRefused = answer.status === 401;
        if (isLast || !(isRefused || retryable(answer.status))) return answer;
      } catch (error) {
        // Only a line that broke is worth another try. A `SignInLost` from the account ends it at
        // once, and so does an abort during the wait below.
        if (isLast || !(error instanceof Unreachable)) throw error;
      }
      if (!isRefused) await this.#wait(backoffSec(attempt), this.#signal);
    }
  }

  async #send(path: string, request: RequestInit, needsToken: boolean): Promise<GoogleAnswer> {
    // Asked for on each try, so a long wait doesn't end with an outdated token.
    const token = await this.#account.accessToken(needsToken, this.#signal);
    return reachGoogle(googleAddress('youtubeApi', path), [token], {
      ...request,
      headers: { ...request.headers, Authorization: `Bearer ${token}` },
      signal: this.#signal,
    });
  }
}
