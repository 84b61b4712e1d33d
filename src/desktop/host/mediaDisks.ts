// Media may lie on a disk that sleeps or has gone, which lets whoever asks it wait, perhaps for ever. Each such
// question holds one of the few threads by which Node.js reads and writes all files.

import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout } from 'node:timers/promises';

const THREADS = Number(process.env.UV_THREADPOOL_SIZE) || 4;
/** How many threads may wait for media files. The others are left for saving. */
const MEDIA_THREADS = Math.floor(THREADS / 2);
const FOLDER_THREADS = Math.ceil(MEDIA_THREADS / 8);

/** Lets so many jobs run at once, the oldest first. */
class Places {
  readonly #waiting: (() => void)[] = [];
  #free: number;

  constructor(count: number) {
    this.#free = count;
  }

  async run<T>(job: () => Promise<T>): Promise<T> {
    if (this.#free > 0) this.#free -= 1;
    else await new Promise<void>((start) => this.#waiting.push(start));
    try {
      return await job();
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#free += 1;
    }
  }
}

const media = new Places(MEDIA_THREADS);
const folders = new Map<string, Places>();

/** Asks for something of a media file, in its turn: one folder never holds up the others, nor all media a save. */
export function askDisk<T>(path: string, question: () => Promise<T>): Promise<T> {
  const folder = dirname(path);
  const places = folders.get(folder) ?? new Places(FOLDER_THREADS);
  folders.set(folder, places);
  return places.run(() => media.run(question));
}

/** Null when nothing can be reached under the path. */
export function statsOf(path: string): Promise<Stats | null> {
  return askDisk(path, () => stat(path)).catch(() => null);
}

const PATIENCE_MS = 1500;
/** Until a disk at rest runs again. */
const WAKE_UP_MS = 15_000;

/** "asleep" when the disk takes long to answer. */
export function soon<T>(answer: Promise<T>, patienceMs = PATIENCE_MS): Promise<T | 'asleep'> {
  return Promise.race([answer, setTimeout(patienceMs, 'asleep' as const, { ref: false })]);
}

export function statsSoon(path: string): Promise<Stats | null | 'asleep'> {
  return soon(statsOf(path));
}

/** For what can wait until a disk at rest runs again. */
export function statsInTime(path: string): Promise<Stats | null | 'asleep'> {
  return soon(statsOf(path), WAKE_UP_MS);
}

/** To be called before the disk is asked in a way that would let the whole program wait with it. */
export async function requireAwake(path: string): Promise<void> {
  const folder = await statsInTime(dirname(path));
  if (folder === 'asleep') throw new Error(`The disk of ${path} does not answer.`);
}
