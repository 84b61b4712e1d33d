/*
 * Answers a request with a file from one folder, read afresh each time. Pages first get the boot
 * data of the window that the query names, put into their head; other files go out unchanged.
 * Whatever can't be read ends as the same 404.
 */
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, resolve, sep } from 'node:path';
import { BOOT_ELEMENT_ID, type BootData } from '../wire/messages';

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
};

/** The build writes a hash of the content into the names of the files in this folder. */
const HASHED_FILES = '/assets/';

export async function servePageFile(
  request: IncomingMessage,
  response: ServerResponse,
  folder: string,
  address: URL,
  boot: (windowId: number) => BootData,
): Promise<void> {
  const isPage = isPagePath(address.pathname);
  const file = await readInside(folder, address.pathname === '/' ? '/index.html' : address.pathname);
  if (!file) {
    response.writeHead(404, { 'Content-Type': 'text/plain' }).end('Not found');
    return;
  }
  // Both cases yield bytes, since Content-Length counts them: "é" has length 1 as a string but 2
  // as UTF-8.
  const body = isPage
    ? Buffer.from(withBootData(String(file.content), boot(windowIdOf(address))))
    : file.content;
  response.writeHead(200, {
    'Content-Type': CONTENT_TYPES[extname(file.path).toLowerCase()] ?? 'application/octet-stream',
    'Content-Length': body.length,
    'Cache-Control': address.pathname.startsWith(HASHED_FILES) ? 'max-age=31536000, immutable' : 'no-store',
  });
  response.end(request.method === 'HEAD' ? undefined : body);
}

/** Pages are told who they are; everything else is served as it lies there. */
export function isPagePath(path: string): boolean {
  return path === '/' || path.endsWith('.html');
}

export function windowIdOf(address: URL): number {
  // Without the parameter this is 0, and NaN when it is no number.
  return Number(address.searchParams.get('window'));
}

/** Stands before every script of the page, as data that no policy keeps from being there. */
export function withBootData(html: string, boot: BootData): string {
  // A "</script>" inside the data would end the element early. JSON.parse turns the escape back
  // into "<".
  const json = JSON.stringify(boot).replaceAll('<', '\\u003c');
  const element = `<script type="application/json" id="${BOOT_ELEMENT_ID}">${json}</script>`;
  // A function, because a replacement string would have "$&" or "$1" in the data expanded. Without
  // a head element the page stays as it is.
  return html.replace(/<head[^>]*>/i, (head) => head + element);
}

async function readInside(folder: string, path: string): Promise<{ path: string; content: Buffer } | null> {
  try {
    const root = resolve(folder);
    // The dot makes the path relative: "/assets/a.js" becomes "./assets/a.js" below the root,
    // where resolve would otherwise drop the root.
    const file = resolve(root, `.${decodeURIComponent(path)}`);
    // Checked after decoding and resolving, when ".." is already worked out. The separator keeps a
    // neighbour such as "page-old" from passing for "page".
    if (!file.startsWith(root + sep)) return null;
    return { path: file, content: await readFile(file) };
  } catch {
    return null;
  }
}
