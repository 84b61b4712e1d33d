import { readdir, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { fillFile } from '../files/partFile';

/** What somebody who waits for a render brings along. */
export interface RenderWish {
  /** Says that the render isn't wanted any more. */
  readonly signal?: AbortSignal;
  /** Told how far it has got, 0 to 1. */
  readonly onProgress?: (fraction: number) => void;
  /** Names who goes on using the file: the last one that each got stays while the program runs. */
  readonly holder?: string;
}

export interface RenderRules {
  readonly folder: string;
  /** With its dot. */
  readonly extension: string;
  /** The oldest renders go when all are larger together. The newest stays, however large, and so do those in use. */
  readonly keepBytes: number;
}

/** Fills the file. The signal comes when nobody waits for it any more. */
export type Render = (
  partPath: string,
  signal: AbortSignal,
  tell: (fraction: number) => void,
) => Promise<void>;

interface Job {
  readonly done: Promise<void>;
  readonly wishes: Set<RenderWish>;
  readonly stop: AbortController;
}

/**
 * Sound files that take long to make, kept in a folder under keys of 16 hexadecimal digits. Whoever asks for one that
 * is being made waits for the same job, which is given up when the last of them has left.
 */
export class RenderCache {
  readonly #rules: RenderRules;
  readonly #jobs = new Map<string, Job>();
  /** Keys by holders. */
  readonly #held = new Map<string, string>();

  constructor(rules: RenderRules) {
    this.#rules = rules;
  }

  /** Answers the path of the render, which is made when it isn't there. Without a holder it stays by itself. */
  async get(key: string, render: Render, wish: RenderWish = {}): Promise<string> {
    wish.signal?.throwIfAborted();
    const job = this.#jobs.get(key) ?? this.#start(key, render);
    await this.#join(key, job, wish);
    this.#held.set(wish.holder ?? key, key);
    return this.pathOf(key);
  }

  /** Where a render lies, or with another ending what belongs to it and goes with it. */
  pathOf(key: string, extension = this.#rules.extension): string {
    return join(this.#rules.folder, key + extension);
  }

  #start(key: string, render: Render): Job {
    const wishes = new Set<RenderWish>();
    const stop = new AbortController();
    const done = this.#make(key, render, stop.signal, (fraction) => {
      for (const { onProgress } of wishes) onProgress?.(fraction);
    });
    const job = { done, wishes, stop };
    this.#jobs.set(key, job);
    const end = () => this.#forget(key, job);
    done.then(end, end);
    return job;
  }

  async #make(
    key: string,
    render: Render,
    signal: AbortSignal,
    tell: (fraction: number) => void,
  ): Promise<void> {
    const path = this.pathOf(key);
    const now = new Date();
    // What was used a moment ago counts as new.
    const isThere = await utimes(path, now, now).then(
      () => true,
      () => false,
    );
    if (isThere) return;
    await fillFile(path, (partPath) => render(partPath, signal, tell));
    void this.#prune().catch(() => {});
  }

  #join(key: string, job: Job, wish: RenderWish): Promise<void> {
    job.wishes.add(wish);
    return new Promise((resolve, reject) => {
      const leave = () => {
        job.wishes.delete(wish);
        reject(wish.signal?.reason);
        if (job.wishes.size > 0) return;
        this.#forget(key, job);
        job.stop.abort(wish.signal?.reason);
      };
      wish.signal?.addEventListener('abort', leave, { once: true });
      job.done.then(resolve, reject).finally(() => wish.signal?.removeEventListener('abort', leave));
    });
  }

  /** Leaves another job alone that has taken this one's place. */
  #forget(key: string, job: Job): void {
    if (this.#jobs.get(key) === job) this.#jobs.delete(key);
  }

  async #prune(): Promise<void> {
    const { folder, extension, keepBytes } = this.#rules;
    const names = (await readdir(folder)).filter((name) => /^[0-9a-f]{16}\./.test(name));
    const renders = await Promise.all(
      names
        .filter((name) => name.slice(16) === extension)
        .map(async (name) => ({ key: name.slice(0, 16), stats: await stat(join(folder, name)) })),
    );
    renders.sort((a, b) => b.stats.mtimeMs - a.stats.mtimeMs);
    const used = new Set([...this.#jobs.keys(), ...this.#held.values()]);
    let bytes = 0;
    for (const [newer, { key, stats }] of renders.entries()) {
      bytes += stats.size;
      if (newer === 0 || bytes <= keepBytes || used.has(key)) continue;
      for (const name of names) if (name.startsWith(`${key}.`)) await removeQuietly(join(folder, name));
    }
  }
}
