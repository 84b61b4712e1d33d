/*
 * Fills the two toolbar slots with keys made from the key tables, and keeps the switches among
 * them in step with the store. The keys are built once, in the constructor, and need the kit:
 * without it both slots stay empty. A press hands the action to the runner, and the lit state is
 * then read back from the store's notices.
 */
import './toolbar.css';
import type { Faywick } from '#faywick/kit';
import { keysFor } from '#shared/actions/hotkeys';
import { sentences } from '#shared/words';
import { fw } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import { type ActionRunner, isOffered } from '../../input/dispatcher';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { eventStateLine } from './eventStateLine';
import {
  addEventDesc,
  EDITING_KEYS,
  OUTPUT_KEYS,
  type ToolbarKey,
  type ToolbarSections,
} from './toolbarKeys';

interface Switch {
  readonly key: HTMLElement;
  readonly isLit: (store: ProjectStore) => boolean;
}

/** The keys on the deck: those that edit on its left, those of the output on its right. */
export class ToolbarView {
  readonly #store: ProjectStore;
  readonly #run: ActionRunner;
  /**
   * Filled as the keys are built and walked at each store notice. Plain keys are not in it.
   */
  readonly #switches: Switch[] = [];

  constructor(keysSlot: HTMLElement, outputSlot: HTMLElement, store: ProjectStore, run: ActionRunner) {
    this.#store = store;
    this.#run = run;
    keysSlot.replaceChildren();
    outputSlot.replaceChildren();
    const kit = fw();
    if (!kit) return;
    keysSlot.append(...this.#buildSections(kit, EDITING_KEYS));
    outputSlot.append(...this.#buildSections(kit, OUTPUT_KEYS));
    // Some keys lie beyond its edge in a narrow window.
    keysSlot.addEventListener('wheel', ({ deltaY }) => keysSlot.scrollBy(deltaY, 0), { passive: true });
    store.subscribe(() => {
      for (const { key, isLit } of this.#switches) showSwitch(key, isLit(store));
    });
  }

  #buildSections(kit: Faywick, sections: ToolbarSections): HTMLElement[] {
    return sections.map((groups) => {
      const section = make('div', 'fw-tsec');
      for (const group of groups) {
        // Whether an action is offered is asked only here, while building, so this view adds no
        // key later.
        const keys = group.filter(({ action }) => isOffered(action)).map((key) => this.#buildKey(kit, key));
        // A line goes in only between groups that both have keys. If the first group comes out
        // empty, the section has no children yet when the second arrives, and no line leads it.
        if (keys.length > 0 && section.hasChildNodes()) section.append(make('div', 'fw-tsep'));
        section.append(...keys);
      }
      return section;
    });
  }

  #buildKey(kit: Faywick, { action, control, isLit, ...rest }: ToolbarKey): HTMLElement {
    const key = kit.iconKey({
      ...rest,
      keys: keysFor(action, ports.main.platform),
      toggle: isLit !== undefined,
      pressed: isLit?.(this.#store) ?? false,
      // Both handlers run the same action, and the state a toggle would pass is ignored: the
      // action itself decides what changes.
      onPress: () => this.#run(action),
      onToggle: () => this.#run(action),
    });
    if (isLit) this.#switches.push({ key, isLit });
    if (action === 'event.addAny') {
      // Given as a function, so the text can follow the selection and the playhead and is not
      // fixed when the key is built.
      kit.attachTip(key, () => ({ name: rest.name, desc: this.#addEventDesc() }));
    }
    registerUi(control, key);
    return key;
  }

  #addEventDesc(): string {
    const state = eventStateLine(this.#store);
    return sentences(addEventDesc(), state && `Now: ${state}`);
  }
}
