import { isAbsolute, join, relative } from 'node:path';
import { isRecord } from '#shared/checks';
import type { FxPlugin, PluginScan } from '#shared/types/fx';
import { readJsonFile } from '../files/jsonFile';
import { writeWholeFile } from '../files/partFile';
import { findPluginHost } from './hostProgram';
import { changedAtMs, findModules, PluginFolders } from './pluginFolders';
import { scanModule } from './scanModule';

const SCANS_AT_ONCE = 2;

interface ScannedModule {
  readonly mtimeMs: number;
  readonly plugins: readonly FxPlugin[];
  /** Why the scan failed; else empty. */
  readonly why: string;
}

type Modules = Readonly<Record<string, ScannedModule>>;

/** The plug-ins of this computer. What a module holds is remembered until the module changes. */
export class PluginList {
  readonly #folders: PluginFolders;
  readonly #file: string;
  #underWay: Promise<PluginScan> | null = null;
  #hasNewFolder = false;

  constructor(dataFolder: string) {
    this.#folders = new PluginFolders(dataFolder);
    this.#file = join(dataFolder, 'vst3-plugins.json');
  }

  /** `rescan` asks every module anew. Whoever comes while a scan runs gets its answer. */
  scan(rescan: boolean): Promise<PluginScan> {
    this.#underWay ??= this.#scanAll(rescan).finally(() => {
      this.#underWay = null;
    });
    return this.#underWay;
  }

  /** The folder is searched by the next scan, and by one that runs already. */
  async addFolder(folder: string): Promise<void> {
    await this.#folders.add(folder);
    this.#hasNewFolder = true;
  }

  /**
   * Fails for a plug-in that the user's own scan has not found: a project may come from anybody, and a plug-in is a
   * program that may do anything.
   */
  async requireInstalled({ modulePath, classId, name }: FxPlugin): Promise<void> {
    const known = await this.#read();
    const modules = Object.keys(known).length > 0 ? known : await this.scan(false).then(() => this.#read());
    const isListed =
      Object.hasOwn(modules, modulePath) &&
      modules[modulePath]?.plugins.some((plugin) => plugin.classId === classId);
    const folders = await this.#folders.all();
    const isAllowed = isListed && folders.some((folder) => isInside(modulePath, folder));
    // It may have gone since the scan.
    if (isAllowed && (await changedAtMs(modulePath)) !== null) return;
    throw new Error(`${name} is not installed here. If it should be, press Rescan Plug-ins.`);
  }

  async #scanAll(rescan: boolean): Promise<PluginScan> {
    this.#hasNewFolder = false;
    const scan = await this.#scan(rescan);
    return this.#hasNewFolder ? await this.#scanAll(false) : scan;
  }

  async #scan(rescan: boolean): Promise<PluginScan> {
    const folders = await this.#folders.all();
    try {
      await findPluginHost();
    } catch (error) {
      return { hostReady: false, why: (error as Error).message, plugins: [], failed: [], folders };
    }
    const paths = await findModules(folders);
    const known = rescan ? {} : await this.#read();
    const modules = await scanModules(paths, known);
    await writeWholeFile(this.#file, JSON.stringify(modules)).catch((error) =>
      console.error('Plug-ins: could not write the list', error),
    );
    const plugins = Object.values(modules).flatMap((module) => module.plugins);
    return {
      hostReady: true,
      why: plugins.length > 0 ? '' : `No VST3 effects found in ${folders.join(', ')}.`,
      plugins: plugins.sort((a, b) => a.name.localeCompare(b.name)),
      failed: Object.entries(modules).flatMap(([modulePath, { why }]) => (why ? { modulePath, why } : [])),
      folders,
    };
  }

  async #read(): Promise<Modules> {
    const modules = await readJsonFile(this.#file);
    return isRecord(modules) ? (modules as Modules) : {};
  }
}

async function scanModules(paths: readonly string[], known: Modules): Promise<Modules> {
  const modules: Record<string, ScannedModule> = {};
  const left = [...paths];
  const work = async () => {
    for (let path = left.shift(); path !== undefined; path = left.shift()) {
      const mtimeMs = await changedAtMs(path);
      if (mtimeMs === null) continue;
      const before = Object.hasOwn(known, path) ? known[path] : undefined;
      modules[path] = before?.mtimeMs === mtimeMs ? before : { mtimeMs, ...(await scanModule(path)) };
    }
  };
  await Promise.all(Array.from({ length: SCANS_AT_ONCE }, work));
  return modules;
}

function isInside(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way !== '' && !way.startsWith('..') && !isAbsolute(way);
}
