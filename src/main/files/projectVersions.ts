import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import type { ProjectFileChange } from '#shared/types/media';
import { readTextFile } from './textFile';

/**
 * Which content of each project file this run knows, having read or written it. Somebody else's later work is told
 * by its text, since synchronised folders and network disks change the times of files as they like.
 */
export class ProjectVersions {
  readonly #known = new Map<string, string>();

  /** Null for a file that was neither read nor written. */
  known(path: string): string | null {
    return this.#known.get(path) ?? null;
  }

  remember(path: string, version: string): void {
    this.#known.set(path, version);
  }

  /** What has happened to the file since; null when nothing has, or when nothing was known of it. */
  async changeOf(path: string): Promise<ProjectFileChange | null> {
    const known = this.known(path);
    if (known === null) return null;
    const stats = await stat(path).catch(() => null);
    if (!stats) return { kind: 'gone' };
    const text = await readTextFile(path).catch(() => null);
    // Where the file can't be read, saving finds out by itself what is wrong.
    if (text === null || versionOf(text) === known) return null;
    return { kind: 'replaced', savedAtMs: stats.mtimeMs };
  }
}

export function versionOf(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}
