import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { fillFile } from '../files/partFile';
import type { Download } from './downloads';

/** A server that has sent nothing for this long will not go on. */
const STALL_MS = 60_000;

/** How the system says that there is no way to a server. */
const OFFLINE = new Set(['ENOTFOUND', 'EAI_AGAIN', 'ENETUNREACH', 'ENETDOWN', 'EHOSTUNREACH']);

export interface DownloadOptions {
  readonly signal: AbortSignal;
  /** Only told when the server says how long the file is. */
  readonly onFraction: (fraction: number) => void;
  readonly stallMs?: number;
}

/** Fetches a file to its place. Nothing is left there when it breaks off or is not the file that was meant. */
export async function downloadFile(
  download: Download,
  destination: string,
  { signal, onFraction, stallMs = STALL_MS }: DownloadOptions,
): Promise<void> {
  const { url } = download;
  const stall = new AbortController();
  const watch = setTimeout(() => stall.abort(new Error(`Download stands still: ${url}`)), stallMs);
  const ended = AbortSignal.any([signal, stall.signal]);
  try {
    const answer = await fetch(url, { signal: ended }).catch((error: Error) => {
      const { code = '', message }: NodeJS.ErrnoException = (error.cause as Error | undefined) ?? error;
      throw new Error(
        OFFLINE.has(code)
          ? `There is no connection to ${new URL(url).hostname}. Are you online?`
          : `Download failed (${message}) for ${url}`,
      );
    });
    if (!answer.ok || !answer.body) {
      throw new Error(`Download failed (${answer.status} ${answer.statusText}) for ${url}`);
    }
    await fillFile(destination, (partPath) =>
      receive(answer, partPath, download, (fraction) => {
        watch.refresh();
        if (fraction !== null) onFraction(fraction);
      }),
    );
  } catch (error) {
    ended.throwIfAborted();
    throw error;
  } finally {
    clearTimeout(watch);
  }
}

async function receive(
  answer: Response,
  path: string,
  { url, sha256 }: Download,
  onPiece: (fraction: number | null) => void,
): Promise<void> {
  const expected = Number(answer.headers.get('content-length')) || 0;
  const sum = createHash('sha256');
  const file = await open(path, 'w');
  let received = 0;
  try {
    for await (const piece of answer.body ?? []) {
      await file.writeFile(piece);
      sum.update(piece);
      received += piece.length;
      onPiece(expected > 0 ? Math.min(1, received / expected) : null);
    }
  } catch (error) {
    // What the file system says is better than how the connection ended.
    if ((error as NodeJS.ErrnoException).code || received >= expected) throw error;
  } finally {
    await file.close();
  }
  if (received < expected) {
    throw new Error(`Download stopped early (${received} of ${expected} bytes) for ${url}`);
  }
  if (sum.digest('hex') !== sha256) throw new Error(`Download is not the expected file: ${url}`);
}
