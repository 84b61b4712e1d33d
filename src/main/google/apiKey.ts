import { join } from 'node:path';
import { type ApiKeyState, DEFAULT_NANO_BANANA_MODEL } from '#shared/types/thumbnail';
import type { Sealer } from '../secrets/sealer';
import { SecretFile, type Texts } from '../secrets/secretFile';

/** The user's own key for Google's models, and the name of the one that makes pictures. */
export class GoogleApiKey {
  readonly #file: SecretFile<'key' | 'model'>;

  constructor(dataFolder: string, sealer: Sealer) {
    this.#file = new SecretFile(
      join(dataFolder, 'nanobanana.json'),
      { members: ['key', 'encrypted', 'model'], secrets: ['key'], required: 'key', keepsTheRest: false },
      sealer,
    );
  }

  /** Null when there is no key to ask with. */
  async load(): Promise<Texts<'key' | 'model'> | null> {
    const stored = await this.#file.read();
    return stored?.key ? { key: stored.key, model: stored.model || DEFAULT_NANO_BANANA_MODEL } : null;
  }

  async state(): Promise<ApiKeyState> {
    const stored = await this.#file.read();
    const key = stored?.key ?? '';
    return {
      saved: key !== '',
      last4: key.slice(-4),
      model: stored?.model || DEFAULT_NANO_BANANA_MODEL,
      encrypted: await this.#file.isSealed(),
    };
  }

  /** Without a new key the one that is there keeps its place beside another model. */
  async save(typedKey: string, model: string): Promise<ApiKeyState> {
    const key = typedKey.trim() || (await this.load())?.key;
    if (!key) throw new Error('Type the API key first.');
    await this.#file.write({ key, model: model.trim() || DEFAULT_NANO_BANANA_MODEL });
    return this.state();
  }

  async clear(): Promise<ApiKeyState> {
    await this.#file.remove();
    return this.state();
  }
}
