import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { askDisk, statsOf } from '#desktop/host/mediaDisks';
import { isRecord } from '#shared/checks';
import { samePath } from '#shared/paths';
import { readJsonFile } from '../files/jsonFile';
import { writeWholeFile } from '../files/partFile';

const MAX_DEPTH = 4;

function standardFolders(): string[] {
  if (process.platform === 'win32') {
    const { CommonProgramFiles = 'C:\\Program Files\\Common Files', LOCALAPPDATA } = process.env;
    const own = LOCALAPPDATA ? [join(LOCALAPPDATA, 'Programs', 'Common', 'VST3')] : [];
    return [join(CommonProgramFiles, 'VST3'), ...own];
  }
  if (process.platform === 'darwin') {
    return ['/Library/Audio/Plug-Ins/VST3', join(homedir(), 'Library/Audio/Plug-Ins/VST3')];
  }
  return [join(homedir(), '.vst3'), '/usr/lib/vst3', '/usr/local/lib/vst3'];
}

/** Where plug-ins are looked for: the system's usual places, then those that the user has added. */
export class PluginFolders {
  readonly #file: string;

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'vst3-folders.json');
  }

  async all(): Promise<string[]> {
    return [...standardFolders(), ...(await this.#own())];
  }

  async add(folder: string): Promise<void> {
    const own = await this.#own();
    if (own.some((one) => samePath(one, folder, true))) return;
    await writeWholeFile(this.#file, JSON.stringify({ folders: [...own, folder] }, null, 2));
  }

  async #own(): Promise<string[]> {
    const file = await readJsonFile(this.#file);
    const folders: unknown = isRecord(file) && file.folders;
    return Array.isArray(folders) ? folders.filter((folder) => typeof folder === 'string') : [];
  }
}

/** The paths of all modules in these folders. Folders that can't be read count as empty. */
export async function findModules(folders: readonly string[]): Promise<string[]> {
  const found = await Promise.all(folders.map((folder) => modulesIn(folder, 0)));
  return [...new Set(found.flat())].sort((a, b) => a.localeCompare(b));
}

async function modulesIn(folder: string, depth: number): Promise<string[]> {
  const entries = await askDisk(folder, () => readdir(folder, { withFileTypes: true })).catch(() => []);
  const found = entries.map((entry) => {
    const path = join(folder, entry.name);
    if (/.\.vst3$/i.test(entry.name)) return [path];
    return entry.isDirectory() && depth < MAX_DEPTH ? modulesIn(path, depth + 1) : [];
  });
  return (await Promise.all(found)).flat();
}

/**
 * When a module was last changed, in milliseconds; null for one that is gone. Most are folders, whose own time stays when
 * an update replaces the code in "Contents/<system>".
 */
export async function changedAtMs(modulePath: string): Promise<number | null> {
  const module = await statsOf(modulePath);
  if (!module) return null;
  const parts = module.isDirectory() ? await codeIn(join(modulePath, 'Contents')) : [];
  const times = await Promise.all(parts.map(async (part) => (await statsOf(part))?.mtimeMs ?? 0));
  return Math.max(module.mtimeMs, ...times);
}

/** The folders for each system and what lies in them. Presets and the like are many, and don't count. */
async function codeIn(contents: string): Promise<string[]> {
  const names = await askDisk(contents, () => readdir(contents)).catch(() => []);
  const folders = names.filter((name) => name !== 'Resources').map((name) => join(contents, name));
  const inside = await Promise.all(
    folders.map(async (folder) => {
      const files = await askDisk(folder, () => readdir(folder)).catch(() => []);
      return files.map((file) => join(folder, file));
    }),
  );
  return [...folders, ...inside.flat()];
}
