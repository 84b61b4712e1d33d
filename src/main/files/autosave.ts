import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord } from '#shared/checks';
import type { RecoveryCopy } from '#shared/types/media';
import type { Program } from '../program';
import { InOrder } from './inOrder';
import { isAlive, LifeMark } from './lifeMark';
import { fillFile } from './partFile';
import { removeQuietly } from './removal';

const KEEP_LEFTOVERS = 5;

type AutosaveFile = Omit<RecoveryCopy, 'file'>;

export function registerAutosaveIpc({ bridge, dataFolder }: Program): void {
  const autosaves = new Autosaves(join(dataFolder, 'autosave'));
  bridge.install({
    autosaveWrite: (_caller, project, projectPath) => autosaves.writeAutosave(project, projectPath),
    autosaveClear: () => autosaves.clearAutosave(),
    recoveryList: () => autosaves.listLeftovers(),
    recoveryDiscard: (_caller, file) => autosaves.discardLeftover(file),
  });
}

export function isAutosaveName(name: string): boolean {
  return /^session-\d+-\d+\.json$/.test(name);
}

/**
 * Unsaved work, kept in one file for each run of the program. What a run that ended badly left behind is offered at
 * the next start; the files of other running copies are left alone.
 */
export class Autosaves {
  readonly #folder: string;
  readonly #sessionFile = `session-${Date.now()}-${process.pid}.json`;
  readonly #mark = new LifeMark(this.#sessionFile);
  /** A clear that came after a write also ends after it, or the next start would offer what was thrown away. */
  readonly #changes = new InOrder();

  constructor(folder: string) {
    this.#folder = folder;
  }

  writeAutosave(project: unknown, projectPath: string | null): Promise<void> {
    return this.#changes.run(async () => {
      const content: AutosaveFile = { savedAtMs: Date.now(), projectPath, project };
      const path = join(this.#folder, this.#sessionFile);
      await this.#mark.write(this.#markPath(this.#sessionFile));
      await fillFile(path, (part) => writeFile(part, JSON.stringify(content)), `${path}.tmp`);
    });
  }

  clearAutosave(): Promise<void> {
    return this.#changes.run(() => this.#remove(this.#sessionFile));
  }

  /** The newest first. Those beyond the limit are removed. */
  async listLeftovers(): Promise<RecoveryCopy[]> {
    const copies: RecoveryCopy[] = [];
    for (const file of await readdir(this.#folder).catch(() => [])) {
      if (!(await this.#isLeftover(file))) continue;
      const text = await readFile(join(this.#folder, file), 'utf8').catch(() => null);
      // What cannot be read now, for a virus scanner holds it, may be the only copy of somebody's work.
      if (text === null) continue;
      const content = parseAutosave(text);
      if (content) copies.push({ file, ...content });
      else await this.#remove(file);
    }
    copies.sort((a, b) => b.savedAtMs - a.savedAtMs);
    for (const { file } of copies.slice(KEEP_LEFTOVERS)) await this.#remove(file);
    return copies.slice(0, KEEP_LEFTOVERS);
  }

  async discardLeftover(file: string): Promise<void> {
    if (await this.#isLeftover(file)) await this.#remove(file);
  }

  async #isLeftover(file: string): Promise<boolean> {
    if (!isAutosaveName(file) || file === this.#sessionFile) return false;
    return !(await isAlive(this.#markPath(file), file));
  }

  #markPath(file: string): string {
    return join(this.#folder, file.replace(/json$/, 'live'));
  }

  /** The mark goes last: without it the file would pass for a leftover. */
  async #remove(file: string): Promise<void> {
    await removeQuietly(join(this.#folder, file));
    await removeQuietly(this.#markPath(file));
  }
}

function parseAutosave(text: string): AutosaveFile | null {
  try {
    const content: unknown = JSON.parse(text);
    if (!isRecord(content) || !isRecord(content.project) || typeof content.savedAtMs !== 'number')
      return null;
    const { savedAtMs, projectPath, project } = content;
    return { savedAtMs, projectPath: typeof projectPath === 'string' ? projectPath : null, project };
  } catch {
    return null;
  }
}
