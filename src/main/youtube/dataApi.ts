import { readFile } from 'node:fs/promises';
import { isRecord } from '#shared/checks';
import { captionResource, multipartBody, pickBoundary } from '#shared/youtube/captionUpload';
import { googleAddress } from '../google/address';
import { reachGoogle } from '../google/reachGoogle';
import { googleError, readJson } from '../google/readAnswer';
import type { YouTubeAccount } from './account';
import type { Wait } from './wait';

const API = '/youtube/v3';
export const UPLOAD_API = '/upload/youtube/v3';

const POLL_SEC = 15;
const LONGEST_PROCESSING_SEC = 1200;

export type Processing = 'processing' | 'succeeded' | 'failed' | 'terminated';

/** What is done to a video that is up. Each fails with one line of what Google says. */
export class DataApi {
  readonly #account: YouTubeAccount;
  readonly #signal: AbortSignal;

  constructor(account: YouTubeAccount, signal: AbortSignal) {
    this.#account = account;
    this.#signal = signal;
  }

  async insertCaptions(videoId: string, srtPath: string, language: string): Promise<void> {
    const srtText = await readFile(srtPath, 'utf8');
    const boundary = pickBoundary(srtText);
    await this.#request(`${UPLOAD_API}/captions?uploadType=multipart&part=snippet`, {
      method: 'POST',
      headers: { 'Content-Type': `multipart/related; boundary=${boundary}` },
      body: multipartBody(boundary, captionResource(videoId, language), srtText),
    });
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
    if (state === 'succeeded' || state === 'failed' || state === 'terminated') return state;
    const upload = isRecord(status) && status.uploadStatus;
    if (upload === 'processed') return 'succeeded';
    return upload === 'failed' || upload === 'rejected' ? 'failed' : 'processing';
  }

  /** Answers "processing" when YouTube takes too long. */
  async waitForProcessing(
    videoId: string,
    wait: Wait,
    onWaited: (waitedSec: number) => void,
  ): Promise<Processing> {
    const startMs = performance.now();
    for (;;) {
      const state = await this.processingStatus(videoId);
      const waitedSec = (performance.now() - startMs) / 1000;
      if (state !== 'processing' || waitedSec >= LONGEST_PROCESSING_SEC) return state;
      onWaited(waitedSec);
      await wait(POLL_SEC, this.#signal);
    }
  }

  /** A token may have ended before its time. */
  async #request(path: string, request: RequestInit = {}): Promise<Record<string, unknown>> {
    const send = async (force: boolean) => {
      const token = await this.#account.accessToken(force, this.#signal);
      return reachGoogle(googleAddress('youtubeApi', path), {
        ...request,
        headers: { ...request.headers, Authorization: `Bearer ${token}` },
        signal: this.#signal,
      });
    };
    const first = await send(false);
    const answer = first.status === 401 ? await send(true) : first;
    const body = await readJson(answer);
    if (!answer.ok) throw new Error(googleError(answer.status, body));
    return body;
  }
}
