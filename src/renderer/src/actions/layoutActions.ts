/*
 * Switches the mode of the panel and the side of the preview. The setters answer whether anything
 * changed, and in most commands the cue or the window notice follows only then, so asking for what
 * is already there stays quiet.
 */
import { complete } from '../faywick/fw';
import type { Actions } from '../input/dispatcher';
import type { ProjectStore } from '../state/projectStore';
import { type PanelMode, panelMode, panelModeTarget, setPanelMode } from '../ui/layout/panelModes';
import { type PreviewSide, setPreviewSide } from '../ui/layout/previewSide';

export const layoutActions: Actions = {
  'panel.keys': () => bringForward('keys'),
  'panel.editor': () => bringForward('editor'),
  'panel.settings': () => bringForward('settings'),
  'panel.record': () => bringForward('record'),
  'panel.toggleSettings': () => {
    // Leaving settings leads to the editor, not to the mode shown before. The target differs from
    // the present mode in either case, so the cue needs no check.
    setPanelMode(panelMode() === 'settings' ? 'editor' : 'settings');
    complete(panelModeTarget(), 'fw-drop');
  },
  'layout.previewLeft': ({ store }) => putPreview(store, 'left'),
  'layout.previewRight': ({ store }) => putPreview(store, 'right'),
};

function bringForward(mode: PanelMode): void {
  if (setPanelMode(mode)) complete(panelModeTarget(), 'fw-drop');
}

function putPreview(store: ProjectStore, side: PreviewSide): void {
  if (setPreviewSide(side)) store.notifyWindow();
}
