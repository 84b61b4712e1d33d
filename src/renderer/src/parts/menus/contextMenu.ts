/*
 * Turns menu items into rows on a panel, lets `holdMenu` keep it open and hear its keys, then
 * places it. A click and the Enter key take the same path, through the row's own click handler.
 */
import { listHighlight } from '#faywick/listNavigation';
import { placePopup, type Spot } from '#faywick/popup';
import { swallow } from '../keyboard';
import type { MenuItem } from './menuItems';
import { menuDivider, menuRow, openPanel } from './menuRows';
import { holdMenu } from './openMenu';

export { closeMenu as closeContextMenu } from './openMenu';

const MARGIN_PX = 4;

/** Shows a menu at a place in the window. A long list takes the class `ctx-menu--long`. */
export function showContextMenu(items: readonly MenuItem[], at: Spot, extraClass = ''): void {
  // `close` is only declared further down, so the rows get a function that looks it up when
  // clicked.
  const rows = items.map((item) => (item === 'divider' ? menuDivider() : itemRow(item, () => close())));
  const panel = openPanel(rows, `ctx-menu ${extraClass}`);
  const highlight = listHighlight(() => rows.filter((row) => row.role !== 'separator'));
  panel.addEventListener('pointermove', (event) => highlight.follow(event));

  const close = holdMenu({
    surface: 'menu',
    isInside: (target) => panel.contains(target),
    onKey: (event) => {
      const act = {
        ArrowDown: () => highlight.step(1),
        ArrowUp: () => highlight.step(-1),
        Enter: highlight.row && (() => highlight.row?.click()),
        Escape: close,
      }[event.key];
      // Enter with no row highlighted ends here too, and is not swallowed.
      if (!act) return;
      swallow(event);
      act();
    },
    onClose: () => panel.remove(),
  });
  // The second choice opens the other way: at x 500, a panel 180 wide would start at 320 and end
  // at the pointer.
  placePopup(panel, at, MARGIN_PX, ({ x, y }, width, height) => ({
    x: { at: x, otherwise: x - width },
    y: { at: y, otherwise: y - height },
  }));
}

function itemRow({ icon, label, danger, onPick }: Exclude<MenuItem, 'divider'>, close: () => void) {
  const row = menuRow(icon, label);
  row.classList.toggle('fw-menu__item--danger', danger === true);
  row.addEventListener('click', () => {
    // Closing first gives the keyboard back before the action runs.
    close();
    onPick?.();
  });
  return row;
}
