/*
 * Builds a compact key that opens a list of options and shows the icon of the one picked. Key,
 * rows and list are made once in the constructor; afterwards paint brings them in line with the
 * value. A pick closes the list, sets the value and then tells the caller, while set changes the
 * value without a callback. Listeners on document and window exist only while the list is open,
 * and a variable shared by all dropdowns lets a newly opened one close the last.
 */
import { complete } from './core';
import { compactKey } from './iconKey';
import { icon, icons } from './icons/icons';
import { listHighlight } from './listNavigation';
import { placePopup, textIn } from './popup';
import { sound } from './sounds';
import { attachTip, hideTip, refreshTip, suppressTip, type TipData } from './tips';

export interface IconOption<V extends string = string> extends TipData {
  readonly value: V;
  readonly icon: string;
}

export interface IconDropdownOptions<V extends string = string> {
  readonly name: string;
  readonly desc?: string;
  /** Without one the first option is picked. */
  readonly value?: V;
  readonly options: readonly IconOption<V>[];
  readonly size?: 'sm' | undefined;
  /** False leaves the answer to a pick to its action. */
  readonly completion?: boolean;
  /**
   * Called only when the user picks a value other than the present one; by then the dropdown
   * already holds the new value.
   */
  readonly onPick?: (value: V, option: IconOption<V>, key: HTMLButtonElement) => void;
}

export interface IconDropdown<V extends string = string> {
  readonly el: HTMLButtonElement;
  readonly menu: HTMLElement;
  readonly value: V;
  /** Shows a value silently. */
  set(value: V): void;
  close(): void;
}

const GAP_PX = 4;
const MARGIN_PX = 8;

export function iconDropdown<V extends string>(options: IconDropdownOptions<V>): IconDropdown<V> {
  return new Dropdown(options);
}

/** At most one list is open in the window. */
let openDropdown: { close(): void } | undefined;

class Dropdown<V extends string> implements IconDropdown<V> {
  readonly el: HTMLButtonElement;
  readonly menu: HTMLElement;
  value: V;
  private readonly options: IconDropdownOptions<V>;
  private readonly first: IconOption<V>;
  private readonly face = textIn('fw-idrop__face', '');
  private readonly rows: readonly HTMLElement[];
  /**
   * Takes a function because the rows are not made until the constructor's body runs.
   */
  private readonly highlight = listHighlight(() => this.rows);
  /** Takes the listeners of the open list away again. */
  private opened: AbortController | undefined;

  constructor(options: IconDropdownOptions<V>) {
    const [first] = options.options;
    // Everything below relies on a first option to fall back on.
    if (!first) throw new Error(`Faywick: dropdown '${options.name}' has no options`);
    warnOfGaps(options.name, options.options);
    this.options = options;
    this.first = first;
    this.value = options.value ?? first.value;
    this.rows = options.options.map((option) => makeRow(option, () => this.pick(option)));
    this.menu = this.makeList();
    this.el = this.makeKey();
    // Comes last because it writes to both the key and the rows.
    this.paint();
  }

  set(value: V): void {
    if (value === this.value) return;
    this.value = value;
    this.paint();
  }

  close(): void {
    // Makes closing a closed list harmless to another one: openDropdown is cleared only by the
    // dropdown that is open.
    if (!this.opened) return;
    this.opened.abort();
    this.opened = undefined;
    // Leaves the focus alone, as after a press elsewhere; closeToKey is the one that brings it
    // back.
    openDropdown = undefined;
    this.menu.classList.remove('is-open');
    this.el.setAttribute('aria-expanded', 'false');
    this.highlight.clear();
  }

  private open(): void {
    if (this.opened) return;
    openDropdown?.close();
    // Must follow the close above, which empties this variable.
    openDropdown = this;
    hideTip();
    this.menu.classList.add('is-open');
    this.el.setAttribute('aria-expanded', 'true');
    // The list lines up with the key's left edge, 4 px below it or else 4 px above: for a key from
    // 400 to 424 and a list 150 high, at 428 or at 246.
    placePopup(this.menu, this.el, MARGIN_PX, (key, _width, height) => ({
      x: { at: key.left },
      y: { at: key.bottom + GAP_PX, otherwise: key.top - GAP_PX - height },
    }));
    this.highlight.light(this.options.options.indexOf(this.picked));

    this.opened = new AbortController();
    const { signal } = this.opened;
    // Capturing hears the press even where an element's own handler stops it from bubbling.
    document.addEventListener('pointerdown', (event) => this.onPressAnywhere(event), {
      capture: true,
      signal,
    });
    window.addEventListener('resize', () => this.close(), { signal });
  }

