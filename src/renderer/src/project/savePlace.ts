import { fileNameOf, folderOf } from '#shared/paths';
import type { ProjectFileChange } from '#shared/types/media';
import { ports } from '../state/ports';
import { type Answer, ask } from './ask';
import { recoveryTimeLabel } from './timeLabel';

/** A disk at rest runs again sooner. */
const DISK_LIMIT_MS = 10_000;

/** Fails when a disk keeps its answer to itself. */
export async function inTime<T>(answer: Promise<T>): Promise<T> {
  const isLate = ports.wait(DISK_LIMIT_MS).then(() => {
    throw new Error('Its disk does not answer. Save As puts your work on another one.');
  });
  return Promise.race([answer, isLate]);
}

/** Where a project goes that has a file: asks when that is no longer as this window knows it. Null is nowhere. */
export async function savePlace(path: string): Promise<'same file' | 'another file' | null> {
  const change = await inTime(ports.main.projectFileChange(path));
  if (!change) return 'same file';
  const answer = await askAbout(path, change);
  if (answer === 'cancel') return null;
  return answer === 'save' ? 'another file' : 'same file';
}

function askAbout(path: string, change: ProjectFileChange): Promise<Answer> {
  const name = fileNameOf(path);
  const keys = { icon: 'project-save', saveLabel: 'Save As' };
  if (change.kind === 'gone') {
    return ask({
      ...keys,
      question: `${name} is gone.\nSave it there again?`,
      info:
        'Was its disk unplugged? Then cancel, plug it in and save again. A file that is written now to ' +
        `${folderOf(path)} would vanish when the disk returns.`,
      destructiveLabel: 'Save There',
    });
  }
  return ask({
    ...keys,
    question: `Replace the later work in\n${name}?`,
    info:
      `The file was changed ${recoveryTimeLabel(change.savedAtMs, Date.now())}, after you opened or saved it here: ` +
      'by another copy of Sorvane, or by a synchronised folder. Replace loses that work. Save As keeps both.',
    destructiveLabel: 'Replace',
  });
}
