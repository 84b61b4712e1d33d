/*
 * Turns upgraded requests into page sockets that carry calls, answers and pushes. A page's hello
 * ties its socket to a window and ends that window's previous connection; calls that follow are
 * answered under that window's number. Long answers are held in `largeAnswers`, and the socket
 * then carries only a notice with the call's id.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { type Bytes, decodeMessage, encodeMessage } from '../wire/codec';
import { answerCall, type CallHandler } from './calls';
import type { LargeAnswers } from './largeAnswers';
import type { PageConnection, ServerOptions } from './server';

/** Well above what a page sends here; larger calls are posted. */
const LARGEST_MESSAGE_BYTES = 64 * 1024 * 1024;
const UNREADABLE_MESSAGE = 1007;

/** The browser takes a few megabytes a second from a socket, and many times more from a response. */
const LARGE_ANSWER_LENGTH = 256 * 1024;

/** Takes over upgraded requests as the sockets of pages, one for each window. */
export function createPageSockets(
  call: CallHandler,
  largeAnswers: LargeAnswers,
  connected: ServerOptions['connected'],
) {
  // `noServer` leaves listening to the HTTP server, whose upgrade handler checks access and path
  // before it calls `accept`.
  const server = new WebSocketServer({
    noServer: true,
    perMessageDeflate: false,
    maxPayload: LARGEST_MESSAGE_BYTES,
  });
  /** By window: ends its present connection. */
  const endings = new Map<number, () => void>();

  function greet(windowId: number, socket: WebSocket): void {
    // The old connection's listeners must run before the new one is announced, or they would
    // forget what the new page has begun.
    endings.get(windowId)?.();
    const listeners: (() => void)[] = [];
    const end = () => {
      // An ended socket's close event calls this again, perhaps after a successor has registered:
      // the comparison keeps the successor's entry, and the emptied list keeps listeners from
      // running twice.
      if (endings.get(windowId) === end) endings.delete(windowId);
      socket.terminate();
      for (const listener of listeners.splice(0)) listener();
    };
    endings.set(windowId, end);
    socket.on('close', end);
    connected(windowId, {
      push: (name, payload) => socket.send(encodeMessage({ type: 'push', name, payload })),
      onClosed: (listener) => listeners.push(listener),
    } satisfies PageConnection);
  }

  function serve(socket: WebSocket): void {
    let windowId = 0;
    socket.on('message', (data: Buffer<ArrayBuffer>) => {
      try {
        const message = decodeMessage(data as Bytes);
        if (message.type === 'hello') {
          windowId = message.windowId;
          greet(windowId, socket);
        } else if (message.type === 'call') {
          void answerCall(windowId, message, call).then((answer) => {
            // A length of 262,144 still goes directly, 262,145 is held. Once the socket has closed
            // nothing is held, since the clearing on close has already run.
            const isLarge = answer.length > LARGE_ANSWER_LENGTH && socket.readyState === socket.OPEN;
            // Held before the notice goes out, so that the page finds the answer when it asks.
            if (isLarge) largeAnswers.hold(windowId, message.id, answer);
            socket.send(isLarge ? encodeMessage({ type: 'held', id: message.id }) : answer);
          });
        }
      } catch (error) {
        console.error('[window] A message of the page could not be taken:', error);
        socket.close(UNREADABLE_MESSAGE);
      }
    });
    // Without a listener the error event would be thrown; the close event that follows does the
    // clearing up.
    socket.on('error', (error) => console.error('[window] The connection to the page broke:', error));
  }

  return {
    accept(request: IncomingMessage, socket: Duplex, head: Buffer): void {
      server.handleUpgrade(request, socket, head, serve);
    },
  };
}
