import { fileNameOf } from '#shared/paths';
import { readProject } from '#shared/project/readProject';
import type { RecoveryCopy } from '#shared/types/media';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { type Answer, ask } from './ask';
import { autosaveNow } from './autosave';
import { checkMissingMedia } from './missingMedia';
import { leaveProject } from './projectLife';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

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

function askAbout({ savedAtMs, projectPath }: RecoveryCopy): Promise<Answer> {
  const name = projectPath === null ? 'an untitled project' : fileNameOf(projectPath);
  return ask({
    icon: 'project-open',
    question: `Restore unsaved work\nfrom ${recoveryTimeLabel(savedAtMs, Date.now())}?`,
    info:
      `Sorvane closed before ${name} was saved. Restore brings the edit back as it was then. ` +
      'Discard deletes that copy for good. Cancel asks again next time.',
    destructiveLabel: 'Discard',
    saveLabel: 'Restore',
  });
}

async function restore(store: ProjectStore, { file, project, projectPath }: RecoveryCopy): Promise<void> {
  const { feedback, main } = ports;
  try {
    const restored = readProject(project);
    if (!(await leaveProject(store))) return;
    store.loadProject(restored, projectPath);
    store.markUnsaved();
    store.notify();
    // Until the work is on disk again, the copy is all there is of it.
    if (await autosaveNow(store)) await main.recoveryDiscard(file);
  } catch (error) {
    feedback.refuse(null, `Restore: ${error}`);
    return;
  }
  feedback.complete(feedback.uiEl('save'), 'fw-pop');
  feedback.status('Restored the unsaved work. Save it to keep it.');
  void checkMissingMedia(store);
}

/** In local time: "today 09:05", "yesterday 23:59", "Nov 27 18:12". */
export function recoveryTimeLabel(savedAtMs: number, nowMs: number): string {
  const saved = new Date(savedAtMs);
  const midnightMs = new Date(nowMs).setHours(0, 0, 0, 0);
  const time = [saved.getHours(), saved.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
  if (savedAtMs >= midnightMs) return `today ${time}`;
  if (savedAtMs >= midnightMs - 24 * 3600 * 1000) return `yesterday ${time}`;
  return `${MONTHS[saved.getMonth()]} ${saved.getDate()} ${time}`;
}
