/*
 * Runs a web server on the local machine that plays the sign-in, upload and model services for
 * tests, and keeps what it was sent for them to look at. `start` has to finish before `address`
 * can be read. Each request is noted, offered to `fault`, and then routed by its path: sign-in
 * needs no token, the models need their key, and the rest needs the current access token. An
 * upload begins with its description, which creates a `Video` and answers a session address; the
 * pieces sent there raise that record's count and checksum until the whole has arrived.
 */
import { createHash } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { captionsFault, isPieceSize, thumbnailFault, type VideoSnippet, videoFault } from './googleRules';

/** Answers instead of the stand-in, or nothing to let it answer. */
type Fault = (request: IncomingMessage, response: ServerResponse) => boolean | undefined;

/**
 * One upload, from its description on. `received` and `sum` move together, and the upload is
 * complete when `received` equals `total`.
 */
export interface Video {
  readonly id: string;
  readonly resource: { readonly snippet: VideoSnippet; readonly status: object };
  readonly total: number;
  received: number;
  /**
   * A running SHA-256 of the accepted bytes, so a test can compare the upload with its file
   * without the bytes being kept. Its digest can be taken only once.
   */
  readonly sum: ReturnType<typeof createHash>;
  /** By their language. */
  readonly captions: Map<string, string>;
  thumbnail?: Buffer;
}

