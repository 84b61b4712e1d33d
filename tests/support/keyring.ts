/*
 * Keeps a keyring's secret in a closure, so that sealers made one after another from the same
 * entry find it again.
 */
import { type KeyringEntry, Sealer } from '#main/secrets/sealer';

/** The login's keyring, which outlives the program. */
export function aKeyring(): KeyringEntry {
  let secret: Uint8Array | null = null;
  return {
    getSecret: async () => secret,
    setSecret: async (kept) => {
      secret = kept;
    },
  };
}

/**
 * Null makes the sealer's lookup reject.
 */
export function sealerOf(keyring: KeyringEntry | null): Sealer {
  return new Sealer(async () => keyring ?? Promise.reject(new Error('no keyring')));
}
