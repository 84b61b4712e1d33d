import { type Bytes, decodeMessage } from '../wire/codec';
import { LARGE_ANSWER_PATH, LARGE_CALL_PATH, type ToPage } from '../wire/messages';

/** The browser keeps a copy of what is posted and refuses whole recordings, so they go in pieces. */
const PIECE_BYTES = 16 * 1024 * 1024;

/** Posts an encoded call and answers the host's message; null when the host could not be reached. */
export async function postCall(
  windowId: number,
  id: number,
  encoded: string | readonly Bytes[],
): Promise<ToPage | null> {
  const parts = typeof encoded === 'string' ? [new TextEncoder().encode(encoded)] : encoded;
  const size = parts.reduce((sum, part) => sum + part.length, 0);
  try {
    for (let start = 0; start < size; start += PIECE_BYTES) {
      const address = `${LARGE_CALL_PATH}?window=${windowId}&call=${id}&size=${size}&start=${start}`;
      // A blob travels many times faster than the same bytes given as they are.
      const body = new Blob(partsWithin(parts, start, start + PIECE_BYTES));
      const response = await fetch(address, { method: 'POST', body });
      if (response.status !== 204) return await messageIn(response);
    }
  } catch {
    // A request that fails has no reason worth showing.
  }
  return null;
}

/** Fetches an answer that the host holds ready; null when the host could not be reached. */
export async function fetchAnswer(windowId: number, id: number): Promise<ToPage | null> {
  try {
    return await messageIn(await fetch(`${LARGE_ANSWER_PATH}?window=${windowId}&call=${id}`));
  } catch {
    return null;
  }
}

async function messageIn(response: Response): Promise<ToPage | null> {
  return response.ok ? (decodeMessage(new Uint8Array(await response.arrayBuffer())) as ToPage) : null;
}

/** Views of the bytes from `start` to `end` of all parts laid end to end. */
function partsWithin(parts: readonly Bytes[], start: number, end: number): Bytes[] {
  let position = 0;
  return parts.map((part) => {
    const from = position;
    position += part.length;
    return part.subarray(Math.max(0, start - from), Math.max(0, end - from));
  });
}
