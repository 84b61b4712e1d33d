interface Entry<Value> {
  value: Value | null;
  ready: Promise<Value | null>;
  /** Shown only until it has been loaded anew. */
  isOutdated: boolean;
}

/** Things loaded once for each key and kept, like a failure, until they are renewed. */
export class LoadingCache<Value> {
  readonly #entries = new Map<string, Entry<Value>>();
  readonly #listeners: (() => void)[] = [];
  readonly #onFailed: (key: string, error: unknown) => void;

  constructor(onFailed: (key: string, error: unknown) => void) {
    this.#onFailed = onFailed;
  }

  /** What is there by now; the first question for a key starts its load. */
  get(key: string, load: () => Promise<Value>): Value | null {
    return this.#entry(key, load).value;
  }

  /** Answers once it is there, or with null when it could not be loaded. */
  ready(key: string, load: () => Promise<Value>): Promise<Value | null> {
    return this.#entry(key, load).ready;
  }

  /** Hears of everything that arrives. */
  onLoaded(listener: () => void): void {
    this.#listeners.push(listener);
  }

  forget(key: string): void {
    this.#entries.delete(key);
  }

  /** The next question loads it again; until that is done, what was there stays. */
  renew(key: string): void {
    const entry = this.#entries.get(key);
    if (entry) entry.isOutdated = true;
  }

  #entry(key: string, load: () => Promise<Value>): Entry<Value> {
    const known = this.#entries.get(key);
    if (known && !known.isOutdated) return known;
    const entry: Entry<Value> = {
      value: known?.value ?? null,
      ready: Promise.resolve(null),
      isOutdated: false,
    };
    this.#entries.set(key, entry);
    entry.ready = this.#load(key, entry, load);
    return entry;
  }

  async #load(key: string, entry: Entry<Value>, load: () => Promise<Value>): Promise<Value | null> {
    try {
      entry.value = await load();
    } catch (error) {
      entry.value = null;
      this.#onFailed(key, error);
      return null;
    }
    for (const listener of this.#listeners) listener();
    return entry.value;
  }
}
