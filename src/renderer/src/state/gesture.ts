import type { DocumentStore } from './documentStore';

/**
 * The one edit that goes on for a while: a drag, a run of wheel notches, a burst of typing. Its first real change
 * opens an undo step, the later ones join it. Anything that closes that step in between, such as an undo, makes
 * the next change open a new one.
 *
 *   a drag    each move: gesture.edit('move clips', () => ...), on release: gesture.end()
 *   a wheel   each notch: gesture.edit('wheel scale', () => ..., 400)
 *   typing    each key: gesture.edit(`words of ${asset.id}`, () => ...), on leaving the field: gesture.end()
 */
export class Gesture {
  readonly #store: DocumentStore;
  #name: string | null = null;
  #step: number | null = null;
  #lastEditMs = 0;

  constructor(store: DocumentStore) {
    this.#store = store;
  }

  /**
   * Makes one change of the gesture with this name, which begins unless it is under way; after a pause of more
   * than `restMs` it begins anew. The change answers whether it changed anything, and so does this.
   */
  edit(name: string, change: () => boolean, restMs = Number.POSITIVE_INFINITY): boolean {
    return this.run(name, (newUndoStep) => this.#store.edit(change, newUndoStep), restMs);
  }

  /** The same for a command that edits the store by itself and is told whether to take an undo step. */
  run(name: string, command: (newUndoStep: boolean) => boolean, restMs = Number.POSITIVE_INFINITY): boolean {
    const nowMs = this.#store.nowMs();
    if (name !== this.#name || nowMs - this.#lastEditMs > restMs) this.#step = null;
    this.#name = name;
    this.#lastEditMs = nowMs;
    const changed = command(!this.#isStepOpen());
    if (changed) this.#step = this.#store.history.openStep;
    return changed;
  }

  /** Ends the gesture. Its step is dropped when everything is back where it was; true when it stays. */
  end(): boolean {
    const { history, project } = this.#store;
    const isStepOpen = this.#isStepOpen();
    this.#name = null;
    this.#step = null;
    if (!isStepOpen) return false;
    if (history.undoStack.at(-1) !== JSON.stringify(project)) return true;
    history.discardLast();
    return false;
  }

  #isStepOpen(): boolean {
    return this.#step !== null && this.#step === this.#store.history.openStep;
  }
}
