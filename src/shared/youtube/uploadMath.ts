// The arithmetic of a resumable upload: ranges of bytes, all inclusive, and how long to wait after a failure.

/** Every piece but the last is a whole multiple of it. */
const CHUNK_UNIT = 256 * 1024;
export const CHUNK_SIZE = 32 * CHUNK_UNIT;
/** While nobody knows how fast the line is. */
export const FIRST_CHUNK_SIZE = 4 * CHUNK_UNIT;
/** The platform breaks a request off after 5 minutes, however well its bytes flow. */
const CHUNK_SEC = 20;

const LONGEST_WAIT_SEC = 64;

/** The first byte that the server still lacks, by the "Range" of what it has. */
export function nextOffset(range: string | null): number {
  const last = /^bytes=0-(\d+)$/.exec(range ?? '')?.[1];
  return last === undefined ? 0 : Number(last) + 1;
}

/** How large the next piece is when one of so many bytes took so long. */
export function nextChunkSize(bytes: number, tookSec: number): number {
  const units = Math.floor((bytes / Math.max(tookSec, 0.001)) * (CHUNK_SEC / CHUNK_UNIT));
  return Math.min(CHUNK_SIZE, Math.max(1, units) * CHUNK_UNIT);
}

export function contentRange(first: number, last: number, total: number): string {
  return `bytes ${first}-${last}/${total}`;
}

/** Asks how far an upload is. */
export function statusRange(total: number): string {
  return `bytes */${total}`;
}

/** `random` lies between 0 and 1: programs that failed together don't come back together. */
export function backoffSec(failures: number, random = Math.random()): number {
  return Math.min(LONGEST_WAIT_SEC, 2 ** failures) + random;
}

/** Whether a later try may go better. */
export function retryable(status: number): boolean {
  return [429, 500, 502, 503, 504].includes(status);
}
