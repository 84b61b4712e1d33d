import type { Actions } from '../input/dispatcher';
import { projectActions } from '../project/projectActions';
import { exportActions } from '../ui/export/exportActions';
import { feedbackActions } from '../ui/feedback/feedbackActions';
import { sequenceActions } from '../ui/imageSequence/sequenceActions';
import { layoutActions } from '../ui/layout/layoutActions';
import { guideActions } from '../ui/preview/guides/guideActions';
import { recordActions } from '../ui/record/recordActions';
import { storyboardActions } from '../ui/storyboard/newStoryboard';
import { tintActions } from '../ui/tint/tintActions';
import { publishActions } from '../ui/youtube/publishActions';
import { drawnActions } from './drawnActions';
import { editActions } from './editActions';
import { playbackActions } from './playbackActions';
import { titleActions } from './titleActions';
import { windowActions } from './windowActions';

/** Everything that can be asked for: an action is offered once it has its line in a group. */
export const ALL_ACTIONS: Actions = {
  ...playbackActions,
  ...editActions,
  ...drawnActions,
  ...projectActions,
  ...exportActions,
  ...windowActions,
  ...layoutActions,
  ...guideActions,
  ...sequenceActions,
  ...publishActions,
  ...feedbackActions,
  ...titleActions,
  ...storyboardActions,
  ...recordActions,
  ...tintActions,
};
