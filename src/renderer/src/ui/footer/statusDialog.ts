/*
 * Opens one message in a dialog with a Copy and an OK key; a refusal gets an alert's role, tone
 * and title.
 */
import { fw } from '../../faywick/fw';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';

let closeOpen: (() => void) | undefined;

/** Shows a message of the status line in full, to be read and copied. */
export function showStatusDialog(message: string, isRefusal: boolean): void {
  // A module variable keeps the last dialog's closer, so a new message takes the old one's place.
  closeOpen?.();
  const copyKey = dialogKey('Copy', () => void copy(message, copyKey));
  // `close` is set by the statement below; the arrow reads it at the press.
  const okKey = dialogKey('OK', () => close());
  const close = openDialog({
    surface: 'status',
    role: isRefusal ? 'alertdialog' : 'dialog',
    tone: isRefusal ? 'danger' : 'plain',
    icon: isRefusal ? 'status-error' : 'status-note',
    title: isRefusal ? 'Could Not Do That' : 'Message',
    body: [dialogText(message, 'dialog__message')],
    keys: [copyKey, okKey],
    defaultKey: okKey,
    onKey: (event) => {
      if (event.key === 'Escape' || event.key === 'Enter') {
        swallow(event);
        close();
      } else {
        // Stops later listeners, but not the browser's own action for the key.
        event.stopImmediatePropagation();
      }
    },
    onPressOutside: () => close(),
    widthPx: 520,
  });
  closeOpen = close;
}

async function copy(message: string, key: HTMLElement): Promise<void> {
  try {
    await navigator.clipboard.writeText(message);
    fw()?.complete(key, 'fw-pop', 'confirm');
  } catch {
    fw()?.refuse(key);
  }
}
