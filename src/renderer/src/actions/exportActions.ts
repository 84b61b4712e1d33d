/*
 * Handles the two commands that send a project out: one brings the export panel forward, the other
 * pauses playback before handing over to the publishing flow.
 */
import { complete } from '../faywick/fw';
import type { Actions } from '../input/dispatcher';
import { ports } from '../state/ports';
import { panelModeTarget, setPanelMode } from '../ui/layout/panelModes';
import { publishToYouTube } from '../ui/youtube/publishFlow';

export const exportActions: Actions = {
  'project.export': () => {
    setPanelMode('export');
    complete(panelModeTarget(), 'fw-drop');
  },
  'project.publish': ({ store, clock }) => {
    clock.pause();
    return publishToYouTube(store, ports.feedback.uiEl('publish'));
  },
};
