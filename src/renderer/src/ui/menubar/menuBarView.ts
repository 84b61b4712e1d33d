/*
 * Runs the menu bar: titles in a row, a panel under the open one, and a side panel for entries
 * that load their own items. Opening a menu closes the one before, fills the rows and hands keys
 * and outside presses to `holdMenu`, whose close callback resets the state. Pointer and keyboard
 * share one highlight over the rows, and both end in the same pick, which runs an action or opens
 * the side panel. Row numbers count only what can be picked, so dividers never shift them.
 */
import './menuBar.css';
import { letterOf } from '#desktop/page/browserKeys';
import { listHighlight } from '#faywick/listNavigation';
import { placePopup } from '#faywick/popup';
import { keysFor } from '#shared/actions/hotkeys';
import { fw } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { type ActionRunner, isOffered } from '../../input/dispatcher';
import { isField, swallow } from '../../parts/keyboard';
import { make } from '../../parts/make';
import { menuDivider, menuRow, openPanel } from '../../parts/menus/menuRows';
import { holdMenu } from '../../parts/menus/openMenu';
import { isModal } from '../../parts/modal';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { MenuSubPanel } from './menuSubPanel';
import { type ActionEntry, buildMenus, type ItemLoader, type Menu, type MenuEntry } from './menus';

/**
 * The space between the lower edge of a title and its panel.
 */
const GAP_PX = 2;
const MARGIN_PX = 4;

/** A row of the open menu that can be picked. */
interface Row {
  readonly element: HTMLButtonElement;
  readonly entry: Exclude<MenuEntry, 'divider'>;
}

/** The window's own menu bar: one menu open at a time, by pointer or keyboard. */
export class MenuBarView {
  readonly #root: HTMLElement;
  readonly #menus: readonly Menu[];
  readonly #titles: readonly HTMLButtonElement[];
  readonly #run: ActionRunner;
  /**
   * The side panel is given this view's `close`, so that it can end the whole menu and not just
   * itself.
   */
  readonly #side = new MenuSubPanel(() => this.close());
  /** The place of the open menu; -1 when none is open. */
  #index = -1;
  #rows: readonly Row[] = [];
  /**
   * Asks for the rows through a function, so one highlight serves whichever menu is open at the
   * moment.
   */
  readonly #highlight = listHighlight(() => this.#rows.map(({ element }) => element));
  #closeOpen: (() => void) | undefined;

