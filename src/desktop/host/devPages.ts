/*
 * Stands between the page and a development server, so that the page talks to one origin only.
 * Ordinary requests are repeated there and their answers streamed back, except that a page is
 * collected whole to have its boot data put in. For sockets the upgrade is repeated by hand, after
 * which the two connections are piped into each other. Both ways send the headers that ownHeaders
 * has adapted.
 */
import { type IncomingMessage, request as openRequest, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { BootData } from '../wire/messages';
import { isPagePath, windowIdOf, withBootData } from './pageFiles';

/** Answers with what a development server has for the same path, so that the page keeps its one origin. */
export async function passToDevServer(
  request: IncomingMessage,
  response: ServerResponse,
  devServer: string,
  address: URL,
  boot: (windowId: number) => BootData,
): Promise<void> {
  // Resolves as soon as the headers are there; the body is still to be read. A server that can't
  // be reached rejects it.
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    openRequest(new URL(request.url ?? '/', devServer), {
      method: request.method,
      headers: ownHeaders(request, devServer),
    })
      .on('response', resolve)
      .on('error', reject)
      .end();
  });
  // The boot data changes the length of a page, so the server's figure would be wrong. Other
  // answers keep theirs.
  const { 'content-length': _length, ...headers } = answer.headers;
  const isPage = isPagePath(address.pathname);
  response.writeHead(answer.statusCode ?? 502, isPage ? headers : answer.headers);
  if (!isPage) return pipeline(answer, response);
  const html = Buffer.concat(await answer.toArray());
  response.end(withBootData(String(html), boot(windowIdOf(address))));
}

/** Joins the page's socket for reloading changed code to the development server's. */
export function passSocketToDevServer(
  request: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  devServer: string,
): void {
  const headers = { ...ownHeaders(request, devServer), connection: 'Upgrade', upgrade: 'websocket' };
  openRequest(new URL(request.url ?? '/', devServer), { headers })
    .on('upgrade', (answer, serverSocket, serverHead) => {
      // rawHeaders alternates names and values: ['Upgrade', 'websocket', 'Connection', 'Upgrade']
      // gives two lines. Repeated headers stay separate this way.
      const lines = answer.rawHeaders.flatMap((name, index, all) =>
        index % 2 === 0 ? [`${name}: ${all[index + 1]}`] : [],
      );
      // The two empty strings at the end make the blank line that closes the headers.
      socket.write(['HTTP/1.1 101 Switching Protocols', ...lines, '', ''].join('\r\n'));
      // Bytes that came along with the headers on either side must go out before the pipes start,
      // or they would be lost.
      socket.write(serverHead);
      serverSocket.write(head);
      serverSocket.pipe(socket).pipe(serverSocket);
      // pipe doesn't pass errors on, so each side has to take the other down.
      serverSocket.on('error', () => socket.destroy());
      socket.on('error', () => serverSocket.destroy());
    })
    .on('response', () => socket.destroy())
    .on('error', () => socket.destroy())
    .end();
}

/** Without what concerns only this server: the cookie, the names of the two ends and packed answers. */
function ownHeaders({ headers }: IncomingMessage, devServer: string): IncomingMessage['headers'] {
  // A packed answer would be unreadable as text when the boot data is put in.
  const { cookie: _cookie, 'accept-encoding': _encodings, ...passed } = headers;
  return { ...passed, host: new URL(devServer).host, ...(headers.origin && { origin: devServer }) };
}
