/*
 * Ties the import command to its dialog, passing on the store.
 */
import type { Actions } from '../../input/dispatcher';
import { openSequenceDialog } from './sequenceDialog';

export const sequenceActions: Actions = {
  'media.importSequence': ({ store }) => openSequenceDialog(store),
};
