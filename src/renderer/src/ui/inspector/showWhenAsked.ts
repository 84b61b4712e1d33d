import type { ProjectStore } from '../../state/projectStore';
import { setPanelMode } from '../layout/panelModes';
import { isRecording } from '../record/take';

/** What is newly selected or opened has the side panel show the inspector. */
export function showInspectorWhenAsked(store: ProjectStore): void {
  let selection = '';
  let { panel } = store.view;
  store.subscribeToChanges(() => {
    const selected = store.selectedClipIds.join();
    const isSelected = selected !== selection && selected !== '';
    const isOpened = store.view.panel !== panel && store.view.panel !== null;
    selection = selected;
    panel = store.view.panel;
    // Whoever records clicks clips, too, and keeps the Record key at hand.
    if (isOpened || (isSelected && !isRecording())) setPanelMode('editor');
  });
}
