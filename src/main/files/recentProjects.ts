import { join } from 'node:path';
import { statsSoon } from '#desktop/host/mediaDisks';
import { samePath } from '#shared/paths';
import { InOrder } from './inOrder';
import { readJsonFile } from './jsonFile';
import { writeWholeFile } from './partFile';

const RECENT_MAX = 10;

/** The list with a path put first, in place of any other spelling of it. */
export function withRecent(
  list: readonly string[],
  path: string,
  caseInsensitive: boolean,
  max: number,
): string[] {
  return [path, ...list.filter((one) => !samePath(one, path, caseInsensitive))].slice(0, max);
}

/** The project files that were last saved or opened, newest first. */
export class RecentProjects {
  readonly #file: string;
  readonly #changes = new InOrder();

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'recent-projects.json');
  }

  addRecentProject(path: string): Promise<void> {
    return this.#changes.run(async () =>
      this.#write(withRecent(await this.#read(), path, process.platform === 'win32', RECENT_MAX)),
    );
  }

  /** Without those that are gone; they keep their places, for they may lie on a disk that comes back. */
  async listRecentProjects(): Promise<string[]> {
    const paths = await this.#read();
    const stats = await Promise.all(paths.map(statsSoon));
    return paths.filter((_, index) => stats[index] !== null);
  }

  clearRecentProjects(): Promise<void> {
    return this.#changes.run(() => this.#write([]));
  }

  async #read(): Promise<string[]> {
    const list = await readJsonFile(this.#file);
    return Array.isArray(list) ? list.filter((path) => typeof path === 'string') : [];
  }

  async #write(list: readonly string[]): Promise<void> {
    await writeWholeFile(this.#file, JSON.stringify(list, null, 2)).catch((error) =>
      console.error('Recent projects: could not write', error),
    );
  }
}
