/*
 * Gives the page the text of a .cube look, either from a file the user picks or from a path it
 * already has. Neither call parses the text.
 */
import { fileNameOf, splitExt } from '#shared/paths';
import type { Program } from '../program';
import { readCubeText } from './lutFile';

const LUT_FILTERS = [
  { name: 'Cube LUT', extensions: ['cube'] },
  { name: 'All files', extensions: ['*'] },
];

export function registerGradeIpc({ bridge, desktop }: Program): void {
  bridge.install({
    gradePickLut: async ({ window }) => {
      const path = await desktop.dialogs.openFile({ title: 'Look LUT', filters: LUT_FILTERS }, window);
      if (!path) return null;
      try {
        return { path, name: splitExt(fileNameOf(path)).base, text: await readCubeText(path) };
      } catch (error) {
        return { error: (error as Error).message };
      }
    },
    // Any failure becomes null here, without the reason that picking gives.
    gradeReadLut: (_caller, path) => readCubeText(path).catch(() => null),
  });
}
