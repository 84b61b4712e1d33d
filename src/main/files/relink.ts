import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Program } from '../program';
import { exists } from './exists';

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

async function missingPaths(paths: readonly string[]): Promise<string[]> {
  const missing: string[] = [];
  for (const path of paths) if (!(await exists(path))) missing.push(path);
  return missing;
}

/** The files of a folder that bear one of the names, by the name that was asked for. */
export async function findByName(
  folder: string,
  names: readonly string[],
  caseInsensitive = process.platform !== 'linux',
): Promise<Record<string, string>> {
  const fold = (name: string) => (caseInsensitive ? name.toLowerCase() : name);
  const entries = await readdir(folder).catch(() => []);
  const paths = new Map(entries.map((entry) => [fold(entry), join(folder, entry)]));
  return Object.fromEntries(
    names.flatMap((name) => {
      const path = paths.get(fold(name));
      return path === undefined ? [] : [[name, path]];
    }),
  );
}
