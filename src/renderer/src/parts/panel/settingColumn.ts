/*
 * Builds the plain pieces of a settings panel: a column that puts its label above the settings in
 * the order given, and a note that may start empty.
 */
import './settingColumn.css';
import { make, setText } from '../make';

/** Settings under each other, with their name over them. */
export function settingColumn(name: string, ...settings: readonly HTMLElement[]): HTMLElement {
  return make('div', 'setting-column', settingLabel(name), ...settings);
}

export function settingLabel(name: string): HTMLElement {
  return make('div', 'fw-label', name);
}

export function settingNote(text = '', className = ''): HTMLElement {
  const note = make('p', `setting-note ${className}`);
  setText(note, text);
  return note;
}
