import { fileNameOf, folderOf } from '#shared/paths';
import { plural } from '#shared/words';
import { dialogKey, dialogText, openDialog } from '../parts/dialogs/dialogShell';
import { swallow } from '../parts/keyboard';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { importPaths } from './importFiles';

/**
 * Offers what was being recorded when an earlier run was cut off, once other questions have been answered. The
 * files stay on the disk either way.
 */
export async function offerLostTakes(store: ProjectStore, otherQuestions: Promise<void>): Promise<void> {
  // Asked at once: from now on a take may be running.
  const paths = await ports.main.captureFinishLost().catch(() => []);
  await otherQuestions;
  if (paths.length === 0) return;
  const what = plural(paths.length, 'recording');
  const names = paths.map(fileNameOf).join(', ');
  const folder = folderOf(paths[0] ?? '');
  const answer = (adds: boolean) => () => {
    close();
    if (adds) void importPaths(store, paths, false);
  };
  const addKey = dialogKey('Add To Media', answer(true), 'gateway');
  const close = openDialog({
    role: 'dialog',
    tone: 'plain',
    icon: 'record-go',
    title: `Add the ${what}\nthat ${paths.length > 1 ? 'were' : 'was'} cut off?`,
    body: [dialogText(`Sorvane closed during a take. What it had recorded is saved in ${folder}: ${names}.`)],
    keys: [dialogKey('Not Now', answer(false)), addKey],
    defaultKey: addKey,
    onKey: (event) => {
      if (event.key !== 'Escape') return;
      swallow(event);
      answer(false)();
    },
  });
}
