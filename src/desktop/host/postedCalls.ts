/*
 * Gathers the pieces of a call in a buffer that stays in a shared map between requests, under
 * window and call id. Pieces have to come in order. All but the last are answered with an empty
 * 204; the last has the call decoded and run, and carries its answer. Failures also go out with
 * status 200, encoded in the body.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { type Bytes, decodeMessage } from '../wire/codec';
import { answerCall, type CallHandler, encodeFailure } from './calls';

/** A call of which only the first pieces have arrived. */
interface Unfinished {
  readonly windowId: number;
  readonly body: Bytes;
  /**
   * Bytes filled so far, and so the offset at which the next piece must start.
   */
  received: number;
}

/** Takes calls that are too large for the socket: posted in pieces, answered in the response to the last one. */
export function createPostedCalls(handler: CallHandler) {
  const unfinished = new Map<string, Unfinished>();

  async function take(request: IncomingMessage, address: URL): Promise<string | Bytes | null> {
    const [windowId = 0, id = 0, size = 0, start = 0] = ['window', 'call', 'size', 'start'].map((name) =>
      Number(address.searchParams.get(name)),
    );
    const key = `${windowId}/${id}`;
    try {
      // A piece from 0 starts the call anew and replaces what an earlier try left under the key.
      if (start === 0) unfinished.set(key, { windowId, body: new Uint8Array(size), received: 0 });
      const call = unfinished.get(key);
      // With size 10 and pieces of 4, the starts are 0, 4 and 8. If the second is lost, 8 meets a
      // count of 4. A call unknown here fails as well.
      if (call?.received !== start) {
        throw new Error('A part of the data was lost on the way. Please try again.');
      }
      for await (const chunk of request as AsyncIterable<Buffer>) {
        call.body.set(chunk, call.received);
        call.received += chunk.length;
      }
      if (call.received < size) return null;
      unfinished.delete(key);
      const message = decodeMessage(call.body);
      if (message.type !== 'call') throw new Error('Only calls can be posted.');
      return await answerCall(windowId, message, handler);
    } catch (error) {
      unfinished.delete(key);
      return encodeFailure(id, error);
    }
  }

  return {
    async answer(request: IncomingMessage, response: ServerResponse, address: URL): Promise<void> {
      const answer = await take(request, address);
      response.writeHead(answer === null ? 204 : 200, { 'Content-Type': 'application/octet-stream' });
      response.end(answer ?? undefined);
    },
    /** Frees what a page that has gone left behind. */
    forget(windowId: number): void {
      for (const [key, call] of unfinished) if (call.windowId === windowId) unfinished.delete(key);
    },
  };
}
