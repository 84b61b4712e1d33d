/*
 * Runs the YouTube sign-in and the store of the Google API key against a local server in place of
 * Google. Each test gets a fresh server and a fresh folder, so what one account writes is read
 * back by a second instance on the same folder, as after a restart. The keyring handed to the
 * sealer decides whether secrets reach the disk sealed or stay in memory. Faults set on the server
 * play refusals and lost connections.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GoogleApiKey } from '#main/google/apiKey';
import type { KeyringEntry } from '#main/secrets/sealer';
import { YouTubeAccount } from '#main/youtube/account';
import { StandInGoogle } from '../support/google';
import { aKeyring, sealerOf } from '../support/keyring';

const CLIENT = { clientId: 'the-client', clientSecret: 'the-secret' };
const SIGNED_IN = { clientLoaded: true, signedIn: true, isEnded: false, channelTitle: 'Paint & Robots' };

let google: StandInGoogle;
let folder: string;

// The address exists only once the server has started, so the variable is set after that and
// before a test builds an account.
beforeEach(async () => {
  google = await new StandInGoogle().start();
  vi.stubEnv('VELLOC_GOOGLE', google.address);
  folder = await mkdtemp(join(tmpdir(), 'velloc-account-'));
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await google[Symbol.asyncDispose]();
  await rm(folder, { recursive: true });
});

/**
 * Plays the browser: fetch follows the redirects from the consent page back to the program. It
 * returns without waiting for them, and the catch keeps a broken page from becoming an unhandled
 * rejection.
 */
const browse = async (url: string) => void fetch(url).catch(() => {});
const start = (keyring: KeyringEntry | null, openAddress = browse) =>
  new YouTubeAccount(folder, sealerOf(keyring), openAddress);
const stored = () => readFile(join(folder, 'youtube.json'), 'utf8');

test('one sign-in lasts over restarts, and no secret lies on the disk', async () => {
  const keyring = aKeyring();
  const account = start(keyring);
  expect(await account.state()).toEqual({
    clientLoaded: false,
    signedIn: false,
    isEnded: false,
    channelTitle: '',
    encrypted: true,
  });
  await account.saveClient(CLIENT);
  await account.signIn();
  expect(await account.state()).toEqual({ ...SIGNED_IN, encrypted: true });
  // Comparing arrays checks the order of the fields as well as their names. The client id may lie
  // there in clear; the next check covers the three secrets.
  expect(Object.keys(JSON.parse(await stored()))).toEqual([
    ...['encrypted', 'clientId', 'clientSecret', 'refreshToken', 'channelTitle'],
  ]);
  expect(await stored()).not.toMatch(/the-secret|refresh-1|access-1/);

  const later = start(keyring);
  // A new instance on the same folder and keyring stands for a restart. One POST /token came from
  // the sign-in and one from this first call, so the second call must be served from memory.
  expect([await later.accessToken(), await later.accessToken()]).toEqual(['access-1', 'access-1']);
  expect(google.asked.filter((asked) => asked === 'POST /token')).toHaveLength(2);
  // Another login has another keyring.
  expect(await start(aKeyring()).state()).toMatchObject({ clientLoaded: false, signedIn: false });

  // The connection breaks only while the token is being revoked. Signing out must still forget the
  // sign-in locally, and it keeps the client, so that the user can sign in again without loading
  // it anew.
  google.fault = ({ url, socket }) => (url?.startsWith('/revoke') ? Boolean(socket.destroy()) : undefined);
  await later.signOut();
  expect(await later.state()).toMatchObject({ clientLoaded: true, signedIn: false });
});

test('without a keyring a sign-in lasts as long as the program, and leaves no secret', async () => {
  const account = start(null);
  await account.saveClient(CLIENT);
  await account.signIn();
  expect(await account.state()).toEqual({ ...SIGNED_IN, encrypted: false });
  // Secrets are written as empty strings, so a new instance on this folder finds no usable client,
  // although the file exists.
  expect(JSON.parse(await stored())).toMatchObject({ encrypted: false, clientSecret: '', refreshToken: '' });
  expect((await start(null).state()).clientLoaded).toBe(false);

  const key = new GoogleApiKey(folder, sealerOf(null));
  await expect(key.save(' ', '')).rejects.toThrow('Type the API key first.');
  // The key is trimmed before it is kept; otherwise its last four characters would be "234 ".
  expect(await key.save(' AIza-1234 ', '')).toMatchObject({ saved: true, last4: '1234', encrypted: false });
  // For the API key no file is written at all, unlike the account, which leaves one with blanks.
  await expect(readFile(join(folder, 'nanobanana.json'))).rejects.toThrow('ENOENT');
  expect((await key.clear()).saved).toBe(false);
});

test('secrets in clear from an earlier version are used, and sealed as soon as that can be done', async () => {
  const path = join(folder, 'nanobanana.json');
  await writeFile(path, JSON.stringify({ key: 'AIza-1234', encrypted: false, model: 'banana' }));
  expect(await new GoogleApiKey(folder, sealerOf(null)).load()).toEqual({
    key: 'AIza-1234',
    model: 'banana',
  });
  // Loading without a keyring leaves the file alone: blanking the key here would lose it for the
  // next start.
  expect(await readFile(path, 'utf8')).toContain('AIza-1234');

  const keyring = aKeyring();
  const key = new GoogleApiKey(folder, sealerOf(keyring));
  // Loading alone is enough to seal the old key; nobody has to save it again. The file is
  // rewritten with the same model.
  expect(await key.load()).toEqual({ key: 'AIza-1234', model: 'banana' });
  expect(await readFile(path, 'utf8')).toMatch(/^{"key":"[\w+/=]+","encrypted":true,"model":"banana"}$/);
  // An empty field keeps the key and changes the model.
  expect(await key.save('', 'plum')).toEqual({ saved: true, last4: '1234', model: 'plum', encrypted: true });
});

