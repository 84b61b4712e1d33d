import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { InOrder } from '../files/inOrder';

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** One secret in the login's keyring. */
export interface KeyringEntry {
  /** Null when there is none yet. Fails when the keyring can't be used. */
  getSecret(): Promise<ArrayLike<number> | null>;
  setSecret(secret: Uint8Array): Promise<void>;
}

/**
 * Seals texts with one random key that lies in the login's keyring: a file of sealed texts is of no use to another
 * user or on another machine.
 */
export class Sealer {
  readonly #openEntry: () => Promise<KeyringEntry>;
  readonly #keyMaking = new InOrder();
  /** A keyring that can't be used is asked again only when something is to be sealed: it may ask the user. */
  #key: Promise<Buffer | null> | null = null;

  constructor(openEntry: () => Promise<KeyringEntry> = loginKeyring) {
    this.#openEntry = openEntry;
  }

  canSeal(): Promise<boolean> {
    return this.#storedKey().then(
      () => true,
      () => false,
    );
  }

  /** Null where nothing can be sealed. */
  async seal(text: string): Promise<string | null> {
    const key = await this.#keyMaking.run(() => this.#makeKey()).catch(() => null);
    if (key === null) return null;
    const nonce = randomBytes(NONCE_BYTES);
    const cipher = createCipheriv('aes-256-gcm', key, nonce);
    const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), sealed]).toString('base64');
  }

  /** Empty when it was sealed with another key or has changed since. */
  async open(sealed: string): Promise<string> {
    const key = await this.#storedKey().catch(() => null);
    if (key === null) return '';
    try {
      const bytes = Buffer.from(sealed, 'base64');
      const textStart = NONCE_BYTES + TAG_BYTES;
      const cipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, NONCE_BYTES), {
        authTagLength: TAG_BYTES,
      });
      cipher.setAuthTag(bytes.subarray(NONCE_BYTES, textStart));
      return Buffer.concat([cipher.update(bytes.subarray(textStart)), cipher.final()]).toString('utf8');
    } catch {
      return '';
    }
  }

  #storedKey(): Promise<Buffer | null> {
    this.#key ??= this.#readKey();
    return this.#key;
  }

  async #readKey(): Promise<Buffer | null> {
    const secret = await (await this.#openEntry()).getSecret();
    return secret?.length === KEY_BYTES ? Buffer.from(secret) : null;
  }

  async #makeKey(): Promise<Buffer> {
    this.#key = this.#storedKey().catch(() => this.#readKey());
    const stored = await this.#key;
    if (stored) return stored;
    const key = randomBytes(KEY_BYTES);
    await (await this.#openEntry()).setSecret(key);
    this.#key = this.#readKey();
    // Some keyrings take a secret and forget it.
    if (!(await this.#key)?.equals(key)) throw new Error('The keyring has not kept the key.');
    return key;
  }
}

/** Loaded when first needed: its native part is missing on some systems. */
async function loginKeyring(): Promise<KeyringEntry> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Without this it falls back to the kernel's keyring, which forgets at every restart.
  return new AsyncEntry('sorvane', 'seal-key', { linux: { store: 'secret-service' } });
}
