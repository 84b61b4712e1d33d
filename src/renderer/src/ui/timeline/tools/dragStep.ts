import type { ProjectStore } from '../../../state/projectStore';

/**
 * The undo step of a drag. Keys still work while a clip is held: once another edit has come between, what the drag
 * noted at its press no longer holds, and it changes nothing more.
 */
export class DragStep {
  readonly #store: ProjectStore;
  #step: number | null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#step = store.history.openStep;
  }

  get isNewest(): boolean {
    return this.#step === this.#store.history.openStep;
  }

  open(): void {
    if (!this.isNewest) return;
    this.#store.checkpoint();
    this.#step = this.#store.history.openStep;
  }
}
