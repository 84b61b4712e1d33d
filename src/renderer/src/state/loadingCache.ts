interface Entry<Value> {
  value: Value | null;
  readonly ready: Promise<Value | null>;
}

/** Things loaded once for each key and kept, like a failure, for the life of the window. */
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

  #entry(key: string, load: () => Promise<Value>): Entry<Value> {
    let entry = this.#entries.get(key);
    if (!entry) {
      entry = { value: null, ready: this.#load(key, load) };
      this.#entries.set(key, entry);
    }
    return entry;
  }

  async #load(key: string, load: () => Promise<Value>): Promise<Value | null> {
    let value: Value;
    try {
      value = await load();
    } catch (error) {
      this.#onFailed(key, error);
      return null;
    }
    const entry = this.#entries.get(key);
    if (entry) entry.value = value;
    for (const listener of this.#listeners) listener();
    return value;
  }
}
