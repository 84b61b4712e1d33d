/*
 * Ties the help.feedback action to the function that opens the dialog.
 */
import type { Actions } from '../../input/dispatcher';
import { openFeedbackDialog } from './feedbackDialog';

export const feedbackActions: Actions = {
  'help.feedback': openFeedbackDialog,
};
