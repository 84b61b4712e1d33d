// Other programs may put another file under a name while a copy of the first one waits its turn or is made. The copy would
// then hold one file and be kept under the name of the other.

import type { Stats } from 'node:fs';
import { statsOf } from '#desktop/host/mediaDisks';
import { fileNameOf } from '#shared/paths';

export class FileReplaced extends Error {
  constructor(path: string) {
    super(`${fileNameOf(path)} was replaced while it was read.`);
  }
}

/**
 * To be called before a copy of these files gets its name. The answered function, to be called when the copy is done, fails
 * if it may be one of others.
 */
export async function noteFiles(paths: readonly string[]): Promise<() => Promise<void>> {
  const before = await Promise.all(paths.map(statsOf));
  return async () => {
    const now = await Promise.all(paths.map(statsOf));
    for (const [index, path] of paths.entries()) {
      if (isOther(before[index], now[index])) throw new FileReplaced(path);
    }
  };
}

/** Makes something of files, and makes it anew for as long as they are replaced meanwhile. */
export async function anewIfReplaced<T>(make: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await make();
    } catch (error) {
      if (!(error instanceof FileReplaced)) throw error;
    }
  }
}

function isOther(before?: Stats | null, now?: Stats | null): boolean {
  if (!before || !now) return before !== now;
  // Of a recording that goes on its start is wanted, too. The clock of its disk may be a little ahead.
  if (before.ino === now.ino && (now.size > before.size || restMs(now) > 0)) return false;
  // Whatever takes a name or gets it back has another time of change. Some network disks number the same file anew.
  return (['size', 'mtimeMs', 'ctimeMs'] as const).some((mark) => before[mark] !== now[mark]);
}

/** Whoever writes a file seldom pauses for longer. */
const REST_MS = 2000;

/** How long it is until a file has rested. Clocks of other machines may be ahead. */
export function restMs({ mtimeMs }: Stats): number {
  const ageMs = Date.now() - mtimeMs;
  return ageMs < 0 ? 0 : Math.max(0, REST_MS - ageMs);
}
