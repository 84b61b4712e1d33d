import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';

/** Tells the requests of this program's own window from those of everybody else on this machine. */
export interface Access {
  readonly cookie: { readonly name: string; readonly value: string };
  admits(request: IncomingMessage): boolean;
}

const COOKIE_NAME = 'desktop-run';

export function createAccess(origin: string): Access {
  const { host } = new URL(origin);
  const secret = randomBytes(32).toString('base64url');

  return {
    cookie: { name: COOKIE_NAME, value: secret },
    admits({ headers }) {
      // A page of another local port is of the same site and sends the cookie too: its origin gives it away.
      const from = headers['sec-fetch-site'] ?? 'same-origin';
      return (
        headers.host === host &&
        (headers.origin ?? origin) === origin &&
        (from === 'same-origin' || from === 'none') &&
        cookieValues(headers.cookie ?? '').some((value) => isSame(value, secret))
      );
    },
  };
}

function cookieValues(header: string): string[] {
  const start = `${COOKIE_NAME}=`;
  return header
    .split(';')
    .map((pair) => pair.trim())
    .filter((pair) => pair.startsWith(start))
    .map((pair) => pair.slice(start.length));
}

function isSame(given: string, secret: string): boolean {
  const givenBytes = Buffer.from(given);
  const secretBytes = Buffer.from(secret);
  return givenBytes.length === secretBytes.length && timingSafeEqual(givenBytes, secretBytes);
}

export function refuse(response: ServerResponse): void {
  // A refused body is not read to its end.
  response.writeHead(403, { 'Content-Length': 0, Connection: 'close' }).end();
}

/** For the window's own first request, which the browser sends before it has the cookie. */
export function letAskAgain(response: ServerResponse, address: string): void {
  response.writeHead(307, { Location: address, 'Content-Length': 0, 'Cache-Control': 'no-store' }).end();
}

/** The page may load and run only what this server gives it. */
export function strictHeaders(origin: string): Record<string, string> {
  const policy = [
    "default-src 'none'",
    "script-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob:",
    "media-src 'self' blob:",
    `connect-src 'self' ${origin.replace('http', 'ws')}`,
    "worker-src 'self' blob:",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ];
  return {
    'Content-Security-Policy': policy.join('; '),
    'X-Content-Type-Options': 'nosniff',
    'Referrer-Policy': 'no-referrer',
    'Cross-Origin-Opener-Policy': 'same-origin',
    'Cross-Origin-Resource-Policy': 'same-origin',
  };
}
