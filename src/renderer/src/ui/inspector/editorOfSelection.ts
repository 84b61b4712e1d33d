import type { ProjectStore } from '../../state/projectStore';
import { setPanelMode } from '../layout/panelModes';
import { isRecording } from '../record/take';

/** Clips that are newly selected have the side panel show the inspector. Whoever records keeps the Record key at hand. */
export function showEditorOfSelection(store: ProjectStore): void {
  let selection = '';
  store.subscribeToChanges(() => {
    const selected = store.selectedClipIds.join();
    if (selected === selection) return;
    selection = selected;
    if (selected && !isRecording()) setPanelMode('editor');
  });
}
