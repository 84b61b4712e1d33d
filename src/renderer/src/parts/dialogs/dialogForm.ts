/*
 * Builds the labelled rows and text inputs of dialog forms, and loads their styles. A field's name
 * goes only into its ARIA label; the visible label comes from row, which is handed the finished
 * controls.
 */
import './dialogForm.css';
import { make } from '../make';

/** A labelled line of a dialog's form. */
export function row(label: string, ...controls: readonly (Node | string)[]): HTMLElement {
  const content = make('div', 'form-row__content', ...controls);
  return make('div', 'form-row', make('div', 'fw-label form-row__label', label), content);
}

export function textField(name: string, value: string, placeholder = ''): HTMLInputElement {
  const field = make('input', 'form-field');
  Object.assign(field, { value, placeholder, spellcheck: false, autocomplete: 'off' });
  field.ariaLabel = name;
  return field;
}

export function textArea(name: string, lines: number): HTMLTextAreaElement {
  const field = make('textarea', 'form-field form-field--lines');
  Object.assign(field, { rows: lines, autocomplete: 'off' });
  field.ariaLabel = name;
  return field;
}
