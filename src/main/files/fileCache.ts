import { readFile } from 'node:fs/promises';
import { findCopy } from './copyFolder';
import { writeWholeFile } from './partFile';
import { anewIfReplaced, noteFiles } from './replaced';

/** One job for each key at a time: who asks while it is under way gets the same answer, or the same failure. */
export class SharedJobs<T> {
  readonly #underWay = new Map<string, Promise<T>>();

  run(key: string, job: () => Promise<T>): Promise<T> {
    const shared = this.#underWay.get(key) ?? job().finally(() => this.#underWay.delete(key));
    this.#underWay.set(key, shared);
    return shared;
  }
}

export interface CacheRules<T> {
  /** Where the answer for a file is kept. */
  readonly placeOf: (path: string) => Promise<string>;
  /** Fails, or answers undefined, when what is kept cannot be used. */
  readonly read: (kept: Buffer) => T | undefined;
  readonly write: (answer: T) => string | Uint8Array;
  /** What the console says, before the error, when an answer could not be kept. */
  readonly notKept: string;
}

/** Answers that take long to work out from a file, worked out once and kept on the disk. */
export class FileCache<T> {
  readonly #rules: CacheRules<T>;
  readonly #jobs = new SharedJobs<T>();

  constructor(rules: CacheRules<T>) {
    this.#rules = rules;
  }

  /** `make` is also told where the answer will be kept. */
  get(path: string, make: (place: string) => Promise<T>): Promise<T> {
    return anewIfReplaced(async () => {
      const requireSame = await noteFiles([path]);
      // A file that changes while it is read has another place, and a job of its own.
      const place = await this.#rules.placeOf(path);
      return await this.#jobs.run(place, async () => {
        const kept = await this.#kept(place);
        if (kept !== undefined) return kept;
        const answer = await make(place);
        await requireSame();
        await writeWholeFile(place, this.#rules.write(answer)).catch((error) =>
          console.error(this.#rules.notKept, error),
        );
        return answer;
      });
    });
  }

  async #kept(place: string): Promise<T | undefined> {
    try {
      const answer = this.#rules.read(await readFile(place));
      await findCopy(place);
      return answer;
    } catch {
      return undefined;
    }
  }
}
