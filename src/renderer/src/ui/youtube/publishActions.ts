/*
 * Ties the publish action to its flow: playback is paused first, and the flow's result goes back
 * to whoever ran the action.
 */
import type { Actions } from '../../input/dispatcher';
import { ports } from '../../state/ports';
import { publishToYouTube } from './publishFlow';

export const publishActions: Actions = {
  'project.publish': ({ store, clock }) => {
    clock.pause();
    return publishToYouTube(store, ports.feedback.uiEl('publish'));
  },
};
