import type { ServerResponse } from 'node:http';
import type { Bytes } from '../wire/codec';

/** Holds answers that are too large for the socket until the page fetches them. */
export function createLargeAnswers() {
  const held = new Map<string, { readonly windowId: number; readonly answer: string | Bytes }>();

  return {
    hold(windowId: number, id: number, answer: string | Bytes): void {
      held.set(`${windowId}/${id}`, { windowId, answer });
    },
    /** Every answer can be fetched once. */
    send(response: ServerResponse, address: URL): void {
      const key = ['window', 'call'].map((name) => address.searchParams.get(name)).join('/');
      const answer = held.get(key)?.answer;
      held.delete(key);
      response.writeHead(answer === undefined ? 404 : 200, { 'Content-Type': 'application/octet-stream' });
      response.end(answer);
    },
    /** Frees what a page that has gone left behind. */
    forget(windowId: number): void {
      for (const [key, one] of held) if (one.windowId === windowId) held.delete(key);
    },
  };
}

export type LargeAnswers = ReturnType<typeof createLargeAnswers>;
