import { isRecord } from '../checks';
import { GOOGLE_HOSTS } from '../google/hosts';

/** The user's own OAuth client, from Google Cloud. */
export interface OAuthClient {
  readonly clientId: string;
  readonly clientSecret: string;
}

/** To upload videos, and to add captions to them. */
const YOUTUBE_SCOPES = [
  'https://www.googleapis.com/auth/youtube.upload',
  'https://www.googleapis.com/auth/youtube.force-ssl',
] as const;

export const AUTH_PATH = '/o/oauth2/v2/auth';
const AUTH_URL = `https://${GOOGLE_HOSTS.accounts}${AUTH_PATH}`;

/** Reads the file that Google Cloud offers for download. Fails with a sentence for the user. */
export function parseClientJson(text: string): OAuthClient {
  let file: unknown;
  try {
    file = JSON.parse(text);
  } catch {
    throw new Error(
      'That file is not JSON. Download the OAuth client from Google Cloud (Credentials > your Desktop client > ' +
        'Download JSON).',
    );
  }
  const { web, installed } = isRecord(file) ? file : {};
  if (web) {
    throw new Error(
      'That is a "Web application" client. Make a "Desktop app" OAuth client in Google Cloud and load its JSON.',
    );
  }
  const { client_id: clientId, client_secret: clientSecret } = isRecord(installed) ? installed : {};
  if (typeof clientId !== 'string' || typeof clientSecret !== 'string' || !clientId || !clientSecret) {
    throw new Error(
      'No Desktop app client in that file (it needs "installed" with client_id and client_secret).',
    );
  }
  return { clientId, clientSecret };
}

/** Where the user signs in with the browser. `page` is Google's, or a stand-in's. */
export function authUrl(
  clientId: string,
  redirectUri: string,
  codeChallenge: string,
  state: string,
  page = AUTH_URL,
): string {
  const query = {
    client_id: clientId,
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: YOUTUBE_SCOPES.join(' '),
    code_challenge: codeChallenge,
    code_challenge_method: 'S256',
    state,
    // Only these two make Google send a refresh token every time.
    access_type: 'offline',
    prompt: 'consent',
  };
  return `${page}?${formEncoded(query)}`;
}

export type Callback =
  { readonly ok: true; readonly code: string } | { readonly ok: false; readonly why: string };

/** Reads the request by which the browser comes back from Google; null when it is another request. */
export function readCallback(path: string, expectedState: string): Callback | null {
  const query = formDecoded(path.split('?')[1] ?? '');
  if (query.get('state') !== expectedState) return null;
  const error = query.get('error');
  if (error === 'access_denied') return { ok: false, why: 'Sign-in was cancelled in the browser.' };
  if (error) return { ok: false, why: `Google said: ${error}` };
  const code = query.get('code');
  return code ? { ok: true, code } : { ok: false, why: 'Google sent no sign-in code.' };
}

/** Fields as web forms send them. */
export function formEncoded(fields: Readonly<Record<string, string>>): string {
  return Object.entries(fields)
    .map((pair) => pair.map((text) => encodeURIComponent(text).replaceAll('%20', '+')).join('='))
    .join('&');
}

function formDecoded(query: string): Map<string, string> {
  const pairs = query.split('&').map((pair): [string, string] => {
    const [name = '', ...value] = pair.split('=');
    return [decoded(name), decoded(value.join('='))];
  });
  return new Map(pairs);
}

/** Anybody on this computer can send anything to the port. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text.replaceAll('+', ' '));
  } catch {
    return text;
  }
}
