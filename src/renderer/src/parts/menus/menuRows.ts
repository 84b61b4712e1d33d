import './menus.css';
import { fw } from '../../faywick/fw';
import { make } from '../make';

/** A menu's panel, on the page and ready to be placed. */
export function openPanel(rows: readonly HTMLElement[], extraClass = ''): HTMLElement {
  const panel = make('div', `fw-menu is-open ${extraClass}`, ...rows);
  panel.role = 'menu';
  (document.querySelector('.fw-app') ?? document.body).append(panel);
  return panel;
}

/** Without an icon its place stays empty. The Tab key skips the row. */
export function menuRow(icon: string | null, label: string): HTMLButtonElement {
  const mark = make('span', 'menu-mark');
  mark.innerHTML = (icon !== null && fw()?.icon(icon)) || '';
  const row = make('button', 'fw-menu__item', mark, make('span', 'fw-menu__name', label));
  row.type = 'button';
  row.role = 'menuitem';
  row.tabIndex = -1;
  return row;
}

export function menuDivider(): HTMLElement {
  const divider = make('div', 'fw-menu__sep');
  divider.role = 'separator';
  return divider;
}
