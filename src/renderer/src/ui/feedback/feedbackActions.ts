import type { Actions } from '../../input/actions/dispatcher';
import { openFeedbackDialog } from './feedbackDialog';

export const feedbackActions: Actions = {
  'help.feedback': openFeedbackDialog,
};
