/*
 * Opens and saves projects as JSON text for the window, and tells it when a project's file has
 * changed since. Opening and saving both leave the hash of the text in `projectVersions`, against
 * which `projectFileChange` later compares what is on the disk, and both put the path first among
 * the recent projects. Saves and change checks of one path run through the same queue.
 */
import { dirname } from 'node:path';
import { NO_PROJECT } from '#shared/project/readProject';
import type { OpenedProject } from '#shared/types/media';
import type { Program } from '../program';
import { exists, requireFolder } from './exists';
import { InOrder } from './inOrder';
import { writeWholeFile } from './partFile';
import { versionOf } from './projectVersions';
import { RecentProjects } from './recentProjects';
import { readTextFile } from './textFile';

const PROJECT_FILTERS = [{ name: 'Velloc Project', extensions: ['velloc.json', 'json'] }];
const SAVE_FILTERS = [{ name: 'Velloc Project', extensions: ['velloc.json'] }];

export function registerProjectIpc({ bridge, desktop, dataFolder, projectVersions }: Program): void {
  const recent = new RecentProjects(dataFolder);
  /** By path: a disk that does not answer holds up no other. */
  const orders = new Map<string, InOrder>();

  function inOrder<T>(path: string, job: () => Promise<T>): Promise<T> {
    // The queue stays in the map, since a later job for this path must find the same one to wait
    // its turn.
    const order = orders.get(path) ?? new InOrder();
    orders.set(path, order);
    return order.run(job);
  }

  async function open(path: string): Promise<OpenedProject> {
    if (!(await exists(path))) throw new Error(`There is no file ${path}.`);
    const text = await readTextFile(path);
    const project = parseProject(text);
    // Comes after parsing, so that a file that is no JSON is neither remembered nor listed as
    // recent.
    projectVersions.remember(path, versionOf(text));
    await recent.addRecentProject(path);
    return { path, project };
  }

  async function write(path: string, text: string): Promise<void> {
    await requireFolder(dirname(path));
    await writeWholeFile(path, text);
    // Only once the file is written: after a failed save the version known before still counts.
    projectVersions.remember(path, versionOf(text));
  }

  bridge.install({
    saveProject: async ({ window }, project, existingPath, saveAs) => {
      // An empty path counts as none. With `saveAs` the dialog starts at the present path,
      // otherwise at a name made from the project's.
      const startPath = existingPath || suggestedName(`${project.name}`);
      const target =
        existingPath && !saveAs
          ? existingPath
          : await desktop.dialogs.saveFile({ filters: SAVE_FILTERS, startPath }, window);
      // No file was chosen, so nothing is written and the recent projects stay as they are.
      if (!target) return null;
      await inOrder(target, () => write(target, JSON.stringify(project, null, 2)));
      await recent.addRecentProject(target);
      return target;
    },
    // Amid a save of one's own, the file would seem to be somebody else's.
    projectFileChange: (_caller, path) => inOrder(path, () => projectVersions.changeOf(path)),
    openProject: async ({ window }) => {
      const path = await desktop.dialogs.openFile({ filters: PROJECT_FILTERS }, window);
      return path ? open(path) : null;
    },
    openProjectPath: (_caller, path) => open(path),
    recentProjects: () => recent.listRecentProjects(),
    recentProjectsClear: () => recent.clearRecentProjects(),
  });
}

function parseProject(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(NO_PROJECT);
  }
}

/** Without the characters that some system does not take in file names. */
function suggestedName(projectName: string): string {
  // "Trip 1/2: Rome" gives "Trip 1-2- Rome.velloc.json".
  return `${projectName.replace(/[\\/:*?"<>|]/g, '-')}.velloc.json`;
}
