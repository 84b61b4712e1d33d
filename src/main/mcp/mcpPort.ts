import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { isFromThisUser } from '#desktop/host/callers';
import { allowedMcpRequest } from '#shared/mcp/mcpGuard';
import { PARSE_ERROR } from '#shared/mcp/mcpProtocol';

const MAX_BODY = 4 * 1024 * 1024;
/** Clients that run on Node.js give up when they hear nothing for five minutes. */
const SIGN_OF_LIFE_MS = 240_000;

/** Answers the parsed body of a request; undefined when it asks for no answer. */
export type AnswerBody = (body: unknown) => Promise<unknown>;

/**
 * Listens for programs that the user runs on this computer. Answers how to stop, which frees the port at once: only what is being
 * answered already still gets its answer.
 */
export async function openMcpPort(port: number, answerBody: AnswerBody): Promise<() => void> {
  const connections = new Set<Socket>();
  const answering = new Set<Socket>();
  let isOpen = true;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!allowedMcpRequest(request.headers)) {
      return send(response, 403, { error: 'Vozero Zodi answers this computer only, not web pages.' });
    }
    if (!(await isFromThisUser(request.socket))) {
      return send(response, 403, { error: 'Vozero Zodi answers only the account that runs Sorvane.' });
    }
    if (request.url?.split('?')[0] !== '/mcp') {
      return send(response, 404, { error: 'Not found. The MCP endpoint is /mcp.' });
    }
    if (request.method !== 'POST') return send(response, 405);
    const text = await readBody(request);
    if (text === null) return;
    let body: unknown;
    try {
      body = JSON.parse(text);
    } catch {
      return send(response, 400, PARSE_ERROR);
    }
    answering.add(request.socket);
    const signs = setInterval(() => response.writeProcessing(), SIGN_OF_LIFE_MS);
    try {
      const answered = await answerBody(body);
      response.shouldKeepAlive &&= isOpen;
      send(response, answered === undefined ? 202 : 200, answered);
    } finally {
      clearInterval(signs);
      answering.delete(request.socket);
    }
  }

  const server = createServer({ requireHostHeader: false }, (request, response) => {
    answer(request, response).catch((error: Error) => {
      if (response.headersSent) response.destroy();
      else send(response, 500, { error: error.message });
    });
  });
  server.on('connection', (connection) => {
    connections.add(connection);
    connection.on('close', () => connections.delete(connection));
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');

  return () => {
    isOpen = false;
    server.close();
    for (const connection of connections) if (!answering.has(connection)) connection.destroy();
  };
}

/** Null when it is too large; the connection is then closed. */
async function readBody(request: IncomingMessage): Promise<string | null> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size > MAX_BODY) {
      request.socket.destroy();
      return null;
    }
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString();
}

function send(response: ServerResponse, status: number, body?: unknown): void {
  if (body === undefined) {
    response.writeHead(status).end();
    return;
  }
  const text = JSON.stringify(body);
  const headers = { 'Content-Type': 'application/json', 'Content-Length': Buffer.byteLength(text) };
  response.writeHead(status, headers).end(text);
}
