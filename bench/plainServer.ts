/*
 * Serves a given page at the root, files by their path, and an echo over WebSocket, all on one
 * local port. A path is looked for in the build folder first and then on the disk as it stands,
 * which is how films are reached.
 */
import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, resolve } from 'node:path';
import { WebSocketServer } from 'ws';

const PAGE_FOLDER = resolve(import.meta.dirname, '../build/renderer');
const TYPES: Record<string, string> = {
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.mp4': 'video/mp4',
};

export interface PlainServer {
  readonly origin: string;
  stop(): void;
}

/** The least that can show the editor's page, play a file and echo a message: what the program is measured by. */
export async function startPlainServer(editorHtml: string): Promise<PlainServer> {
  const server = createServer((request, response) => {
    const path = decodeURIComponent((request.url ?? '/').replace(/\?.*/, ''));
    if (path === '/') return response.setHeader('Content-Type', 'text/html').end(editorHtml);
    const file = [join(PAGE_FOLDER, path), path].find((place) => existsSync(place));
    if (!file) return response.writeHead(404).end();

    // Both ends of a range count: bytes=0-999 sends 1000 bytes, and bytes=500- of a 2000-byte file
    // sends the last 1500. Without a range the whole file goes out with status 200.
    const { size } = statSync(file);
    const [, from = '0', to = ''] = /bytes=(\d+)-(\d*)/.exec(request.headers.range ?? '') ?? [];
    const start = Number(from);
    const end = to ? Number(to) : size - 1;
    response.writeHead(request.headers.range ? 206 : 200, {
      'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream',
      'Content-Length': end - start + 1,
      'Content-Range': `bytes ${start}-${end}/${size}`,
      'Accept-Ranges': 'bytes',
    });
    const stream = createReadStream(file, { start, end });
    // A pipe does not end its source when the receiver leaves, so the file would stay open after a
    // broken-off request.
    response.on('close', () => stream.destroy());
    return stream.pipe(response);
  });
  new WebSocketServer({ server, path: '/echo' }).on('connection', (socket) => {
    socket.on('message', (message) => socket.send(message.toString()));
  });
  // Port 0 has the system pick a free one, which can be read only once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    stop: () => {
      // Closing alone only refuses new connections; HTTP connections still open are ended by the
      // second call.
      server.close();
      server.closeAllConnections();
    },
  };
}
