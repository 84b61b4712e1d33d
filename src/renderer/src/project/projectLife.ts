import { fileNameOf } from '#shared/paths';
import { readProject } from '#shared/project/readProject';
import type { OpenedProject } from '#shared/types/media';
import { createEmptyProject } from '#shared/types/project';
import { plural } from '#shared/words';
import { isOffered } from '../input/dispatcher';
import { readFilesAnew } from '../state/fileChanges';
import { writeDuePictures } from '../state/madePictures';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { ask } from './ask';
import { clearAutosave } from './autosave';
import { checkMissingMedia, refreshMissing } from './missingMedia';
import { inTime, savePlace } from './savePlace';
import { mayLeaveUnfinished } from './unfinishedWork';

/** Whether the current project may be left: nothing is unsaved, or the user saved it or let the changes go. */
export async function leaveProject(store: ProjectStore, agreed = new Set<object>()): Promise<boolean> {
  if (!(await mayLeaveUnfinished(agreed))) return false;
  if (!store.hasUnsavedChanges()) return true;
  const answer = await ask({
    icon: 'project-save',
    question: `Save the changes to\n${projectName(store)}?`,
    info: "Your changes since the last save are lost if you don't save them.",
    destructiveLabel: "Don't Save",
    saveLabel: 'Save',
  });
  if (answer !== 'save') return answer === 'destructive';
  if (!(await saveProject(store))) return false;
  ports.feedback.status(`Saved to ${store.projectPath}`);
  // What was finished while the save dialog was open is in no file yet.
  return leaveProject(store, agreed);
}

export async function newProject(store: ProjectStore): Promise<void> {
  if (!(await leaveProject(store))) return;
  store.loadProject(createEmptyProject('Untitled', store.project.canvas.presetId), null);
  void clearAutosave();
  void checkMissingMedia(store);
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('mediaBin'), 'fw-pop');
  feedback.status(
    isOffered('title.new')
      ? 'New project. Import media, drop files in, or start with a title or storyboard.'
      : 'New project. Import media or drop files in.',
  );
}

export function openProject(store: ProjectStore): Promise<void> {
  return open(store, () => ports.main.openProject());
}

export function openProjectAt(store: ProjectStore, path: string): Promise<void> {
  return open(store, () => ports.main.openProjectPath(path));
}

async function open(store: ProjectStore, read: () => Promise<OpenedProject | null>): Promise<void> {
  if (!(await leaveProject(store))) return;
  const leftState = JSON.stringify(store.project);
  try {
    const opened = await read();
    if (!opened) return;
    const { project, lostClips } = readProject(opened.project);
    // The user agreed to leave the project as it was, not what was done to it while the open dialog was up.
    if (JSON.stringify(store.project) !== leftState && !(await leaveProject(store))) return;
    store.loadProject(project, opened.path);
    void clearAutosave();
    tellOpened(store, `Opened ${opened.path}`, lostClips);
  } catch (error) {
    ports.feedback.refuse(null, `Open: ${error}`);
  }
}

/** Clips that were left out are named; missing files can also be seen in the media bin. */
export function tellOpened(store: ProjectStore, message: string, lostClips: readonly string[]): void {
  void readFilesAnew(store);
  if (lostClips.length === 0) {
    ports.feedback.status(message);
    void checkMissingMedia(store);
    return;
  }
  const lost = plural(lostClips.length, 'damaged clip');
  ports.feedback.refuse(null, `Left out ${lost}: ${[...new Set(lostClips)].join(', ')}. ${message}`);
  void refreshMissing(store);
}

/**
 * Answers whether the current project has been saved. Edits that came while the file was being written stay
 * unsaved; when another project was opened meanwhile, that one is left alone.
 */
export async function saveProject(store: ProjectStore, saveAs = false): Promise<boolean> {
  const { opened, projectPath } = store;
  const { feedback, main } = ports;
  let sentState: string;
  let savedPath: string | null;
  try {
    const place = saveAs || projectPath === null ? 'another file' : await savePlace(projectPath);
    // Words are saved with or without their pictures, which are drawn anew where they are missing.
    if (place !== null) await inTime(writeDuePictures(store)).catch(() => {});
    if (place === null || opened.isClosed) return false;
    sentState = JSON.stringify(store.project);
    const saved = main.saveProject(store.project, projectPath, place === 'another file');
    // Whoever chooses a file takes as long as it takes.
    savedPath = await (place === 'another file' ? saved : inTime(saved));
  } catch (error) {
    const name = saveAs || projectPath === null ? 'the project' : fileNameOf(projectPath);
    feedback.refuse(feedback.uiEl('save'), `Save: could not write ${name}. ${(error as Error).message}`);
    return false;
  }
  if (savedPath === null) return false;
  if (opened.isClosed) {
    feedback.status(`Saved to ${savedPath}`);
    return false;
  }
  store.projectPath = savedPath;
  store.savedState = sentState;
  if (!store.hasUnsavedChanges()) void clearAutosave();
  return true;
}

export function projectName(store: ProjectStore): string {
  return store.projectPath === null ? 'this project' : fileNameOf(store.projectPath);
}
