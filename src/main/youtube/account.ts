/*
 * Keeps the user's YouTube sign-in and hands out access tokens for it. The client, the refresh
 * token and the channel's title are stored in a `SecretFile`; the access token lives in memory
 * alone. `saveClient` comes first, then `signIn`, which redeems the browser's code, and from then
 * on `accessToken` trades the refresh token for short-lived ones when needed. The stored pair of
 * refresh token and title also tells the state: both when signed in, a title alone when the
 * sign-in has ended, neither after `signOut` or for a new client.
 */
import { join } from 'node:path';
import { isRecord } from '#shared/checks';
import type { YouTubeState } from '#shared/types/youtube';
import { formEncoded, type OAuthClient } from '#shared/youtube/oauthSetup';
import { retryable } from '#shared/youtube/uploadMath';
import { googleAddress } from '../google/address';
import { type GoogleAnswer, reachGoogle } from '../google/reachGoogle';
import type { Sealer } from '../secrets/sealer';
import { SecretFile, type Texts } from '../secrets/secretFile';
import { BrowserSignIn } from './browserSignIn';

type Credentials = Texts<'clientId' | 'clientSecret' | 'refreshToken' | 'channelTitle'>;

/** A token is asked for anew this long before it ends. */
const EARLY_SEC = 60;
/**
 * Taken when Google's answer gives no usable lifetime.
 */
const USUAL_LIFE_SEC = 3600;

/** The user waits for it. */
const CHECK_LIMIT_MS = 5000;

/**
 * The values of these fields are handed to `reachGoogle` as secrets with each token request. A new
 * secret field must be added here.
 */
const SECRET_FIELDS = ['client_secret', 'refresh_token', 'code', 'code_verifier'];

const LOAD_FIRST = 'Load the OAuth client file first.';
const APPS_WITH_ACCESS = 'https://myaccount.google.com/connections';

/** Google lets nobody in any more: only the user can change that. */
export class SignInLost extends Error {}

/** The user's channel: the OAuth client, the sign-in, and the tokens that follow from both. */
export class YouTubeAccount {
  readonly #file: SecretFile<keyof Credentials>;
  readonly #browser: BrowserSignIn;
  /**
   * `endMs` already has the early margin taken off, so it is compared with the clock as it is.
   */
  #token: { readonly text: string; readonly endMs: number } | null = null;

