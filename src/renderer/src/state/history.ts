import type { Project } from '#shared/types/project';

export const MAX_STEPS = 200;

/** The undo and redo steps, each the JSON text of a whole project, newest last. */
export class History {
  readonly undoStack: string[] = [];
  readonly redoStack: string[] = [];
  /**
   * The number of the newest undo step while further changes may still join it; null once something was undone,
   * redone, dropped or loaded.
   */
  openStep: number | null = null;
  #stepsTaken = 0;

  /** Takes a step. It goes before the change, so that undo brings back what was there. */
  checkpoint(project: Project): void {
    this.addStep(JSON.stringify(project));
  }

  addStep(projectText: string): void {
    this.#pushUndo(projectText);
    this.redoStack.length = 0;
    this.#stepsTaken += 1;
    this.openStep = this.#stepsTaken;
  }

  /** Drops the newest step, whose edit changed nothing, and answers its text. */
  discardLast(): string | undefined {
    this.openStep = null;
    return this.undoStack.pop();
  }

  undo(current: Project): Project | null {
    const text = this.undoStack.pop();
    if (text === undefined) return null;
    this.openStep = null;
    this.redoStack.push(JSON.stringify(current));
    return JSON.parse(text) as Project;
  }

  redo(current: Project): Project | null {
    const text = this.redoStack.pop();
    if (text === undefined) return null;
    this.openStep = null;
    this.#pushUndo(JSON.stringify(current));
    return JSON.parse(text) as Project;
  }

  clear(): void {
    this.openStep = null;
    this.undoStack.length = 0;
    this.redoStack.length = 0;
  }

  #pushUndo(projectText: string): void {
    this.undoStack.push(projectText);
    if (this.undoStack.length > MAX_STEPS) this.undoStack.shift();
  }
}