/** Stands in for Google's sign-in, YouTube and the models: speaks and refuses as they are documented to. */
export class StandInGoogle implements AsyncDisposable {
  /**
   * The place in this list is the session number and, plus one, the id, so entries must stay where
   * they are.
   */
  readonly videos: Video[] = [];
  /** "POST /token" and so on, in their order. */
  readonly asked: string[] = [];
  /** The bodies that the models were sent. */
  readonly prompts: { contents: { parts: { text?: string; inlineData?: { data: string } }[] }[] }[] = [];
  readonly refreshToken = 'refresh-1';
  /**
   * A test that changes this makes the token handed out before fail with 401, until a refresh
   * brings the new one.
   */
  accessToken = 'access-1';
  /** What the models answer, in their order; the last one stays. */
  modelAnswers: object[] = [];
  /**
   * Must return true once it has taken over the response; otherwise the normal answer is written
   * as well.
   */
  fault: Fault = () => undefined;
  readonly #server = createServer((request, response) => {
    // An error while answering reaches the client as a broken connection, not as a status.
    this.#answer(request, response).catch(() => response.destroy());
  });
  #challenge = '';

  get address(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  async start(): Promise<this> {
    // Port 0 lets the system pick a free one, so several servers can run side by side.
    this.#server.listen(0, '127.0.0.1');
    await new Promise((listening) => this.#server.once('listening', listening));
    return this;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    // `close` waits for open connections, so one that a client left hanging would otherwise hold
    // up the end of the test.
    this.#server.closeAllConnections();
    await new Promise((closed) => this.#server.close(closed));
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '', this.address);
    // Noted before `fault` runs, so requests that a test makes fail are counted too. The query is
    // left out.
    this.asked.push(`${request.method} ${pathname}`);
    if (this.fault(request, response)) return;
    const json = (status: number, body: object) => {
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    };
    if (pathname === '/o/oauth2/v2/auth') {
      // Kept for the token request that follows; a later sign-in replaces it.
      this.#challenge = searchParams.get('code_challenge') ?? '';
      const back = `${searchParams.get('redirect_uri')}?code=the-code&state=${searchParams.get('state')}`;
      response.writeHead(302, { location: back }).end();
    } else if (pathname === '/token') {
      json(...this.#token(new URLSearchParams((await bodyOf(request)).toString())));
    } else if (pathname === '/revoke') {
      json(200, {});
    } else if (pathname.startsWith('/v1beta/models/')) {
      if (request.headers['x-goog-api-key'] !== 'the-key')
        return json(400, { error: { message: 'Bad key.' } });
      this.prompts.push(JSON.parse((await bodyOf(request)).toString()));
      // With answers A and B, the calls get A, B, B and so on; with none they get an empty object.
      json(200, (this.modelAnswers.length > 1 ? this.modelAnswers.shift() : this.modelAnswers[0]) ?? {});
    } else if (request.headers.authorization !== `Bearer ${this.accessToken}`) {
      // The body is read and dropped, so that the client can finish sending it.
      request.resume();
      json(401, { error: { message: 'Invalid credentials.', errors: [{ reason: 'authError' }] } });
    } else await this.#youtube(request, response, pathname, searchParams, json);
  }

  #token(form: URLSearchParams): [number, object] {
    const verifier = form.get('code_verifier') ?? '';
    // The code counts only with the verifier whose SHA-256, in base64url, is the challenge sent at
    // sign-in. A refresh token needs no verifier, but both ways need the client secret.
    const isCode = createHash('sha256').update(verifier).digest('base64url') === this.#challenge;
    const isGood =
      form.get('client_secret') === 'the-secret' &&
      (form.get('refresh_token') === this.refreshToken || (form.get('code') === 'the-code' && isCode));
    if (!isGood) return [400, { error: 'invalid_grant', error_description: 'Bad Request' }];
    return [200, { access_token: this.accessToken, refresh_token: this.refreshToken, expires_in: 3600 }];
  }

  async #youtube(
    request: IncomingMessage,
    response: ServerResponse,
    path: string,
    query: URLSearchParams,
    json: (status: number, body: object) => void,
  ): Promise<void> {
    const refuse = (status: number, reason: string) =>
      json(status, { error: { code: status, message: 'Refused.', errors: [{ reason }] } });
    if (path === '/youtube/v3/channels') {
      json(200, { items: [{ snippet: { title: 'Paint & Robots' } }] });
    } else if (path === '/youtube/v3/videos') {
      json(200, { items: [{ processingDetails: { processingStatus: 'succeeded' } }] });
    } else if (path === '/upload/youtube/v3/videos') {
      const resource = JSON.parse((await bodyOf(request)).toString());
      const fault = videoFault(resource.snippet);
      if (fault) return refuse(400, fault);
      const id = `video-${this.videos.length + 1}`;
      const total = Number(request.headers['x-upload-content-length']);
      this.videos.push({ id, resource, total, received: 0, sum: createHash('sha256'), captions: new Map() });
      // The first video has the id `video-1` and the session `/session/0`; the number after those
      // nine characters leads back to its record.
      response.writeHead(200, { location: `${this.address}/session/${this.videos.length - 1}` }).end();
    } else if (path.startsWith('/session/')) {
      await this.#receive(request, response, this.videos[Number(path.slice(9))] as Video);
    } else if (path === '/upload/youtube/v3/captions') {
      // What stands before the first separator is skipped; then come the description as JSON and
      // the captions themselves.
      const [, about, text] = (await bodyOf(request))
        .toString()
        .split(/^--.*$/m)
        .map(withoutHead);
      const { snippet } = JSON.parse(about ?? '');
      const video = this.videos.find(({ id }) => id === snippet.videoId);
      const fault = captionsFault(snippet, text ?? '');
      if (!video) return refuse(404, 'videoNotFound');
      if (fault) return refuse(400, fault);
      // A video holds one set of captions for each language; a second is refused and the first
      // stays.
      if (video.captions.has(snippet.language)) return refuse(409, 'captionExists');
      video.captions.set(snippet.language, text ?? '');
      json(200, {});
    } else if (path === '/upload/youtube/v3/thumbnails/set') {
      const video = this.videos.find(({ id }) => id === query.get('videoId'));
      const picture = await bodyOf(request);
      const fault = thumbnailFault(request.headers['content-type'], picture);
      if (!video) return refuse(404, 'videoNotFound');
      if (fault) return refuse(400, fault);
      video.thumbnail = picture;
      json(200, {});
    } else json(404, {});
  }

  /** Keeps every byte that arrives, also of a piece that is cut off. */
  async #receive(request: IncomingMessage, response: ServerResponse, video: Video): Promise<void> {
    const range = /^bytes (\d+)-(\d+)\/(\d+)$/.exec(request.headers['content-range'] ?? '');
    // Without a range of this form, as when a client sends nothing and asks how far it got, the
    // request counts as the rest of the file.
    const [first = video.received, last = video.total - 1, total = video.total] =
      range?.slice(1).map(Number) ?? [];
    if (total !== video.total || !isPieceSize(first, last, total)) return void response.writeHead(400).end();
    let at = first;
    // A gap could never be filled in the running checksum, so the connection is dropped instead.
    if (at > video.received) throw new Error('A part of the file is missing.');
    for await (const bytes of request) {
      // Bytes that are already held are skipped. With 100 received and a piece from 60 on, a chunk
      // of 50 loses its first 40 and adds 10; a chunk of 30 adds none. `at` still advances by the
      // full chunk, to stay at its place in the file.
      const fresh = (bytes as Buffer).subarray(Math.max(0, video.received - at));
      video.sum.update(fresh);
      video.received += fresh.length;
      at += (bytes as Buffer).length;
    }
    if (video.received === video.total) {
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify({ id: video.id }));
      return;
    }
    // The range names the last byte held, not the count: 100 received bytes give `bytes=0-99`.
    // With none there is no range at all.
    response.writeHead(308, video.received > 0 ? { range: `bytes=0-${video.received - 1}` } : {}).end();
  }
}

/** A program under the name by which addresses are opened, which goes where a user who agrees is sent. */
export async function standInBrowser(folder: string): Promise<void> {
  // `fetch` follows the redirect of the sign-in page, and so delivers the code to the program that
  // waits for it. The folder has to be on the search path.
  const program = '#!/usr/bin/env node\nfetch(process.argv[2]).then((answer) => answer.text());\n';
  await writeFile(join(folder, 'xdg-open'), program, { mode: 0o755 });
}

/**
 * The secret has to be the one that `#token` compares.
 */
export const CLIENT_FILE = JSON.stringify({
  installed: { client_id: 'the-client', client_secret: 'the-secret' },
});

/** A part of a request without its headers and the line end that belongs to the separator. */
function withoutHead(part: string): string {
  // The blank line that ends the headers takes four characters, and the line end before the next
  // separator two.
  return part.slice(part.indexOf('\r\n\r\n') + 4, -2);
}

/**
 * The pieces are joined before anyone decodes them, so a character split between two of them stays
 * whole. A request can be read only once.
 */
async function bodyOf(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces);
}
