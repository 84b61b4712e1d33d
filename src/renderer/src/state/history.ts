import type { Project } from '#shared/types/project';
import { areSameTexts, type FieldTexts, fieldTextsOf, recordFrom, TextPile } from './textPile';

const MAX_STEPS = 200;

/** The undo and redo steps, each the whole project as it was, newest last. */
export class History {
  readonly undoStack = new TextPile(MAX_STEPS);
  readonly redoStack = new TextPile();
  /**
   * The number of the newest undo step while further changes may still join it; null once something was undone,
   * redone, dropped or loaded.
   */
  openStep: number | null = null;
  #stepsTaken = 0;

  /** Takes a step. It goes before the change, so that undo brings back what was there. */
  checkpoint(project: Project): void {
    this.addStep(fieldTextsOf(project));
  }

  addStep(project: FieldTexts): void {
    this.undoStack.push(project);
    this.redoStack.clear();
    this.#stepsTaken += 1;
    this.openStep = this.#stepsTaken;
  }

  /** Drops the newest step, whose edit changed nothing, and answers what it held. */
  discardLast(): FieldTexts | null {
    this.openStep = null;
    return this.undoStack.pop();
  }

  /** Whether everything is as the newest step found it. */
  isUnchanged(project: Project): boolean {
    const { newest } = this.undoStack;
    return newest !== null && areSameTexts(newest, fieldTextsOf(project));
  }

  undo(current: Project): Project | null {
    return this.#step(this.undoStack, this.redoStack, current);
  }

  redo(current: Project): Project | null {
    return this.#step(this.redoStack, this.undoStack, current);
  }

  clear(): void {
    this.openStep = null;
    this.undoStack.clear();
    this.redoStack.clear();
  }

  #step(from: TextPile, to: TextPile, current: Project): Project | null {
    const texts = from.pop();
    if (!texts) return null;
    this.openStep = null;
    to.push(fieldTextsOf(current));
    return recordFrom(texts) as Project;
  }
}
