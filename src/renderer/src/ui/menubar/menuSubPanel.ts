import { listHighlight } from '#faywick/listNavigation';
import { placePopup } from '#faywick/popup';
import type { MenuItem } from '../../parts/menus/menuItems';
import { menuDivider, menuRow, openPanel } from '../../parts/menus/menuRows';
import type { ItemLoader } from './menus';

const MARGIN_PX = 4;
const OVERLAP_PX = 2;
/** From the top edge of the panel to its first row, with which the entry is in line. */
const RISE_PX = 4;

/** The menu beside an entry of the menu bar. */
export class MenuSubPanel {
  readonly #onPick: () => void;
  #entry: HTMLElement | null = null;
  #panel: HTMLElement | null = null;
  /** The rows that can be picked. */
  #rows: readonly HTMLElement[] = [];
  readonly #highlight = listHighlight(() => this.#rows);
  /** Raised by every open and close, so that a late answer of a loader finds itself outdated. */
  #openings = 0;

  /** `onPick` is called before the picked item runs. */
  constructor(onPick: () => void) {
    this.#onPick = onPick;
  }

  async openBeside(entry: HTMLElement, load: ItemLoader, lightFirst: boolean): Promise<void> {
    if (this.#entry !== entry || !this.#panel) {
      this.close();
      this.#entry = entry;
      const opening = ++this.#openings;
      const items = await load();
      if (opening !== this.#openings || !entry.isConnected) return;
      this.#show(entry, items);
    }
    if (lightFirst) this.#highlight.light(0);
  }

  close(): void {
    this.#openings += 1;
    this.#panel?.remove();
    this.#panel = null;
    this.#entry = null;
    this.#rows = [];
    this.#highlight.clear();
  }

  contains(element: Node): boolean {
    return this.#panel?.contains(element) ?? false;
  }

  /** Whether the key was for this menu: it has keys of its own while one of its items is lit. */
  takeKey(key: string): boolean {
    const { row } = this.#highlight;
    if (!row) return false;
    const act = {
      ArrowDown: () => this.#highlight.step(1),
      ArrowUp: () => this.#highlight.step(-1),
      ArrowLeft: () => this.#closeToEntry(),
      Enter: () => row.click(),
    }[key];
    act?.();
    return act !== undefined;
  }

  #closeToEntry(): void {
    const entry = this.#entry;
    this.close();
    entry?.focus({ preventScroll: true });
  }

  #show(entry: HTMLElement, items: readonly MenuItem[]): void {
    const rows = items.map((item) => (item === 'divider' ? menuDivider() : this.#itemRow(item)));
    this.#rows = rows.filter((row) => !row.matches('[role="separator"], :disabled'));
    this.#panel = openPanel(rows, 'menubar-side');
    this.#panel.addEventListener('pointermove', (event) => this.#highlight.follow(event));
    placePopup(this.#panel, entry, MARGIN_PX, ({ left, right, top }, width) => ({
      x: { at: right - OVERLAP_PX, otherwise: left - width },
      y: { at: top - RISE_PX },
    }));
  }

  #itemRow({ icon, label, disabled, onPick }: Exclude<MenuItem, 'divider'>): HTMLButtonElement {
    const row = menuRow(icon, label);
    row.disabled = disabled === true || !onPick;
    row.addEventListener('click', () => {
      this.#onPick();
      onPick?.();
    });
    return row;
  }
}
