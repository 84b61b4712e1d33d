import type { Project } from '#shared/types/project';
import { type HeldTime, StepMarks } from './ops/time/stepMarks';
import { areSameTexts, type FieldTexts, fieldTextsOf, recordFrom, TextPile } from './textPile';

const MAX_STEPS = 200;

export interface Restored {
  readonly project: Project;
  /** Where times of the window's own lie in the restored project. */
  readonly timesAfter: (times: readonly HeldTime[]) => HeldTime[];
}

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
  /** What each step did to time, beside the two stacks. */
  readonly #undoTimes: StepMarks[] = [];
  readonly #redoTimes: StepMarks[] = [];

  /** Takes a step. It goes before the change, so that undo brings back what was there. */
  checkpoint(project: Project): void {
    this.addStep(fieldTextsOf(project));
  }

  addStep(project: FieldTexts): void {
    this.undoStack.push(project);
    this.#undoTimes.push(new StepMarks());
    if (this.#undoTimes.length > this.undoStack.length) this.#undoTimes.shift();
    this.redoStack.clear();
    this.#redoTimes.length = 0;
    this.#stepsTaken += 1;
    this.openStep = this.#stepsTaken;
  }

  /** What the newest step does to time. */
  get stepMarks(): StepMarks | undefined {
    return this.#undoTimes.at(-1);
  }

  /** Drops the newest step, whose edit changed nothing, and answers what it held. */
  discardLast(): FieldTexts | null {
    this.openStep = null;
    this.#undoTimes.pop();
    return this.undoStack.pop();
  }

  /** Whether everything is as the newest step found it. */
  isUnchanged(project: Project): boolean {
    const { newest } = this.undoStack;
    return newest !== null && areSameTexts(newest, fieldTextsOf(project));
  }

  undo(current: Project): Restored | null {
    const project = this.#step(this.undoStack, this.redoStack, current);
    const time = this.#undoTimes.pop();
    if (!project || !time) return null;
    this.#redoTimes.push(time);
    return { project, timesAfter: (times) => time.undone(times) };
  }

  redo(current: Project): Restored | null {
    const project = this.#step(this.redoStack, this.undoStack, current);
    const time = this.#redoTimes.pop();
    if (!project || !time) return null;
    this.#undoTimes.push(time);
    return { project, timesAfter: (times) => time.redone(times) };
  }

  /** The newest undone step can't be redone. */
  forgetUndone(): void {
    this.redoStack.pop();
    this.#redoTimes.pop();
  }

  clear(): void {
    this.openStep = null;
    for (const kept of [this.undoStack, this.redoStack]) kept.clear();
    for (const kept of [this.#undoTimes, this.#redoTimes]) kept.length = 0;
  }

  #step(from: TextPile, to: TextPile, current: Project): Project | null {
    const texts = from.pop();
    if (!texts) return null;
    this.openStep = null;
    const textsNow = fieldTextsOf(current);
    to.push(textsNow);
    return recordFrom(texts, textsNow, current) as Project;
  }
}
