import type { Stats } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { extname, isAbsolute } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { askDisk, statsOf } from './mediaDisks';

const MIME_TYPES: Readonly<Record<string, string>> = {
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.mkv': 'video/x-matroska',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.oga': 'audio/ogg',
  '.flac': 'audio/flac',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
};

/**
 * The browser opens six connections to one address, and a player that has read enough holds its own until it wants the
 * rest of its answer. So much is always taken.
 */
const SHORT_ANSWER_BYTES = 1024 * 1024;
/** Players wait a moment before they ask on, which is felt when a seek has much to read. */
const LONG_ANSWER_BYTES = 8 * 1024 * 1024;
const MOST_LONG_ANSWERS = 3;
const READ_BYTES = 256 * 1024;

/** The connections whose last answer was long: the browser may still be holding them. */
const longAnswered = new Set<Socket>();

interface Part {
  readonly start: number;
  /** The last byte itself, not the one behind it. */
  readonly end: number;
}

/** Serves one of the user's files, whole or by byte range; `pathComponent` is its path as the address has it. */
export async function serveMediaFile(
  request: IncomingMessage,
  response: ServerResponse,
  pathComponent: string,
): Promise<void> {
  const path = decodePath(pathComponent);
  if (path === null) return sayInWords(response, 400, 'Bad address');
  // Only regular files: reading a pipe or a device may wait for ever.
  const info = isAbsolute(path) ? await statsOf(path) : null;
  if (!info?.isFile()) return sayInWords(response, 404, 'Not found');

  const { range } = request.headers;
  const isOpen = range?.endsWith('-') && info.size > SHORT_ANSWER_BYTES;
  const mostBytes = isOpen ? longestAnswer(request.socket) : info.size;
  const part = range === undefined ? { start: 0, end: info.size - 1 } : partOf(range, info.size, mostBytes);
  if (!part) {
    response.writeHead(416, { 'Content-Range': `bytes */${info.size}`, 'Content-Length': 0 }).end();
    return;
  }
  const type = MIME_TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream';
  const caching = cachingHeaders(type, info);
  if (range === undefined && caching.ETag && request.headers['if-none-match'] === caching.ETag) {
    response.writeHead(304, caching).end();
    return;
  }
  const file = request.method === 'HEAD' ? null : await askDisk(path, () => open(path)).catch(() => null);
  if (!file && request.method !== 'HEAD') return sayInWords(response, 404, 'Not found');
  response.writeHead(range === undefined ? 200 : 206, {
    'Content-Type': type,
    'Content-Length': part.end - part.start + 1,
    ...(range !== undefined && { 'Content-Range': `bytes ${part.start}-${part.end}/${info.size}` }),
    'Accept-Ranges': 'bytes',
    'Access-Control-Allow-Origin': '*',
    ...caching,
  });
  if (file) await sendPart(path, file, part, response);
  else response.end();
}

function decodePath(pathComponent: string): string | null {
  try {
    return decodeURIComponent(pathComponent);
  } catch {
    return null;
  }
}

/** For a range without an end. */
function longestAnswer(connection: Socket): number {
  longAnswered.delete(connection);
  for (const one of longAnswered) if (one.destroyed) longAnswered.delete(one);
  if (longAnswered.size >= MOST_LONG_ANSWERS) return SHORT_ANSWER_BYTES;
  longAnswered.add(connection);
  return LONG_ANSWER_BYTES;
}

/** Null when the file has no such part. A first number left out counts as 0; an end past the file is no part. */
function partOf(range: string, size: number, mostBytes: number): Part | null {
  const [, first, last] = /bytes=(\d*)-(\d*)/.exec(range) ?? [];
  const start = Number(first || 0);
  const end = last ? Number(last) : Math.min(start + mostBytes, size) - 1;
  return start < size && end < size && start <= end ? { start, end } : null;
}

/**
 * Pictures are kept and asked about again, so that a changed one is seen. Sound and video are not: the browser
 * would write gigabytes into its profile to save reading a local file.
 */
function cachingHeaders(type: string, { size, mtimeMs }: Stats): { 'Cache-Control': string; ETag?: string } {
  return type.startsWith('image/')
    ? { 'Cache-Control': 'no-cache', ETag: `"${size}-${mtimeMs}"` }
    : { 'Cache-Control': 'no-store' };
}

async function sendPart(
  path: string,
  file: FileHandle,
  { start, end }: Part,
  response: ServerResponse,
): Promise<void> {
  let at = start;
  async function* content() {
    while (at <= end) {
      const size = Math.min(READ_BYTES, end + 1 - at);
      const piece = await askDisk(path, () => file.read(Buffer.allocUnsafe(size), 0, size, at));
      if (piece.bytesRead === 0) return;
      at += piece.bytesRead;
      yield piece.buffer.subarray(0, piece.bytesRead);
    }
  }
  try {
    await pipeline(content, response, { end: false });
  } finally {
    await file.close();
  }
  // A file that became shorter meanwhile cannot keep its promised length; only a broken answer says so.
  if (at <= end) response.destroy();
  else response.end();
}

function sayInWords(response: ServerResponse, status: number, words: string): void {
  response.writeHead(status, { 'Content-Type': 'text/plain', 'Content-Length': words.length }).end(words);
}
