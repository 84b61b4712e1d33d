import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { askDisk, statsInTime } from '#desktop/host/mediaDisks';
import type { Program } from '../program';

/** Finding media files that were moved. */
export function registerRelinkIpc({ bridge, desktop }: Program): void {
  bridge.install({
    mediaMissing: (_caller, paths) => missingPaths(paths),
    mediaLocate: ({ window }, fileName) =>
      desktop.dialogs.openFile(
        {
          title: `Locate ${fileName}`,
          buttonLabel: 'Relink',
          filters: [{ name: fileName, extensions: ['*'] }],
        },
        window,
      ),
    mediaFindByName: (_caller, besidePath, names) => findByName(dirname(besidePath), names),
  });
}

/** Whoever opens or exports a project waits for this: a file whose disk keeps its answer to itself is not missing. */
async function missingPaths(paths: readonly string[]): Promise<string[]> {
  const stats = await Promise.all(paths.map(statsInTime));
  return paths.filter((_, index) => stats[index] === null);
}

/** The files of a folder that bear one of the names, by the name that was asked for. */
export async function findByName(
  folder: string,
  names: readonly string[],
  caseInsensitive = process.platform !== 'linux',
): Promise<Record<string, string>> {
  // A Mac may write "é" as two characters.
  const fold = (name: string) => (caseInsensitive ? name.toLowerCase() : name).normalize();
  const entries = await askDisk(folder, () => readdir(folder)).catch(() => []);
  const paths = new Map(entries.map((entry) => [fold(entry), join(folder, entry)]));
  return Object.fromEntries(
    names.flatMap((name) => {
      const path = paths.get(fold(name));
      return path === undefined ? [] : [[name, path]];
    }),
  );
}