test('without a keyring a key in clear stays until another one takes its place', async () => {
  const path = join(folder, 'nanobanana.json');
  await writeFile(path, JSON.stringify({ key: 'AIza-1234', encrypted: false, model: 'banana' }));
  const key = new GoogleApiKey(folder, sealerOf(null));
  // An empty field means "keep the key", so this save may change the model but must not drop the
  // only copy of the key.
  await key.save('', 'plum');
  expect((await new GoogleApiKey(folder, sealerOf(null)).load())?.key).toBe('AIza-1234');
  // The new key cannot be sealed and lives only in memory. The old one has to leave the file all
  // the same, or it would come back at the next start; hence null.
  await key.save('AIza-5678', 'plum');
  expect(await new GoogleApiKey(folder, sealerOf(null)).load()).toBeNull();
});

// A fault returns true for a request that it has answered or cut off itself, and false for one
// that the server should handle as usual.
test.each<[string, StandInGoogle['fault'], RegExp]>([
  [
    'is cancelled in the browser',
    ({ url }, response) => {
      // The request carries only a path, so URL needs the server's address as a base.
      const query = new URL(url ?? '', google.address).searchParams;
      // Only the consent page has this parameter in its address; other requests pass through.
      if (!query.has('redirect_uri')) return false;
      // The state goes back unchanged, because an answer with another state is ignored and the
      // sign-in would go on waiting.
      const back = `${query.get('redirect_uri')}?error=access_denied&state=${query.get('state')}`;
      response.writeHead(302, { location: back }).end();
      return true;
    },
    /^Sign-in was cancelled in the browser\.$/,
  ],
  [
    'brings no lasting token',
    ({ url }, response) => {
      if (url !== '/token') return false;
      response.end('{"access_token":"a"}');
      return true;
    },
    /^Google sent no refresh token\. Remove Sorvane at https:.* and sign in again\.$/,
  ],
  [
    'finds no channel',
    ({ url }, response) => Boolean(url?.includes('/channels') && response.end('{"items":[]}')),
    /^That Google account has no YouTube channel\.$/,
  ],
  [
    'loses the line',
    ({ url, socket }) => Boolean(url === '/token' && socket.destroy()),
    /^Could not reach Google: fetch failed \(.+\)$/,
  ],
])('a sign-in that %s says so and stores nothing', async (_, fault, message) => {
  const account = start(aKeyring());
  await account.saveClient(CLIENT);
  google.fault = fault;
  await expect(account.signIn()).rejects.toThrow(message);
  // The failure costs only the sign-in; the loaded client survives it, so another try is possible.
  expect(await account.state()).toMatchObject({ clientLoaded: true, signedIn: false });
});

test('whoever has closed the tab of the browser signs in with a second press', async () => {
  let opened = 0;
  // The first address is counted but not visited, like a tab that was closed. Only the second one
  // is followed.
  const account = start(aKeyring(), async (url) => {
    opened += 1;
    if (opened === 2) void browse(url);
  });
  await account.saveClient(CLIENT);
  const first = account.signIn();
  // Waits until the first sign-in has opened its page, so that the second press really meets one
  // in progress.
  await expect.poll(() => opened).toBe(1);
  // The abandoned sign-in resolves to false instead of throwing, so the user sees no error for a
  // tab that was closed on purpose.
  expect(await Promise.all([first, account.signIn()])).toEqual([false, true]);
  expect((await account.state()).signedIn).toBe(true);
});

test('others may ask first, and a sign-in that Google has ended is known from then on', async () => {
  let answered: number | undefined;
  // Before the real answer, the program's local address gets two requests that do not belong to
  // the sign-in: one for an icon and one with a wrong state. Neither may end the wait.
  const account = start(aKeyring(), async (url) => {
    const back = new URL(url).searchParams.get('redirect_uri') ?? '';
    answered = (await fetch(`${back}/favicon.ico`)).status;
    expect(await (await fetch(`${back}?error=Pay&state=x`)).text()).toContain('did not match');
    void browse(url);
  });
  await account.saveClient(CLIENT);
  await account.signIn();
  expect(answered).toBe(404);
  // An unreachable Google proves nothing about the sign-in, so check leaves it standing. Only a
  // refusal, forced below by changing the token that the server accepts, marks it as ended.
  google.fault = ({ socket }) => Boolean(socket.destroy());
  expect((await account.check()).signedIn).toBe(true);
  google.fault = () => undefined;
  Object.assign(google, { refreshToken: 'another' });
  const ended = { ...SIGNED_IN, signedIn: false, isEnded: true, encrypted: true };
  // The state asked for afterwards shows that check has recorded the end. The channel title stays,
  // so that a message can name the account.
  expect([await account.check(), await account.state()]).toEqual([ended, ended]);
  await account.signIn();
  expect(await account.check()).toEqual({ ...SIGNED_IN, encrypted: true });
});
