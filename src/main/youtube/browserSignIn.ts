import { createHash, randomBytes } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { isFromThisUser } from '#desktop/host/callers';
import { AUTH_PATH, authUrl, type Callback, readCallback } from '#shared/youtube/oauthSetup';
import { googleAddress } from '../google/address';

const SIGN_IN_TIMEOUT_MS = 300_000;
const NO_ANSWER: Callback = {
  ok: false,
  why: 'The sign-in answer did not match this request. Try again.',
};

/** What the code is redeemed with. */
export interface SignInCode {
  readonly code: string;
  readonly redirectUri: string;
  readonly verifier: string;
}

/** Sends the user to Google with the browser, which brings the answer back to a port of this machine. */
export class BrowserSignIn {
  readonly #openAddress: (url: string) => Promise<void>;
  #giveUp = () => {};

  constructor(openAddress: (url: string) => Promise<void>) {
    this.#openAddress = openAddress;
  }

  /** The user may have closed the browser's tab: whoever asks again has given up what was asked before. */
  giveUp(): void {
    this.#giveUp();
  }

  /** Null when it was given up. */
  ask(clientId: string): Promise<SignInCode | null> {
    this.giveUp();
    const verifier = b64url(randomBytes(48));
    const challenge = b64url(createHash('sha256').update(verifier).digest());
    const state = b64url(randomBytes(16));
    let redirectUri = '';
    return new Promise((resolve, reject) => {
      const end = (answer: Callback | null) => {
        clearTimeout(timer);
        server.close();
        if (answer === null) resolve(null);
        else if (answer.ok) resolve({ code: answer.code, redirectUri, verifier });
        else reject(new Error(answer.why));
      };
      const timer = setTimeout(
        () => end({ ok: false, why: 'Sign-in timed out (5 minutes). Press Sign In again.' }),
        SIGN_IN_TIMEOUT_MS,
      );
      const server = createServer(async ({ url, socket }, response) => {
        if (!url || url.startsWith('/favicon')) {
          response.writeHead(404).end();
          return;
        }
        const answer = readCallback(url, state);
        // Other accounts can read the state in the list of running programs, and would sign in to a channel of theirs.
        const isAnswer = answer !== null && (await isFromThisUser(socket));
        sayInBrowser(response, isAnswer ? answer : NO_ANSWER);
        if (isAnswer) end(answer);
      });
      server.on('error', ({ message }) => end({ ok: false, why: message }));
      server.listen(0, '127.0.0.1', () => {
        redirectUri = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
        const page = googleAddress('accounts', AUTH_PATH);
        // The user may still open it in another way, or asks again.
        this.#openAddress(authUrl(clientId, redirectUri, challenge, state, page)).catch(() => {});
      });
      this.#giveUp = () => end(null);
    });
  }
}

function b64url(bytes: Buffer): string {
  return bytes.toString('base64url');
}

function sayInBrowser(response: ServerResponse, answer: Callback): void {
  const message = answer.ok
    ? 'Signed in. You can close this tab and go back to Sorvane.'
    : `Not signed in: ${answer.why}`;
  const text = message.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', Connection: 'close' });
  response.end(
    '<!doctype html><html lang="en"><meta charset="utf-8"><title>Sorvane</title>' +
      `<body style="margin:3em;background:#0f1217;color:#e6e9ef;font:18px system-ui,sans-serif">${text}</body></html>`,
  );
}
