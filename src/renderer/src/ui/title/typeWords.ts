import { uiEl } from '../../faywick/uiRegistry';
import { setPanelMode } from '../layout/panelModes';

/** Puts the keyboard into the words of the selected title, all of them picked. */
export function typeWords(): void {
  setPanelMode('editor');
  const words = uiEl('inspectorTitle')?.querySelector('textarea');
  words?.focus();
  words?.select();
}
