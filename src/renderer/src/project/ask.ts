import { type ConfirmOptions, showDestructiveConfirm } from '../parts/dialogs/confirm';

export type Answer = 'destructive' | 'save' | 'cancel';

/** The confirm dialog as a question with an answer. With a `saveLabel` it has a key for saving. */
export function ask(question: Omit<ConfirmOptions, 'onConfirm' | 'onSave' | 'onCancel'>): Promise<Answer> {
  return new Promise((answer) =>
    showDestructiveConfirm({
      ...question,
      onConfirm: () => answer('destructive'),
      onSave: () => answer('save'),
      onCancel: () => answer('cancel'),
    }),
  );
}
