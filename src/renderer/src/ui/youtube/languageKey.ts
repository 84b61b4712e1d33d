/*
 * A small key that shows the language of the captions and opens a menu of languages when clicked.
 * The choice is kept in #code, and show() is the one way to set it: the owner calls it, and so
 * does a pick in the menu, which keeps the key's text, its aria label and the code together. A
 * pick is not announced, so the owner reads the code when it is needed.
 */
import { make } from '../../parts/make';
import { showContextMenu } from '../../parts/menus/contextMenu';

const LANGUAGES = (
  'ar bg bn ca cs da de el en es et fa fi fil fr he hi hr hu id it ja ko lt lv ms nl no pl pt ro ru sk sl sr sv ta te ' +
  'th tr uk ur vi zh'
).split(' ');

/**
 * Turns a code into its English name, "de" into "German". It throws on a malformed code, which
 * nameOf catches.
 */
const names = new Intl.DisplayNames('en', { type: 'language' });

/** Shows the language of the captions, and offers others. */
export class LanguageKey {
  readonly el = make('button', 'fw-key fw-key--small');
  #code = '';

  constructor() {
    this.el.type = 'button';
    this.el.addEventListener('click', () => this.#offer());
  }

  /** Empty until somebody tells it. */
  get code(): string {
    return this.#code;
  }

  show(code: string): void {
    this.#code = code;
    this.el.textContent = code === '' ? 'Language?' : nameOf(code);
    this.el.ariaLabel = `Language of the captions: ${code === '' ? 'not chosen' : nameOf(code)}`;
  }

  #offer(): void {
    const { left, bottom } = this.el.getBoundingClientRect();
    // A current code from outside LANGUAGES is offered too. The Set drops it when it is already
    // listed, and the filter drops it while no language is chosen.
    const items = [...new Set([...LANGUAGES, this.#code])]
      .filter(Boolean)
      .map((code) => ({ code, label: nameOf(code) }))
      .sort((a, b) => a.label.localeCompare(b.label, 'en'))
      .map(({ code, label }) => ({
        icon: code === this.#code ? 'menu-check' : null,
        label,
        onPick: () => this.show(code),
      }));
    showContextMenu(items, { x: left, y: bottom }, 'ctx-menu--long');
  }
}

/** A project may hold any text as its language. */
function nameOf(code: string): string {
  try {
    return names.of(code) ?? code;
  } catch {
    return code;
  }
}
