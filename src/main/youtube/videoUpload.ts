import { type FileHandle, open } from 'node:fs/promises';
import type { PublishJob } from '#shared/types/youtube';
import {
  backoffSec,
  CHUNK_SIZE,
  contentRange,
  FIRST_CHUNK_SIZE,
  nextChunkSize,
  nextOffset,
  retryable,
  statusRange,
} from '#shared/youtube/uploadMath';
import { videoResource } from '#shared/youtube/youtubeMeta';
import { googleAddress } from '../google/address';
import { type GoogleAnswer, reachGoogle } from '../google/reachGoogle';
import { SignInLost, type YouTubeAccount } from './account';
import { UPLOAD_API } from './dataApi';
import { type KeptUpload, whatOf } from './keptUpload';
import type { Wait } from './wait';

const INSERT_PATH = `${UPLOAD_API}/videos?uploadType=resumable&part=snippet,status`;

/** Failed attempts in a row, after which the upload is given up for now. */
const MAX_RETRIES = 8;
const START_TRIES = 3;
/** How often Google may forget an upload before it is given up. */
const MAX_RESTARTS = 3;

/** Stands for an answer that never came. */
const NO_ANSWER = 599;

type Answer = Pick<GoogleAnswer, 'status' | 'body' | 'fault'> & {
  /** What Google has of the file. */
  readonly range: string | null;
  readonly tookSec: number;
};

export interface UploadOptions {
  readonly signal: AbortSignal;
  readonly wait: Wait;
  readonly onBytes: (sentBytes: number, totalBytes: number) => void;
}

/** Sends videos piece by piece. One that broke off goes on where it was when the same is uploaded again. */
export class VideoUpload {
  readonly #account: YouTubeAccount;
  readonly #kept: KeptUpload;

  constructor(account: YouTubeAccount, kept: KeptUpload) {
    this.#account = account;
    this.#kept = kept;
  }

  /** Answers the video's id. */
  async send(job: PublishJob, options: UploadOptions): Promise<string> {
    const file = await open(job.videoPath);
    try {
      const stats = await file.stat();
      const what = whatOf(job, stats);
      const before = await this.#kept.find(what);
      if (before?.videoId) return before.videoId;
      let address = before?.address ?? '';
      for (let restarts = 0; ; restarts++) {
        const isResumed = address !== '';
        if (!isResumed) address = await this.#startSession(videoResource(job), stats.size, options);
        await this.#kept.keep(job, { what, address, videoId: '' });
        try {
          const videoId = await new PieceByPiece(this.#account, file, stats.size, options).send(
            address,
            isResumed,
          );
          await this.#kept.keep(job, { what, address, videoId });
          return videoId;
        } catch (error) {
          if (error instanceof Refused) await this.#kept.forget();
          if (!(error instanceof SessionGone) || restarts === MAX_RESTARTS) throw error;
          address = '';
        }
      }
    } finally {
      await file.close();
    }
  }

  async #startSession(resource: object, total: number, { signal, wait }: UploadOptions): Promise<string> {
    for (let attempt = 0; ; attempt++) {
      const token = await this.#account.accessToken(attempt > 0, signal);
      const answer = await reachGoogle(googleAddress('youtubeApi', INSERT_PATH), [token], {
        method: 'POST',
        headers: {
          Authorization: `Bearer ${token}`,
          'Content-Type': 'application/json; charset=UTF-8',
          'X-Upload-Content-Length': String(total),
          'X-Upload-Content-Type': 'video/mp4',
        },
        body: JSON.stringify(resource),
        signal,
      });
      const address = answer.headers.get('location');
      if (answer.ok && address) return address;
      const mayGoBetter = answer.status === 401 || retryable(answer.status);
      if (!mayGoBetter || attempt === START_TRIES - 1) {
        throw new Error(`Starting the upload: ${answer.fault}`);
      }
      await wait(backoffSec(attempt), signal);
    }
  }
}

/** Google wants no more of this upload. */
class Refused extends Error {}

/** Google no longer knows it: the file has to be sent from its start. */
class SessionGone extends Refused {}

