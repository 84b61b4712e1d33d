import { swallow } from '../keyboard';
import { dialogKey, dialogText, openDialog } from './dialogShell';

export interface ConfirmOptions {
  readonly icon?: string;
  /** Its line breaks are shown. */
  readonly question: string;
  readonly info: string;
  /** The words of the key that does the harm. */
  readonly destructiveLabel: string;
  /** There is a key for saving when both are given. */
  readonly saveLabel?: string;
  readonly onSave?: () => void;
  readonly onConfirm: () => void;
  readonly onCancel?: () => void;
}

/** Asks before work or data is lost. From the keyboard it can only be cancelled: harm takes a click. */
export function showDestructiveConfirm(options: ConfirmOptions): void {
  const { icon = 'track-delete', question, info, onConfirm, onSave, onCancel } = options;
  const answer = (act?: () => void) => () => {
    close();
    act?.();
  };
  const cancel = answer(onCancel);
  const cancelKey = dialogKey('Cancel', cancel);
  const keys = [dialogKey(options.destructiveLabel, answer(onConfirm), 'danger'), cancelKey];
  if (options.saveLabel && onSave) {
    keys.splice(1, 0, dialogKey(options.saveLabel, answer(onSave), 'gateway'));
  }
  const close = openDialog({
    ...{ role: 'alertdialog', tone: 'danger', icon, title: question, keys, defaultKey: cancelKey },
    body: [dialogText(info)],
    onKey: (event) => {
      if (event.key === 'Tab') {
        event.stopImmediatePropagation();
        return;
      }
      swallow(event);
      if (cancels(event, cancelKey)) cancel();
    },
  });
}

function cancels({ key, code, ctrlKey, metaKey }: KeyboardEvent, cancelKey: HTMLElement): boolean {
  if (key === 'Escape' || key === 'Enter') return true;
  if (code === 'Period') return ctrlKey || metaKey;
  return code === 'Space' && document.activeElement === cancelKey;
}
