import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { type BootData, LARGE_ANSWER_PATH, LARGE_CALL_PATH, MEDIA_PATH, SOCKET_PATH } from '../wire/messages';
import { createAccess, letAskAgain, refuse, strictHeaders } from './access';
import { passSocketToDevServer, passToDevServer } from './devPages';
import { createLargeAnswers } from './largeAnswers';
import { serveMediaFile } from './mediaFiles';
import { servePageFile } from './pageFiles';
import { createPostedCalls } from './postedCalls';
import { createPageSockets } from './socket';

export interface ServerOptions {
  readonly pageFolder: string;
  readonly devServer?: string;
  readonly bootData: (windowId: number) => BootData;
  /** A rejection reaches the page with its name and message. */
  readonly call: (windowId: number, name: string, args: readonly unknown[]) => Promise<unknown>;
  readonly connected: (windowId: number, connection: PageConnection) => void;
}

/** The socket of one loaded page. */
export interface PageConnection {
  push(name: string, payload: unknown): void;
  /** Called once, when the page has gone or loads again. */
  onClosed(listener: () => void): void;
}

/** Serves the editor page, its files and its socket to this program's own window and to nobody else. */
export interface PageServer {
  /** "http://127.0.0.1:port", without a slash at the end. */
  readonly origin: string;
  /** Every request must carry it; set over the debugging protocol, HttpOnly and SameSite=Strict. */
  readonly cookie: { readonly name: string; readonly value: string };
  /** The address of the editor's page, unless another one is named, such as "/other.html". */
  pageAddress(windowId: number, page?: string): string;
  /** However early a new window asks for its page, it waits for it until the function that this answers is called. */
  expectWindow(windowId: number, page?: string): () => void;
  stop(): Promise<void>;
}

export async function startServer(options: ServerOptions): Promise<PageServer> {
  const { pageFolder, devServer, bootData, call, connected } = options;
  // No time limits: a browser that reuses a connection must never find it closed, and a machine may sleep.
  const server = createServer({ keepAliveTimeout: 0, requestTimeout: 0 });
  const connections = new Set<Socket>();
  server.on('connection', (connection) => {
    connections.add(connection);
    connection.on('close', () => connections.delete(connection));
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');

  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const access = createAccess(origin);
  const headers = new Map(Object.entries(strictHeaders(origin)));
  const postedCalls = createPostedCalls(call);
  const largeAnswers = createLargeAnswers();
  /** By address: windows that have not had their page yet. */
  const expected = new Map<string, Promise<void>>();
  const sockets = createPageSockets(call, largeAnswers, (windowId, connection) => {
    connection.onClosed(() => {
      postedCalls.forget(windowId);
      largeAnswers.forget(windowId);
    });
    connected(windowId, connection);
  });

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeaders(headers);
    const { url = '/' } = request;
    const isReady = expected.get(url);
    await isReady;
    if (!access.admits(request)) return isReady ? letAskAgain(response, url) : refuse(response);
    expected.delete(url);
    const address = new URL(origin + url);
    const path = address.pathname;
    if (path === LARGE_CALL_PATH && request.method === 'POST') {
      return postedCalls.answer(request, response, address);
    }
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405).end();
      return;
    }
    if (path === LARGE_ANSWER_PATH) return largeAnswers.send(response, address);
    if (path.startsWith(MEDIA_PATH)) return serveMediaFile(request, response, path.slice(MEDIA_PATH.length));
    if (devServer) return passToDevServer(request, response, devServer, address, bootData);
    return servePageFile(request, response, pageFolder, address, bootData);
  }

  server.on('request', (request, response) => {
    answer(request, response).catch((error: NodeJS.ErrnoException) => {
      const wasDropped = error.code === 'ERR_STREAM_PREMATURE_CLOSE';
      if (!wasDropped) console.error(`[window] No answer to ${request.method} ${request.url}:`, error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    });
  });

  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    socket.on('error', () => socket.destroy());
    if (!access.admits(request)) socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    else if (request.url === SOCKET_PATH) sockets.accept(request, socket, head);
    else if (devServer) passSocketToDevServer(request, socket, head, devServer);
    else socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
  });

  return {
    origin,
    cookie: access.cookie,
    pageAddress: (windowId, page) => origin + pagePath(windowId, page),
    expectWindow(windowId, page) {
      let letIn = () => {};
      const isReady = new Promise<void>((resolve) => {
        letIn = resolve;
      });
      expected.set(pagePath(windowId, page), isReady);
      return letIn;
    },
    async stop() {
      const closed = once(server, 'close');
      server.close();
      for (const connection of connections) connection.destroy();
      await closed;
    },
  };
}

function pagePath(windowId: number, page = '/'): string {
  return `${page}?window=${windowId}`;
}
