import type { ThumbnailLogEntry } from '#shared/types/thumbnail';

const MAX_ENTRIES = 300;

/** What was sent to the image model and what came back: the newest entries, for whoever looks into a failure. */
export class ThumbnailLog {
  readonly #tell: (entry: ThumbnailLogEntry) => void;
  #entries: ThumbnailLogEntry[] = [];
  #lastId = 0;

  constructor(tell: (entry: ThumbnailLogEntry) => void) {
    this.#tell = tell;
  }

  /** Oldest first. */
  get entries(): ThumbnailLogEntry[] {
    return [...this.#entries];
  }

  add(level: ThumbnailLogEntry['level'], text: string): void {
    this.#lastId += 1;
    const entry = { id: this.#lastId, timeMs: Date.now(), level, text };
    this.#entries = [...this.#entries, entry].slice(-MAX_ENTRIES);
    this.#tell(entry);
  }

  clear(): void {
    this.#entries = [];
  }
}
