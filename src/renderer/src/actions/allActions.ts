import type { Actions } from '../input/dispatcher';
import { drawnActions } from './drawnActions';
import { editActions } from './editActions';
import { exportActions } from './exportActions';
import { guideActions } from './guideActions';
import { layoutActions } from './layoutActions';
import { playbackActions } from './playbackActions';
import { projectActions } from './projectActions';
import { recordActions } from './recordActions';
import { storyboardActions } from './storyboardActions';
import { tintActions } from './tintActions';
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
  ...titleActions,
  ...storyboardActions,
  ...recordActions,
  ...tintActions,
};
