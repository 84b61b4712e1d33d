/** A row of the settings page: a well with the name over what is set, what sets it, and what it is for. */
export function buildRow(
  { name, desc }: { readonly name: string; readonly desc: string },
  setting: HTMLElement,
  control: HTMLElement | null,
): HTMLElement {
  const row = element('div', 'setting-row');
  const bezel = element('div', 'fw-bezel setting-row__bezel');
  const well = element('div', 'fw-well setting-row__well');
  const label = element('div', 'fw-label');
  label.textContent = name;
  well.append(label, setting);
  bezel.append(well);
  row.append(bezel);
  if (control) {
    const controlBezel = element('div', 'fw-bezel setting-row__control');
    controlBezel.append(control);
    row.append(controlBezel);
  }
  const help = element('p', 'setting-row__help');
  help.textContent = desc;
  row.append(help);
  return row;
}

export function element<K extends 'div' | 'span' | 'p'>(tag: K, className = ''): HTMLElementTagNameMap[K] {
  return Object.assign(document.createElement(tag), { className });
}
