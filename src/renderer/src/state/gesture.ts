import type { Touched } from './change';
import { copyOf } from './copyOf';
import type { DocumentStore } from './documentStore';

/** What the moves of a drag change. */
export interface Dragged {
  /** Parts of the document. */
  readonly records: readonly object[];
  /** Puts back what is not in the records. */
  readonly putBack?: () => void;
}

interface Found {
  readonly dragged: Dragged;
  /** Copies of the records. */
  readonly were: readonly object[];
  /** Where each move begins with the playhead. */
  playheadSec: number;
  /** Where the last move has left the playhead. */
  playheadLeftSec: number;
}

interface GestureRun {
  readonly name: string;
  /** Its undo step; null until something has changed. */
  step: number | null;
  lastEditMs: number;
  /** What a drag changes, as it found that. */
  found: Found | null;
}

/**
 * The one edit that goes on for a while: a drag, a run of wheel notches, a burst of typing. Its first real change
 * opens an undo step, the later ones join it. Anything that closes that step in between, such as an undo, makes
 * the next change open a new one.
 *
 *   a drag    each move: gesture.drag('slide event', () => ({ records: [event] }), () => ...), on release: gesture.end()
 *   a wheel   each notch: gesture.edit('wheel scale', () => ..., 400)
 *   typing    each key: gesture.edit(`words of ${asset.id}`, () => ...), on leaving the field: gesture.end()
 */
export class Gesture {
  readonly #store: DocumentStore;
  #run: GestureRun | null = null;
  #isEditing = false;
  #drop: (() => void) | null = null;

  constructor(store: DocumentStore) {
    this.#store = store;
  }

  /**
   * Makes one change of the gesture with this name, which begins unless it is under way; after a pause of more
   * than `restMs` it begins anew. The change answers what it touched, as for `store.edit`; this, whether anything.
   */
  edit(name: string, change: () => Touched | boolean, restMs = Number.POSITIVE_INFINITY): boolean {
    return this.run(name, (newUndoStep) => this.#store.edit(change, newUndoStep), restMs);
  }

  /**
   * Makes one move of a drag. `find` tells the first one what they all change; each then begins with that as the drag
   * found it, so that one that goes back leaves nothing behind. The move answers what a change of it touches.
   *
   * Events, tints, grades and drawn clips are dragged by it. The tools that move, trim and stretch clips on the timeline
   * keep what they need themselves and go by `edit`, as do drags that only set a value.
   */
  drag<What extends Dragged>(name: string, find: () => What, move: (dragged: What) => Touched): boolean {
    return this.edit(name, () => {
      const found = this.#found(find);
      const { dragged, were } = found;
      const before = JSON.stringify(dragged.records);
      this.#putPlayheadBack(found);
      dragged.putBack?.();
      for (const [at, record] of dragged.records.entries()) putBack(record, were[at] as object);
      const touched = move(dragged as What);
      found.playheadLeftSec = this.#store.playheadSec;
      return JSON.stringify(dragged.records) !== before && touched;
    });
  }

  /** Makes one change by a command that edits the store itself. It is told whether to take an undo step. */
  run(name: string, command: (newUndoStep: boolean) => boolean, restMs = Number.POSITIVE_INFINITY): boolean {
    const nowMs = this.#store.nowMs();
    let run = this.#run;
    if (run?.name !== name || nowMs - run.lastEditMs > restMs) {
      run = { name, step: null, lastEditMs: nowMs, found: null };
    }
    this.#run = run;
    run.lastEditMs = nowMs;
    if (run.step !== null && !this.#isStepOpen()) Object.assign(run, { step: null, found: null });
    const wasEditing = this.#isEditing;
    this.#isEditing = true;
    try {
      const changed = command(run.step === null);
      if (changed) run.step = this.#store.history.openStep;
      // Other edits may come before the next change.
      else if (run.step === null) run.found = null;
      return changed;
    } finally {
      this.#isEditing = wasEditing;
    }
  }

  /** Ends the gesture. Its step is dropped when everything is back where it was; true when it stays. */
  end(): boolean {
    const isStepOpen = this.#isStepOpen();
    this.#run = null;
    if (!isStepOpen) return false;
    const { history, project } = this.#store;
    if (!history.isUnchanged(project)) return true;
    history.discardLast();
    return false;
  }

  /** Ends the gesture and puts everything back where it was. */
  cancel(): void {
    const isStepOpen = this.#isStepOpen();
    const found = this.#run?.found;
    this.#run = null;
    this.#drop = null;
    if (!isStepOpen) return;
    if (found) this.#putPlayheadBack(found);
    this.#store.undo();
    this.#store.history.forgetUndone();
  }

  /**
   * A pointer holds part of the document from now on. Keys still work meanwhile: before any other edit `drop` is
   * called, which has to let go as the pointer would. Answers how to end the hold.
   */
  hold(drop: () => void): () => void {
    this.#drop = drop;
    return () => {
      if (this.#drop === drop) this.#drop = null;
    };
  }

  /** Whether a pointer holds part of the document. */
  get isHeld(): boolean {
    return this.#drop !== null;
  }

  /** Lets go of what a pointer holds, unless it is the one that edits. */
  letGo(): void {
    const drop = this.#drop;
    if (!drop || this.#isEditing) return;
    this.#drop = null;
    drop();
  }

  /** Noted by the first change of the gesture. */
  #found(find: () => Dragged): Found {
    const earlier = this.#run?.found;
    if (earlier) return earlier;
    const dragged = find();
    const { playheadSec } = this.#store;
    const were = dragged.records.map(copyOf);
    const found = { dragged, were, playheadSec, playheadLeftSec: playheadSec };
    if (this.#run) this.#run.found = found;
    return found;
  }

  /** Once it has gone on by itself, as while the edit plays, it goes on from there. */
  #putPlayheadBack(found: Found): void {
    if (this.#store.playheadSec === found.playheadLeftSec) this.#store.playheadSec = found.playheadSec;
    else found.playheadSec = this.#store.playheadSec;
  }

  #isStepOpen(): boolean {
    const step = this.#run?.step ?? null;
    return step !== null && step === this.#store.history.openStep;
  }
}

/** The record itself stays: others hold it, such as the store's index. */
function putBack(record: object, was: object): void {
  for (const field of Object.keys(record)) Reflect.deleteProperty(record, field);
  Object.assign(record, copyOf(was));
}
