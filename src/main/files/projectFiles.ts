import { access, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { OpenedProject } from '#shared/types/media';
import type { Program } from '../program';
import { InOrder } from './inOrder';
import { writeWholeFile } from './partFile';
import { RecentProjects } from './recentProjects';

const PROJECT_FILTERS = [{ name: 'Velloc Project', extensions: ['velloc.json', 'json'] }];
const SAVE_FILTERS = [{ name: 'Velloc Project', extensions: ['velloc.json'] }];

export function registerProjectIpc({ bridge, desktop, dataFolder }: Program): void {
  const recent = new RecentProjects(dataFolder);
  const saves = new InOrder();

  async function open(path: string): Promise<OpenedProject> {
    const project: unknown = JSON.parse(await readFile(path, 'utf8'));
    await recent.addRecentProject(path);
    return { path, project };
  }

  bridge.install({
    saveProject: async ({ window }, project, existingPath, saveAs) => {
      const startPath = existingPath || suggestedName(`${project.name}`);
      const target =
        existingPath && !saveAs
          ? existingPath
          : await desktop.dialogs.saveFile({ filters: SAVE_FILTERS, startPath }, window);
      if (!target) return null;
      await saves.run(async () => {
        // When a disk is gone, a folder made in its place would take the project unseen.
        await access(dirname(target));
        await writeWholeFile(target, JSON.stringify(project, null, 2));
      });
      await recent.addRecentProject(target);
      return target;
    },
    openProject: async ({ window }) => {
      const path = await desktop.dialogs.openFile({ filters: PROJECT_FILTERS }, window);
      return path ? open(path) : null;
    },
    openProjectPath: (_caller, path) => open(path),
    recentProjects: () => recent.listRecentProjects(),
    recentProjectsClear: () => recent.clearRecentProjects(),
  });
}

/** Without the characters that some system does not take in file names. */
function suggestedName(projectName: string): string {
  return `${projectName.replace(/[\\/:*?"<>|]/g, '-')}.velloc.json`;
}