/**
 * The answer to a piece and the answer to the question how far the upload is are one and the same: only they tell
 * where it goes on. After a failure nothing is known until the question is answered.
 */
class PieceByPiece {
  readonly #account: YouTubeAccount;
  readonly #file: FileHandle;
  readonly #total: number;
  readonly #options: UploadOptions;
  readonly #buffer: Uint8Array<ArrayBuffer>;
  #size = FIRST_CHUNK_SIZE;
  #failures = 0;

  constructor(account: YouTubeAccount, file: FileHandle, total: number, options: UploadOptions) {
    this.#account = account;
    this.#file = file;
    this.#total = total;
    this.#options = options;
    this.#buffer = new Uint8Array(Math.min(total, CHUNK_SIZE));
  }

  /** Answers the video's id. `asks` how far the upload is before it sends anything. */
  async send(address: string, asks: boolean): Promise<string> {
    const { onBytes } = this.#options;
    const isResumed = asks;
    let offset = 0;
    let furthest = 0;
    let needsToken = false;
    for (;;) {
      const { status, range, body, fault, tookSec } = await this.#put(
        address,
        asks ? null : offset,
        needsToken,
      );
      needsToken = status === 401;
      if (status === 200 || status === 201) {
        onBytes(this.#total, this.#total);
        if (typeof body.id === 'string') return body.id;
        throw new Refused('YouTube took the file but sent no video id.');
      }
      if (status === 308) {
        const arrived = asks ? null : nextOffset(range) - offset;
        offset = nextOffset(range);
        asks = false;
        onBytes(offset, this.#total);
        if (offset > furthest) this.#failures = 0;
        furthest = Math.max(furthest, offset);
        if (arrived !== null && arrived > 0) this.#size = nextChunkSize(arrived, tookSec);
        else if (arrived !== null) await this.#rest(status);
      } else if (status === 401 || status === NO_ANSWER || retryable(status)) {
        await this.#rest(status);
        asks = true;
      } else if (status === 404 || status === 410 || (isResumed && asks)) {
        throw new SessionGone(`Uploading: ${fault}`);
      } else {
        throw new Refused(`Uploading: ${fault}`);
      }
    }
  }

  /** After a failure. */
  async #rest(status: number): Promise<void> {
    const { wait, signal } = this.#options;
    if (this.#failures === MAX_RETRIES) {
      throw new Error(`The upload kept failing (${status}). Check the connection and publish again.`);
    }
    await wait(backoffSec(this.#failures), signal);
    this.#failures += 1;
  }

  /**
   * Sends the piece that begins at the offset, or asks how far the upload is. A lost sign-in ends the upload; a broken
   * line does not.
   */
  async #put(address: string, offset: number | null, needsToken: boolean): Promise<Answer> {
    const { signal } = this.#options;
    try {
      const bytes = offset === null ? null : await this.#read(offset);
      const range =
        offset === null || bytes === null
          ? statusRange(this.#total)
          : contentRange(offset, offset + bytes.length - 1, this.#total);
      const token = await this.#account.accessToken(needsToken, signal);
      const startMs = performance.now();
      const { headers, ...answer } = await reachGoogle(address, [token], {
        method: 'PUT',
        headers: { Authorization: `Bearer ${token}`, 'Content-Range': range },
        body: bytes,
        // The protocol has a meaning of its own for the status 308.
        redirect: 'manual',
        signal,
      });
      return { ...answer, range: headers.get('range'), tookSec: (performance.now() - startMs) / 1000 };
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof SignInLost) throw error;
      // Perhaps the line has become too slow for larger ones.
      this.#size = FIRST_CHUNK_SIZE;
      return { status: NO_ANSWER, range: null, body: {}, fault: '', tookSec: 0 };
    }
  }

  async #read(offset: number): Promise<Uint8Array<ArrayBuffer>> {
    const length = Math.min(this.#size, this.#total - offset);
    const { bytesRead } = await this.#file.read(this.#buffer, 0, length, offset);
    return this.#buffer.subarray(0, bytesRead);
  }
}