  constructor(root: HTMLElement, store: ProjectStore, run: ActionRunner, loadRecent: ItemLoader) {
    this.#root = root;
    this.#run = run;
    this.#menus = buildMenus(store, loadRecent);
    this.#titles = this.#menus.map(({ title }, index) => this.#makeTitle(title, index));
    root.classList.add('menubar');
    root.role = 'menubar';
    root.replaceChildren(...this.#titles);
    // The focus stays where it was, so that it can return there.
    root.addEventListener('mousedown', (event) => event.preventDefault());
    registerUi('menuBar', root);
    // Saving and opening have no keys of their own in the bar, so the first title stands in for
    // both wherever the interface looks for them.
    const [fileTitle] = this.#titles;
    if (fileTitle) {
      registerUi('save', fileTitle);
      registerUi('open', fileTitle);
    }
    window.addEventListener('keydown', (event) => this.#onAltKey(event));
  }

  open(index: number): void {
    const menu = this.#menus[index];
    const title = this.#titles[index];
    if (!menu || !title) return;
    // Has to come before the panel is built. Closing empties `#rows` and sets `#index` to -1,
    // which would wipe out what the new menu has just set.
    this.close();
    const panel = this.#buildPanel(menu);
    placePopup(panel, title, MARGIN_PX, ({ left, bottom }) => ({
      x: { at: left },
      y: { at: bottom + GAP_PX },
    }));
    this.#index = index;
    title.ariaExpanded = 'true';
    this.#closeOpen = holdMenu({
      surface: 'menubar',
      // The whole bar counts as inside, so a press on a title is left to that title's own
      // listener, which closes or switches the menu.
      isInside: (target) =>
        [this.#root, panel].some((part) => part.contains(target)) || this.#side.contains(target),
      onKey: (event) => this.#onKey(event),
      // Undoes everything `open` has set up, whichever way the menu came to be closed. A new piece
      // of open state needs its reset here.
      onClose: () => {
        this.#side.close();
        panel.remove();
        title.ariaExpanded = 'false';
        this.#index = -1;
        this.#rows = [];
        this.#highlight.clear();
      },
    });
  }

  close(): void {
    this.#closeOpen?.();
  }

  #makeTitle(title: string, index: number): HTMLButtonElement {
    // With a `tabIndex` of -1 the titles stay out of the Tab order; from the keyboard they are
    // reached with Alt and a letter.
    const button = Object.assign(document.createElement('button'), {
      type: 'button',
      className: 'menubar__title',
      textContent: title,
      role: 'menuitem',
      ariaHasPopup: 'menu',
      ariaExpanded: 'false',
      tabIndex: -1,
    });
    button.addEventListener('pointerdown', (event) => {
      if (event.button !== 0) return;
      if (index === this.#index) this.close();
      else this.open(index);
    });
    button.addEventListener('pointerenter', () => {
      // Hovering switches between menus but never opens the first one. The title of the open menu
      // is left out, or its panel would be built anew at each return of the pointer.
      if (this.#index !== -1 && index !== this.#index) this.open(index);
    });
    return button;
  }

  #buildPanel({ title, entries }: Menu): HTMLElement {
    const rows: Row[] = [];
    const elements: HTMLElement[] = [];
    // A divider is only noted, and drawn once another row follows. Entries A, divider, hidden B,
    // divider, C, divider thus become A, one divider, C, and none is left at either end.
    let needsDivider = false;
    for (const entry of entries) {
      if (entry === 'divider') {
        needsDivider = elements.length > 0;
        continue;
      }
      if ('action' in entry && (!isOffered(entry.action) || entry.isHidden?.())) continue;
      if (needsDivider) elements.push(menuDivider());
      needsDivider = false;
      const element = 'action' in entry ? actionRow(entry) : sideMenuRow(entry.label);
      // `push` returns the new length, so one less is the place of this row. It counts no dividers
      // and therefore matches the highlight's index.
      const index = rows.push({ element, entry }) - 1;
      element.addEventListener('click', () => this.#pick(index));
      elements.push(element);
    }
    this.#rows = rows;
    const panel = openPanel(elements, 'menubar-menu');
    panel.ariaLabel = title;
    panel.addEventListener('pointermove', (event) => this.#onPointerMove(event));
    return panel;
  }

  #onPointerMove(event: PointerEvent): void {
    if (!this.#highlight.follow(event)) return;
    const row = this.#rows[this.#highlight.index];
    // Resting on an entry with items of its own opens the side panel, and moving to a plain row
    // closes it. Hovering passes false where a pick passes true.
    if (row && 'load' in row.entry) void this.#side.openBeside(row.element, row.entry.load, false);
    else this.#side.close();
  }

  #pick(index: number): void {
    const row = this.#rows[index];
    if (!row) return;
    if ('load' in row.entry) {
      void this.#side.openBeside(row.element, row.entry.load, true);
      return;
    }
    // The menu is closed first, so the action starts with no menu open. The row was taken out
    // beforehand, since closing empties the list.
    this.close();
    this.#run(row.entry.action);
  }

  #onKey(event: KeyboardEvent): void {
    const { key } = event;
    // The side panel gets each key first. Only what it does not take moves the highlight or
    // switches menus here.
    if (this.#side.takeKey(key)) {
      swallow(event);
      return;
    }
    const { index } = this.#highlight;
    const entry = this.#rows[index]?.entry;
    const hasSideMenu = entry !== undefined && 'load' in entry;
    // Picks the step for the key. Enter has none while no row is lit, and a key without a step
    // returns below without being swallowed.
    const act = {
      ArrowDown: () => this.#step(1),
      ArrowUp: () => this.#step(-1),
      ArrowRight: () => (hasSideMenu ? this.#pick(index) : this.#openNext(1)),
      ArrowLeft: () => this.#openNext(-1),
      Enter: entry && (() => this.#pick(index)),
      Escape: () => this.close(),
      // Else the browser would open a menu of its own.
      Alt: () => {},
    }[key];
    if (!act) return;
    swallow(event);
    act();
  }

  #step(by: 1 | -1): void {
    this.#highlight.step(by);
    // The side panel belongs to the row that was just left.
    this.#side.close();
  }

  #openNext(by: 1 | -1): void {
    const count = this.#menus.length;
    // Adding the count keeps the sum from going below zero. With five menus, left from 0 gives (0
    // - 1 + 5) % 5 = 4, and right from 4 gives 0.
    this.open((this.#index + by + count) % count);
  }

  /** Alt and the first letter of a title opens its menu. */
  #onAltKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, metaKey, shiftKey, repeat, target } = event;
    // Other modifiers make it a different shortcut, and a held key must not open the menu over and
    // over. In a field or under a modal the key is left alone.
    if (!altKey || ctrlKey || metaKey || shiftKey || repeat || isModal() || isField(target)) return;
    const letter = letterOf(event);
    // When two titles begin with the same letter, the first one wins.
    const index = this.#menus.findIndex(({ title }) => title[0]?.toLowerCase() === letter);
    if (index === -1) return;
    swallow(event);
    this.open(index);
    // Lights the first row, so Enter and the arrows work from there at once. A menu opened with
    // the pointer starts without this.
    this.#highlight.light(0);
  }
}

function actionRow({ label, action, isChecked }: ActionEntry): HTMLButtonElement {
  // Undefined means the entry cannot be checked and stays a plain row. False still makes it a
  // checkbox, only without the mark.
  const checked = isChecked?.();
  const row = menuRow(checked ? 'menu-check' : null, label);
  if (checked !== undefined) {
    row.role = 'menuitemcheckbox';
    row.ariaChecked = String(checked);
  }
  const keys = keysFor(action, ports.main.platform);
  // Caps such as `Ctrl` and `S` are shown as `Ctrl+S`. An action without keys gets no empty span.
  if (keys.length > 0) row.append(make('span', 'fw-menu__key', keys.join('+')));
  return row;
}

function sideMenuRow(label: string): HTMLButtonElement {
  const row = menuRow(null, label);
  row.ariaHasPopup = 'menu';
  // Adds the icon behind the label without parsing the row's present content again. Without the
  // kit nothing is added.
  row.insertAdjacentHTML('beforeend', fw()?.icon('menu-more') ?? '');
  return row;
}
