import { type FileHandle, open } from 'node:fs/promises';
import {
  backoffSec,
  CHUNK_SIZE,
  chunkEnd,
  contentRange,
  nextOffset,
  retryable,
  statusRange,
} from '#shared/youtube/uploadMath';
import { googleAddress } from '../google/address';
import { reachGoogle } from '../google/reachGoogle';
import { googleError, readJson } from '../google/readAnswer';
import { SignInLost, type YouTubeAccount } from './account';
import { UPLOAD_API } from './dataApi';
import type { Wait } from './wait';

const INSERT_PATH = `${UPLOAD_API}/videos?uploadType=resumable&part=snippet,status`;

/** Failed attempts in a row, after which the upload is given up for now. */
const MAX_RETRIES = 8;
const START_TRIES = 3;

/** Stands for an answer that never came. */
const NO_ANSWER = 599;

/** Google keeps what it has of an upload for days, under this address. */
interface Session {
  readonly address: string;
  /** The file and what is said of it. */
  readonly what: string;
}

interface Piece {
  /** Its place in the file. */
  readonly range: string;
  readonly bytes: Uint8Array<ArrayBuffer> | null;
}

interface Reply {
  readonly status: number;
  /** What Google has of the file. */
  readonly range: string | null;
  readonly body: Record<string, unknown>;
}

export interface UploadOptions {
  readonly signal: AbortSignal;
  readonly wait: Wait;
  readonly onBytes: (sentBytes: number, totalBytes: number) => void;
}

/** Sends videos piece by piece. One that broke off goes on where it was when the same is uploaded again. */
export class VideoUpload {
  readonly #account: YouTubeAccount;
  #unfinished: Session | null = null;

  constructor(account: YouTubeAccount) {
    this.#account = account;
  }

  /** Answers the video's id. */
  async send(videoPath: string, resource: object, options: UploadOptions): Promise<string> {
    const file = await open(videoPath);
    try {
      const { size, mtimeMs } = await file.stat();
      const what = JSON.stringify([videoPath, size, mtimeMs, resource]);
      if (this.#unfinished?.what === what) {
        const videoId = await this.#resume(this.#unfinished, file, size, options);
        if (videoId !== null) return videoId;
      }
      const address = await this.#startSession(resource, size, options);
      this.#unfinished = { address, what };
      return await this.#sendPieces(address, file, size, options, false);
    } finally {
      await file.close();
    }
  }

  /** Null when Google no longer knows the upload. */
  async #resume(
    { address }: Session,
    file: FileHandle,
    total: number,
    options: UploadOptions,
  ): Promise<string | null> {
    try {
      return await this.#sendPieces(address, file, total, options, true);
    } catch (error) {
      if (error instanceof SessionGone) return null;
      throw error;
    }
  }

  async #startSession(resource: object, total: number, { signal, wait }: UploadOptions): Promise<string> {
    for (let attempt = 0; ; attempt++) {
      const token = await this.#account.accessToken(attempt > 0, signal);
      const answer = await reachGoogle(googleAddress('youtubeApi', INSERT_PATH), {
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
      const body = await readJson(answer);
      if (answer.ok && address) return address;
      const mayGoBetter = answer.status === 401 || retryable(answer.status);
      if (!mayGoBetter || attempt === START_TRIES - 1) {
        throw new Error(`Starting the upload: ${googleError(answer.status, body)}`);
      }
      await wait(backoffSec(attempt), signal);
    }
  }

  /**
   * The answer to a piece and the answer to the question how far the upload is are one and the same: only they tell
   * where it goes on. After a failure nothing is known until the question is answered.
   */
  async #sendPieces(
    address: string,
    file: FileHandle,
    total: number,
    { signal, wait, onBytes }: UploadOptions,
    isResumed: boolean,
  ): Promise<string> {
    const buffer = new Uint8Array(Math.min(total, CHUNK_SIZE));
    let offset = 0;
    let failures = 0;
    let asks = isResumed;
    let needsToken = false;
    for (;;) {
      const piece = asks ? askHowFar(total) : readPiece(file, buffer, offset, total);
      const { status, range, body } = await this.#put(address, piece, needsToken, signal);
      needsToken = status === 401;
      if (status === 200 || status === 201) {
        this.#unfinished = null;
        onBytes(total, total);
        if (typeof body.id === 'string') return body.id;
        throw new Error('YouTube took the file but sent no video id.');
      }
      if (status === 308) {
        const next = nextOffset(range);
        // A piece that fails every time counts on although the questions between are answered.
        if (!asks || next > offset) failures = 0;
        offset = next;
        asks = false;
        onBytes(offset, total);
      } else if (status === 401 || status === NO_ANSWER || retryable(status)) {
        if (failures === MAX_RETRIES) {
          throw new Error(`The upload kept failing (${status}). Check the connection and publish again.`);
        }
        await wait(backoffSec(failures), signal);
        failures += 1;
        asks = true;
      } else {
        this.#unfinished = null;
        if (isResumed && asks) throw new SessionGone();
        throw new Error(`Uploading: ${googleError(status, body)}`);
      }
    }
  }

  /** A lost sign-in ends the upload; a broken line does not. */
  async #put(
    address: string,
    piece: Promise<Piece>,
    needsToken: boolean,
    signal: AbortSignal,
  ): Promise<Reply> {
    try {
      const { range, bytes } = await piece;
      const token = await this.#account.accessToken(needsToken, signal);
      const answer = await fetch(address, {
        method: 'PUT',
        headers: { Authorization: `Bearer ${token}`, 'Content-Range': range },
        body: bytes,
        // The protocol has a meaning of its own for the status 308.
        redirect: 'manual',
        signal,
      });
      return { status: answer.status, range: answer.headers.get('range'), body: await readJson(answer) };
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof SignInLost) throw error;
      return { status: NO_ANSWER, range: null, body: {} };
    }
  }
}

class SessionGone extends Error {}

async function askHowFar(total: number): Promise<Piece> {
  return { range: statusRange(total), bytes: null };
}

async function readPiece(
  file: FileHandle,
  buffer: Uint8Array<ArrayBuffer>,
  offset: number,
  total: number,
): Promise<Piece> {
  const { bytesRead } = await file.read(buffer, 0, chunkEnd(offset, total) + 1 - offset, offset);
  const range = contentRange(offset, offset + bytesRead - 1, total);
  return { range, bytes: buffer.subarray(0, bytesRead) };
}
