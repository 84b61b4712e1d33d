import type { Project } from '#shared/types/project';
import { withoutFullStop } from '#shared/words';
import { logError } from '../state/log';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { withUnfinished } from './unfinishedWork';

const AUTOSAVE_MS = 60_000;

export interface AutosaveState {
  readonly unsaved: boolean;
  readonly snapshot: string;
  /** Empty when there is no autosave of this run. */
  readonly lastWritten: string;
}

/** What was written last, or what the user let go, which is not to be written either. */
let lastWritten = '';
let isBusy = false;
let clearCount = 0;
/** The user knows that nothing is autosaved at present. */
let hasTold = false;

export function autosaveStep({ unsaved, snapshot, lastWritten }: AutosaveState): 'write' | 'clear' | 'none' {
  if (unsaved) return snapshot === lastWritten ? 'none' : 'write';
  return lastWritten === '' ? 'none' : 'clear';
}

/** Answers whether the project, as it was when asked, is safe on disk. */
export async function autosaveNow(store: ProjectStore): Promise<boolean> {
  if (isBusy) return false;
  isBusy = true;
  try {
    const { projectPath } = store;
    const project = withUnfinished(store.project);
    const unsaved = project !== store.project || store.hasUnsavedChanges();
    const snapshot = snapshotOf(project, projectPath);
    const step = autosaveStep({ unsaved, snapshot, lastWritten });
    const clearsBefore = clearCount;
    if (step === 'write') await ports.main.autosaveWrite(project, projectPath);
    if (step === 'clear') await ports.main.autosaveClear();
    if (step === 'write') tellMended();
    // A clear that came meanwhile took the file away again.
    if (step !== 'none' && clearCount === clearsBefore) lastWritten = step === 'write' ? snapshot : '';
    return clearCount === clearsBefore;
  } catch (error) {
    logError('Autosave failed', error);
    tellOnce((error as Error).message);
    return false;
  } finally {
    isBusy = false;
  }
}

export function startAutosave(store: ProjectStore): void {
  setInterval(() => {
    if (isBusy) tellOnce('its disk does not answer');
    void autosaveNow(store);
  }, AUTOSAVE_MS);
  // Whoever logs out leaves the window first. The system then ends the page without a word.
  window.addEventListener('blur', () => void autosaveNow(store));
}

function tellMended(): void {
  if (hasTold) ports.feedback.status('Autosave works again.');
  hasTold = false;
}

function tellOnce(why: string): void {
  if (hasTold) return;
  hasTold = true;
  ports.feedback.refuse(
    null,
    `Autosave: unsaved work is not kept safe at present (${withoutFullStop(why)}). Save the project yourself until this is mended.`,
  );
}

/** The unsaved work is saved, or the user let it go. */
export async function clearAutosave(): Promise<void> {
  lastWritten = '';
  clearCount += 1;
  try {
    await ports.main.autosaveClear();
  } catch (error) {
    logError('Autosave clear failed', error);
  }
}

/**
 * The window is about to close, and may lose the focus once more before it does. Should it stay open after all, further
 * work is kept again.
 */
export function letWorkGo(store: ProjectStore): Promise<void> {
  const cleared = clearAutosave();
  lastWritten = snapshotOf(withUnfinished(store.project), store.projectPath);
  return cleared;
}

/** With its path: a project that moved is written anew. */
function snapshotOf(project: Project, projectPath: string | null): string {
  return `${projectPath ?? ''}\n${JSON.stringify(project)}`;
}
