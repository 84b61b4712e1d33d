import { bezel, make, setText } from '../../parts/make';
import { ctrlKey } from '../../state/keyText';

/** A row as the settings page keeps it. */
export interface SettingsRow {
  readonly el: HTMLElement;
  /** The page has come on screen. */
  shown(): void;
  /** Something has changed, perhaps by a press of this very row. */
  follow?(): void;
}

/** A row of the settings page: a well with the name over what is set, what sets it, and what it is for. */
export function buildRow(
  { name, desc }: { readonly name: string; readonly desc: string },
  setting: HTMLElement,
  control: HTMLElement | null,
  help = make('p'),
): HTMLElement {
  const well = make('div', 'fw-well setting-row__well', make('div', 'fw-label', name), setting);
  const row = make('div', 'setting-row', bezel('setting-row__bezel', well));
  if (control) row.append(bezel('setting-row__control', control));
  help.classList.add('setting-row__help');
  setText(help, desc.replaceAll('Ctrl', ctrlKey()));
  row.append(help);
  return row;
}
