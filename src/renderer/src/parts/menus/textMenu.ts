import { refuse } from '../../faywick/fw';
import { showContextMenu } from './contextMenu';
import type { MenuItem } from './menuItems';

/** Those that stay when a menu takes the focus: what is typed in a label's place ends with it. */
const FIELDS = 'textarea:read-write, input:read-write:not(.inline-field, .typing)';

/** A right click in text offers what it does everywhere: the browser's own menu is not to be had here. */
export function offerTextMenu(): void {
  window.addEventListener('contextmenu', ({ target, clientX, clientY }) => {
    if (!(target instanceof HTMLElement && target.matches(FIELDS))) return;
    const field = target as HTMLInputElement | HTMLTextAreaElement;
    const item = (label: string, onPick: () => void): MenuItem => ({ icon: null, label, onPick });
    const hasPicked = field.selectionStart !== field.selectionEnd && field.type !== 'password';
    const items = [
      ...(hasPicked
        ? [item('Cut', () => document.execCommand('cut')), item('Copy', () => document.execCommand('copy'))]
        : []),
      item('Paste', () => void paste(field)),
      item('Select All', () => field.select()),
    ];
    showContextMenu(items, { x: clientX, y: clientY });
  });
}

/** As if it was typed, so that Ctrl+Z takes it back. */
async function paste(field: HTMLElement): Promise<void> {
  try {
    document.execCommand('insertText', false, await navigator.clipboard.readText());
  } catch (error) {
    refuse(field, `Paste: ${(error as Error).message}`);
  }
}
