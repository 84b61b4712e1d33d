import { removeFile } from '#desktop/host/heldFiles';
import { isRecord } from '#shared/checks';
import { InOrder } from '../files/inOrder';
import { readJsonFile } from '../files/jsonFile';
import { writeWholeFile } from '../files/partFile';
import type { Sealer } from './sealer';

/** A file in the application-data folder that holds texts, some of them secret. */
export interface SecretFileShape<Name extends string> {
  /** In the file's own order; "encrypted" says whether the secrets in it are sealed. */
  readonly members: readonly (Name | 'encrypted')[];
  readonly secrets: readonly Name[];
  /** Without it the file counts as none. */
  readonly required: Name;
  /** Whether the file is written without its secrets where they can't be sealed. */
  readonly keepsTheRest: boolean;
}

export type Texts<Name extends string> = Readonly<Record<Name, string>>;

/**
 * Keeps secrets sealed. Where that can't be done they are held until the program ends, and none is written; a file
 * that has them in clear from before is used, and sealed as soon as that can be done.
 */
export class SecretFile<Name extends string> {
  readonly #path: string;
  readonly #shape: SecretFileShape<Name>;
  readonly #sealer: Sealer;
  readonly #turns = new InOrder();
  #held: Texts<Name> | null = null;

  constructor(path: string, shape: SecretFileShape<Name>, sealer: Sealer) {
    this.#path = path;
    this.#shape = shape;
    this.#sealer = sealer;
  }

  /** A secret that can't be opened reads as empty. */
  read(): Promise<Texts<Name> | null> {
    return this.#turns.run(async () => {
      if (this.#held) return this.#held;
      const stored = await this.#stored();
      if (!stored) return null;
      const { isSealed, texts } = stored;
      if (isSealed) return this.#withSecrets(texts, (secret) => this.#sealer.open(secret));
      const hasSecrets = this.#shape.secrets.some((name) => texts[name] !== '');
      // The next start tries again.
      if (hasSecrets && (await this.#sealer.canSeal())) await this.#writeSealed(texts).catch(() => {});
      return texts;
    });
  }

  write(texts: Texts<Name>): Promise<void> {
    return this.#turns.run(async () => {
      if (await this.#writeSealed(texts)) {
        this.#held = null;
        return;
      }
      this.#held = texts;
      if (this.#shape.keepsTheRest) await this.#store(await this.#withSecrets(texts, async () => ''), false);
      // A secret that was replaced does not come back with the next start.
      else if (await this.#holdsOthers(texts)) await removeFile(this.#path);
    });
  }

  remove(): Promise<void> {
    return this.#turns.run(async () => {
      this.#held = null;
      await removeFile(this.#path);
    });
  }

  /** Whether the secrets in use are sealed; without any, whether they would be. */
  isSealed(): Promise<boolean> {
    return this.#turns.run(async () => {
      if (this.#held) return false;
      return (await this.#stored())?.isSealed ?? this.#sealer.canSeal();
    });
  }

  async #stored(): Promise<{ readonly isSealed: boolean; readonly texts: Texts<Name> } | null> {
    const file = await readJsonFile(this.#path);
    const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
    if (!isRecord(file) || !textOf(file[this.#shape.required])) return null;
    const names = this.#shape.members.filter((name) => name !== 'encrypted');
    const texts = Object.fromEntries(names.map((name) => [name, textOf(file[name])])) as Texts<Name>;
    return { isSealed: file.encrypted === true, texts };
  }

  async #holdsOthers(texts: Texts<Name>): Promise<boolean> {
    const stored = await this.#stored();
    return stored !== null && this.#shape.secrets.some((name) => stored.texts[name] !== texts[name]);
  }

  /** False where nothing can be sealed. */
  async #writeSealed(texts: Texts<Name>): Promise<boolean> {
    const sealed = await this.#withSecrets(texts, (secret) => this.#sealer.seal(secret));
    if (this.#shape.secrets.some((name) => sealed[name] === null)) return false;
    await this.#store(sealed as Texts<Name>, true);
    return true;
  }

  /** Empty texts stay as they are. */
  async #withSecrets<Changed extends string | null>(
    texts: Texts<Name>,
    change: (secret: string) => Promise<Changed>,
  ): Promise<Readonly<Record<Name, string | Changed>>> {
    const changed: Record<Name, string | Changed> = { ...texts };
    for (const name of this.#shape.secrets) {
      if (texts[name] !== '') changed[name] = await change(texts[name]);
    }
    return changed;
  }

  async #store(texts: Texts<Name>, encrypted: boolean): Promise<void> {
    const members = this.#shape.members.map((name) => [name, name === 'encrypted' ? encrypted : texts[name]]);
    await writeWholeFile(this.#path, JSON.stringify(Object.fromEntries(members)));
  }
}
