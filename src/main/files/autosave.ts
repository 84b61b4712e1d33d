import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { soon, statsSoon } from '#desktop/host/mediaDisks';
import { isRecord } from '#shared/checks';
import type { RecoveryCopy } from '#shared/types/media';
import type { Program } from '../program';
import { exists } from './exists';
import { InOrder } from './inOrder';
import { isAlive, LifeMark } from './lifeMark';
import { fillFile } from './partFile';
import { ProjectVersions, versionOf } from './projectVersions';
import { readTextFile } from './textFile';

const KEEP_LEFTOVERS = 5;

interface AutosaveFile extends Omit<RecoveryCopy, 'file' | 'fileSavedAtMs'> {
  /** The version of the project's file that the work goes on from. */
  readonly fileVersion: string | null;
}

interface Leftover extends AutosaveFile {
  readonly file: string;
}

export function registerAutosaveIpc({ bridge, dataFolder, projectVersions }: Program): void {
  const autosaves = new Autosaves(join(dataFolder, 'autosave'), projectVersions);
  bridge.install({
    autosaveWrite: (_caller, project, projectPath) => autosaves.writeAutosave(project, projectPath),
    autosaveClear: () => autosaves.clearAutosave(),
    recoveryList: () => autosaves.listLeftovers(),
    recoveryDiscard: (_caller, file) => autosaves.discardLeftover(file),
  });
}

function isAutosaveName(name: string): boolean {
  return /^session-\d+-\d+\.json$/.test(name);
}

/**
 * Unsaved work, kept in one file for each run of the program. What a run that ended badly left behind is offered at
 * the next start; the files of other running copies are left alone.
 */
export class Autosaves {
  readonly #folder: string;
  readonly #versions: ProjectVersions;
  #sessionFile = newSessionName();
  #mark = new LifeMark(this.#sessionFile);
  /** A clear that came after a write also ends after it, or the next start would offer what was thrown away. */
  readonly #changes = new InOrder();

  constructor(folder: string, versions = new ProjectVersions()) {
    this.#folder = folder;
    this.#versions = versions;
  }

  writeAutosave(project: unknown, projectPath: string | null): Promise<void> {
    return this.#changes.run(async () => {
      const fileVersion = projectPath && this.#versions.known(projectPath);
      const content: AutosaveFile = { savedAtMs: Date.now(), projectPath, fileVersion, project };
      const path = join(this.#folder, this.#sessionFile);
      await this.#mark.write(this.#markPath(this.#sessionFile));
      await fillFile(path, (part) => writeFile(part, JSON.stringify(content)), `${path}.tmp`);
    });
  }

  clearAutosave(): Promise<void> {
    return this.#changes.run(() => this.#remove(this.#sessionFile));
  }

  /** For a page that has just loaded. The newest first; only these are kept. */
  async listLeftovers(): Promise<RecoveryCopy[]> {
    await this.#changes.run(() => this.#leaveOwn());
    const copies: Leftover[] = [];
    for (const file of await readdir(this.#folder).catch(() => [])) {
      if (!(await this.#isLeftover(file))) continue;
      const text = await readFile(join(this.#folder, file), 'utf8').catch(() => null);
      // What cannot be read now, for a virus scanner holds it, may be the only copy of somebody's work.
      if (text === null) continue;
      const content = parseAutosave(text);
      if (content) copies.push({ file, ...content });
      // The folder may hold files of the user's own with such names.
      else if (text.startsWith('{"savedAtMs":')) await this.#remove(file);
    }
    copies.sort((a, b) => b.savedAtMs - a.savedAtMs);
    for (const { file } of copies.splice(KEEP_LEFTOVERS)) await this.#remove(file);
    return await Promise.all(copies.map((copy) => this.#offer(copy)));
  }

  /** What this run has kept is of a page that crashed and was loaded again: the next write must not replace it. */
  async #leaveOwn(): Promise<void> {
    if (!(await exists(join(this.#folder, this.#sessionFile)))) return;
    await removeQuietly(this.#markPath(this.#sessionFile));
    this.#sessionFile = newSessionName();
    this.#mark = new LifeMark(this.#sessionFile);
  }

  async #offer(copy: Leftover): Promise<RecoveryCopy> {
    const { file, savedAtMs, projectPath, fileVersion, project } = copy;
    const offer = { file, savedAtMs, projectPath, project };
    if (projectPath === null) return offer;
    // Whoever saves the restored work is asked about what was done to the file since.
    if (fileVersion && this.#versions.known(projectPath) === null) {
      this.#versions.remember(projectPath, fileVersion);
    }
    const stats = await statsSoon(projectPath);
    if (stats === null || stats === 'asleep') return offer;

    if (stats.mtimeMs > savedAtMs) {
      const text = await soon(readTextFile(projectPath).catch(() => ''));
      // Its time alone may only tell when it was copied, and a save that was cut off is no later work.
      if (versionOf(text) === fileVersion || !parseRecord(text)) return offer;
    }
    return { ...offer, fileSavedAtMs: stats.mtimeMs };
  }

  async discardLeftover(file: string): Promise<void> {
    if (!(await this.#isLeftover(file))) return;
    const copy = parseAutosave(await readFile(join(this.#folder, file), 'utf8').catch(() => ''));
    // Of several for one project, the one that was restored is the last to go.
    if (copy?.projectPath && copy.fileVersion) this.#versions.remember(copy.projectPath, copy.fileVersion);
    await this.#remove(file);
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

function newSessionName(): string {
  return `session-${Date.now()}-${process.pid}.json`;
}

function parseAutosave(text: string): AutosaveFile | null {
  const content = parseRecord(text);
  if (!content || !isRecord(content.project) || typeof content.savedAtMs !== 'number') return null;
  const { savedAtMs, projectPath, fileVersion, project } = content;
  return {
    savedAtMs,
    projectPath: typeof projectPath === 'string' ? projectPath : null,
    fileVersion: typeof fileVersion === 'string' ? fileVersion : null,
    project,
  };
}

function parseRecord(text: string): Record<string, unknown> | null {
  try {
    const content: unknown = JSON.parse(text);
    return isRecord(content) ? content : null;
  } catch {
    return null;
  }
}
