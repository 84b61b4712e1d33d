import { fileNameOf } from '#shared/paths';
import { readProject } from '#shared/project/readProject';
import type { RecoveryCopy } from '#shared/types/media';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { type Answer, ask } from './ask';
import { autosaveNow } from './autosave';
import { leaveProject, tellOpened } from './projectLife';
import { recoveryTimeLabel } from './timeLabel';

/** Asks about the work that runs of the program left behind, the newest first, until one copy is restored. */
export async function offerRecovery(store: ProjectStore): Promise<void> {
  const copies = await ports.main.recoveryList().catch(() => []);
  for (const copy of copies) {
    const answer = await askAbout(copy);
    if (answer === 'cancel') return;
    if (answer === 'save') return restore(store, copy);
    await ports.main.recoveryDiscard(copy.file).catch(() => {});
  }
}

function askAbout({ savedAtMs, projectPath, fileSavedAtMs }: RecoveryCopy): Promise<Answer> {
  const name = projectPath === null ? 'an untitled project' : fileNameOf(projectPath);
  const when = (ms: number) => recoveryTimeLabel(ms, Date.now());
  const age = savedAtMs < (fileSavedAtMs ?? 0) ? 'older' : 'newer';
  const order =
    fileSavedAtMs === undefined ? '' : `It is ${age} than the file, which was saved ${when(fileSavedAtMs)}. `;
  return ask({
    icon: 'project-open',
    question: `Restore unsaved work\nfrom ${when(savedAtMs)}?`,
    info:
      `Sorvane closed before ${name} was saved. Restore brings the edit back as it was then. ${order}` +
      'Discard deletes that copy for good. Cancel asks again next time.',
    destructiveLabel: 'Discard',
    saveLabel: 'Restore',
  });
}

async function restore(store: ProjectStore, { file, project, projectPath }: RecoveryCopy): Promise<void> {
  const { feedback, main } = ports;
  let lostClips: readonly string[];
  try {
    const restored = readProject(project);
    if (!(await leaveProject(store))) return;
    lostClips = restored.lostClips;
    store.loadProject(restored.project, projectPath);
    store.markUnsaved();
    store.notify();
    // Until the work is on disk again, the copy is all there is of it.
    if (await autosaveNow(store)) {
      await main.recoveryDiscard(file);
      // Only now the main process knows which version of the file the work goes on from, and keeps that with it.
      await main.autosaveWrite(store.project, projectPath).catch(() => {});
    }
  } catch (error) {
    feedback.refuse(null, `Restore: ${error}`);
    return;
  }
  feedback.complete(feedback.uiEl('save'), 'fw-pop');
  tellOpened(store, 'Restored the unsaved work. Save it to keep it.', lostClips);
}
