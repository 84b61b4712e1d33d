import { fileNameOf, folderOf } from '#shared/paths';
import { refuse } from '../../faywick/fw';
import { ports } from '../../state/ports';
import { fileManager } from '../fileManager';
import { isField, swallow } from '../keyboard';
import { dialogKey, dialogText, openDialog } from './dialogShell';

/** A click that leaves a field has done its work by then. */
const CLICK_MS = 300;

let closeOpen: (() => void) | undefined;

/**
 * Tells that files were written, and what they lack, and offers to show them in the file manager. Its keys would take
 * the letters of whoever is typing, so it waits until the field is left.
 */
export function showExportComplete(paths: readonly string[], note = ''): void {
  const [first] = paths;
  if (first === undefined) return;
  const field = document.activeElement;
  if (isField(field)) {
    const showLater = () => setTimeout(() => showExportComplete(paths, note), CLICK_MS);
    field.addEventListener('blur', showLater, { once: true });
    return;
  }
  closeOpen?.();
  const reveal = () => {
    close();
    ports.main.revealFile(first).catch((error: Error) => refuse(null, `Show in Folder: ${error.message}`));
  };
  const revealKey = dialogKey(`Show in ${fileManager()}`, reveal, 'gateway');
  const okKey = dialogKey('OK', () => close());
  const close = openDialog({
    role: 'dialog',
    tone: 'good',
    icon: 'export-reveal',
    title: 'Export Complete',
    body: [
      dialogText(paths.map(fileNameOf).join('\n'), 'dialog__files'),
      dialogText(folderOf(first), 'dialog__folder'),
      ...(note ? [dialogText(note, 'dialog__note')] : []),
    ],
    keys: [revealKey, okKey],
    defaultKey: revealKey,
    onKey: (event) => {
      event.stopImmediatePropagation();
      const answers = event.key === 'Enter' || event.code === 'Space';
      if (!answers && event.key !== 'Escape') return;
      swallow(event);
      if (answers && document.activeElement !== okKey) reveal();
      else close();
    },
    onPressOutside: () => close(),
  });
  closeOpen = close;
}
