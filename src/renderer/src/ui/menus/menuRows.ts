import './menus.css';
import { textIn } from '#faywick/popup';
import { fw } from '../../faywick/fw';

/** A menu's panel, on the page and ready to be placed. */
export function openPanel(rows: readonly HTMLElement[], extraClass = ''): HTMLElement {
  const panel = document.createElement('div');
  panel.className = `fw-menu is-open ${extraClass}`.trim();
  panel.role = 'menu';
  panel.append(...rows);
  (document.querySelector('.fw-app') ?? document.body).append(panel);
  return panel;
}

/** Without an icon its place stays empty. The Tab key skips the row. */
export function menuRow(icon: string | null, label: string): HTMLButtonElement {
  const row = document.createElement('button');
  row.type = 'button';
  row.className = 'fw-menu__item';
  row.role = 'menuitem';
  row.tabIndex = -1;
  const mark = textIn('menu-mark', '');
  mark.innerHTML = (icon !== null && fw()?.icon(icon)) || '';
  row.append(mark, textIn('fw-menu__name', label));
  return row;
}

export function menuDivider(): HTMLElement {
  const divider = document.createElement('div');
  divider.className = 'fw-menu__sep';
  divider.role = 'separator';
  return divider;
}
