/*
 * Switches the panel to its export mode and plays the drop effect; no export starts here.
 */
import { complete } from '../../faywick/fw';
import type { Actions } from '../../input/dispatcher';
import { panelModeTarget, setPanelMode } from '../layout/panelModes';

export const exportActions: Actions = {
  'project.export': () => {
    setPanelMode('export');
    complete(panelModeTarget(), 'fw-drop');
  },
};