  private pick(option: IconOption<V>): void {
    const { completion = true, onPick } = this.options;
    suppressTip(this.el);
    this.closeToKey();
    // Picking the present value again only closes the list, with no sound and no callback.
    if (option.value === this.value) return;
    this.set(option.value);
    sound('detent');
    if (completion) complete(this.face, 'fw-drop', 'settle');
    onPick?.(option.value, option, this.el);
  }

  private closeToKey(): void {
    this.close();
    this.el.focus({ preventScroll: true });
  }

  private onPressAnywhere({ target }: PointerEvent): void {
    // The key counts as inside: if its press closed the list, the click that follows would open it
    // again.
    const isInside = target instanceof Node && (this.menu.contains(target) || this.el.contains(target));
    if (!isInside) this.close();
  }

  private onListKey(event: KeyboardEvent): void {
    // An open list has the keyboard for itself.
    event.stopPropagation();
    // Enter and Space are not taken here, so a focused row still gets its click from the browser.
    const act = {
      ArrowDown: () => this.highlight.step(1),
      ArrowUp: () => this.highlight.step(-1),
      Home: () => this.highlight.light(0),
      End: () => this.highlight.light(this.rows.length - 1),
      Escape: () => this.closeToKey(),
    }[event.key];
    if (act) {
      // Keeps the arrows, Home and End from scrolling the page as well.
      event.preventDefault();
      act();
    }
    // The focus moves on from the key, not from the list's place at the end of the page.
    if (event.key === 'Tab') this.closeToKey();
  }

  /**
   * A value that fits no option shows the first one, though value itself keeps what was set.
   */
  private get picked(): IconOption<V> {
    return this.options.options.find(({ value }) => value === this.value) ?? this.first;
  }

  /**
   * Made anew for each showing, so it follows the value. Name "Mode" and option "Fast" give "Mode:
   * Fast", and the option's own description goes before the dropdown's.
   */
  private tip(): TipData {
    const { name, desc } = this.options;
    const { picked } = this;
    // "Camera: Normal Video" says by itself what is picked.
    const pickedName = picked.name.includes(': ') ? picked.name : `${name}: ${picked.name}`;
    return { name: pickedName, desc: picked.desc ?? desc, keys: picked.keys };
  }

  private paint(): void {
    this.face.innerHTML = icon(this.picked.icon);
    this.el.setAttribute('aria-label', this.tip().name);
    refreshTip(this.el);
    for (const [index, { value }] of this.options.options.entries()) {
      this.rows[index]?.setAttribute('aria-checked', String(value === this.value));
    }
  }

  private makeKey(): HTMLButtonElement {
    const key = compactKey(this.options.size, 'key', () => (this.opened ? this.close() : this.open()));
    key.classList.add('fw-idrop');
    key.setAttribute('aria-haspopup', 'listbox');
    key.setAttribute('aria-expanded', 'false');
    key.innerHTML = icon('caret', 'fw-idrop__caret');
    key.prepend(this.face);
    key.addEventListener('keydown', (event) => {
      // Either arrow opens the list; neither goes on to handlers further up.
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
      event.preventDefault();
      event.stopPropagation();
      this.open();
    });
    attachTip(key, () => this.tip());
    return key;
  }

  private makeList(): HTMLElement {
    const list = document.createElement('div');
    list.className = 'fw-menu';
    list.role = 'listbox';
    list.ariaLabel = this.options.name;
    list.append(...this.rows);
    list.addEventListener('pointermove', (event) => this.highlight.follow(event));
    list.addEventListener('keydown', (event) => this.onListKey(event));
    // The list hangs in the app's element, or in the body if there is none yet, and not beside the
    // key.
    (document.querySelector('.fw-app') ?? document.body).append(list);
    return list;
  }
}

function makeRow({ icon: iconName, name, keys = [] }: IconOption, onClick: () => void): HTMLElement {
  const row = document.createElement('button');
  row.type = 'button';
  row.className = 'fw-menu__item';
  row.role = 'option';
  // Keeps the rows out of the Tab order, while code can still focus them.
  row.tabIndex = -1;
  row.innerHTML = icon(iconName);
  row.append(textIn('fw-menu__name', name));
  if (keys.length) row.append(textIn('fw-menu__key', keys.join('+')));
  row.addEventListener('click', onClick);
  return row;
}

/**
 * Gaps are only reported on the console; the dropdown is built all the same.
 */
function warnOfGaps(name: string, options: readonly IconOption[]): void {
  if (options.length < 2) {
    console.warn('Faywick: a dropdown of fewer than two options is a toggle or a key', name);
  }
  for (const option of options) {
    // Looks at own names only, so an inherited one such as "toString" doesn't pass for an icon.
    // Icons must be in the table before the dropdown is made to avoid the warning.
    if (Object.hasOwn(icons, option.icon)) continue;
    console.warn(`Faywick: dropdown '${name}' option '${option.name}' has no icon. Every option needs one.`);
  }
}