  constructor(dataFolder: string, sealer: Sealer, openAddress: (url: string) => Promise<void>) {
    this.#browser = new BrowserSignIn(openAddress);
    this.#file = new SecretFile(
      join(dataFolder, 'youtube.json'),
      {
        members: ['encrypted', 'clientId', 'clientSecret', 'refreshToken', 'channelTitle'],
        secrets: ['clientSecret', 'refreshToken'],
        required: 'clientId',
        keepsTheRest: true,
      },
      sealer,
    );
  }

  async state(): Promise<YouTubeState> {
    const credentials = await this.#load();
    const { refreshToken = '', channelTitle = '' } = credentials ?? {};
    const signedIn = refreshToken !== '';
    return {
      clientLoaded: credentials !== null,
      signedIn,
      isEnded: !signedIn && channelTitle !== '',
      channelTitle,
      encrypted: await this.#file.isSealed(),
    };
  }

  /** Asks Google whether the sign-in still holds. While Google can't be asked it counts as good. */
  async check(): Promise<YouTubeState> {
    const state = await this.state();
    if (!state.signedIn) return state;
    try {
      // Forced, because a token still held in memory would answer without Google being asked.
      await this.accessToken(true, AbortSignal.timeout(CHECK_LIMIT_MS));
      return state;
    } catch (error) {
      // Read again, since `accessToken` may just have emptied the refresh token. That case shows
      // as `isEnded` and needs no error. Another `SignInLost`, such as for a refused client,
      // leaves the stored sign-in in place and is thrown on, or the user would see a good state. A
      // timeout or a broken line ends in the plain answer.
      const now = await this.state();
      if (error instanceof SignInLost && !now.isEnded) throw error;
      return now;
    }
  }

  /** Ends an earlier sign-in: its token belongs to the client before. */
  async saveClient(client: OAuthClient): Promise<void> {
    // A `signIn` still waiting for the browser ends with false, and the token in memory goes
    // before the new client is stored.
    this.#browser.giveUp();
    this.#token = null;
    await this.#file.write({ ...client, refreshToken: '', channelTitle: '' });
  }

  /** False when it was given up for another one, or for another client. */
  async signIn(): Promise<boolean> {
    const client = await this.#load();
    if (!client) throw new Error(LOAD_FIRST);
    const answered = await this.#browser.ask(client.clientId);
    if (!answered) return false;
    const { code, redirectUri, verifier } = answered;
    const answer = await postToken({
      code,
      client_id: client.clientId,
      client_secret: client.clientSecret,
      redirect_uri: redirectUri,
      grant_type: 'authorization_code',
      code_verifier: verifier,
    });
    const { access_token: token, refresh_token: refreshToken } = answer.body;
    if (!answer.ok || typeof token !== 'string') throw new Error(`Sign-in: ${answer.fault}`);
    if (typeof refreshToken !== 'string') {
      throw new Error(
        `Google sent no refresh token. Remove Sorvane at ${APPS_WITH_ACCESS} and sign in again.`,
      );
    }
    // Read before anything is stored: an account without a channel fails here and leaves the
    // earlier sign-in as it was.
    const channelTitle = await readChannelTitle(token);
    // Loaded again because another client may have been saved during the requests above. Writing
    // the old credentials back would undo that.
    const loaded = await this.#load();
    if (loaded?.clientId !== client.clientId) return false;
    await this.#file.write({ ...loaded, refreshToken, channelTitle });
    this.#remember(token, answer.body.expires_in);
    return true;
  }

  async signOut(): Promise<void> {
    const credentials = await this.#load();
    // Dropped even when no client can be loaded. The file is emptied before Google is told, so a
    // broken line can't keep the user signed in here.
    this.#token = null;
    if (!credentials) return;
    await this.#file.write({ ...credentials, refreshToken: '', channelTitle: '' });
    if (!credentials.refreshToken) return;
    const query = `?token=${encodeURIComponent(credentials.refreshToken)}`;
    // On this computer the sign-in has ended whatever Google says.
    const address = googleAddress('tokens', `/revoke${query}`);
    await reachGoogle(address, [credentials.refreshToken], { method: 'POST' }).catch(() => {});
  }

  /** `force` asks for a new one although the last should still be good. */
  async accessToken(force = false, signal?: AbortSignal): Promise<string> {
    // Without `force`, the token in memory is answered until its early end, with no file read or
    // request.
    if (!force && this.#token && this.#token.endMs > Date.now()) return this.#token.text;
    const credentials = await this.#load();
    if (!credentials?.refreshToken) throw new SignInLost('Not signed in to YouTube. Sign in in Settings.');
    const answer = await postToken(
      {
        client_id: credentials.clientId,
        client_secret: credentials.clientSecret,
        refresh_token: credentials.refreshToken,
        grant_type: 'refresh_token',
      },
      signal,
    );
    const { access_token: token, error, expires_in } = answer.body;
    if (answer.ok && typeof token === 'string') return this.#remember(token, expires_in);
    // Google's word for a refresh token that no longer holds. Asking again with it is useless, so
    // it is removed from the file, while the client stays for the next sign-in.
    if (error === 'invalid_grant') {
      this.#token = null;
      // The channel's title without a token tells of it from now on.
      await this.#file.write({ ...credentials, refreshToken: '' });
      throw new SignInLost('The YouTube sign-in has expired or was removed. Sign in again in Settings.');
    }
    const why = `YouTube sign-in: ${answer.fault}`;
    // The class tells callers what to do: a plain `Error` may pass by itself, `SignInLost` needs
    // the user. Here the refresh token stays stored in both cases.
    throw retryable(answer.status) ? new Error(why) : new SignInLost(why);
  }

  /** Null when no client is loaded, or its secret can't be opened. */
  async #load(): Promise<Credentials | null> {
    // A client without its secret can't redeem or refresh anything, so it counts as none.
    const stored = await this.#file.read();
    return stored?.clientSecret ? stored : null;
  }

  #remember(text: string, lifeSec: unknown): string {
    // A life of 3599 s is kept for 3539 s. One of 30 s gives 0, so the next call asks for a new
    // token. A missing one counts as 3600 s.
    const life = Number(lifeSec) || USUAL_LIFE_SEC;
    this.#token = { text, endMs: Date.now() + 1000 * Math.max(0, life - EARLY_SEC) };
    return text;
  }
}

function postToken(fields: Readonly<Record<string, string>>, signal?: AbortSignal): Promise<GoogleAnswer> {
  // A field that this kind of request lacks gives an empty text: a refresh has no `code` or
  // `code_verifier`.
  const secrets = SECRET_FIELDS.map((name) => fields[name] ?? '');
  return reachGoogle(googleAddress('tokens', '/token'), secrets, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: formEncoded(fields),
    ...(signal && { signal }),
  });
}

async function readChannelTitle(token: string): Promise<string> {
  const address = googleAddress('youtubeApi', '/youtube/v3/channels?part=snippet&mine=true');
  const { ok, body, fault } = await reachGoogle(address, [token], {
    headers: { Authorization: `Bearer ${token}` },
  });
  if (!ok) throw new Error(`Reading your channel: ${fault}`);
  const first: unknown = Array.isArray(body.items) ? body.items[0] : null;
  const snippet = isRecord(first) && first.snippet;
  if (!isRecord(snippet)) throw new Error('That Google account has no YouTube channel.');
  // A title that isn't text is replaced by words, as an empty one could not mark an ended sign-in
  // later.
  return typeof snippet.title === 'string' ? snippet.title : 'your channel';
}
