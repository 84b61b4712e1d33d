import { swallow } from '../keyboard';
import { dialogKey, dialogText, openDialog } from './dialogShell';

export interface ConfirmOptions {
  readonly icon?: string;
  /** Its line breaks are shown. */
  readonly question: string;
  readonly info: string;
  /** The words of the key that does the harm. */
  readonly destructiveLabel: string;
  /** "Cancel" when it is left out. */
  readonly cancelLabel?: string;
  /** There is a key for saving when both are given. */
  readonly saveLabel?: string;
  readonly onSave?: () => void;
  readonly onConfirm: () => void;
  readonly onCancel?: () => void;
}

/** Asks before work or data is lost. Harm takes a click; all else can be answered from the keyboard. */
export function showDestructiveConfirm(options: ConfirmOptions): void {
  const { icon = 'track-delete', question, info, onConfirm, onSave, onCancel } = options;
  const answer = (act?: () => void) => () => {
    close();
    act?.();
  };
  const cancel = answer(onCancel);
  const cancelKey = dialogKey(options.cancelLabel ?? 'Cancel', cancel);
  const harmlessKeys = [cancelKey];
  if (options.saveLabel && onSave) {
    harmlessKeys.unshift(dialogKey(options.saveLabel, answer(onSave), 'gateway'));
  }
  const keys = [dialogKey(options.destructiveLabel, answer(onConfirm), 'danger'), ...harmlessKeys];
  const close = openDialog({
    role: 'alertdialog',
    tone: 'danger',
    icon,
    title: question,
    keys,
    defaultKey: cancelKey,
    body: [dialogText(info)],
    onKey: (event) => {
      if (event.key === 'Tab') {
        event.stopImmediatePropagation();
        return;
      }
      swallow(event);
      const focused = harmlessKeys.find((key) => key === document.activeElement);
      if (cancels(event)) cancel();
      else if (event.key === 'Enter') (focused ?? cancelKey).click();
      else if (event.key === ' ') focused?.click();
    },
  });
}

function cancels({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key === 'Escape' || (key === '.' && (ctrlKey || metaKey));
}
