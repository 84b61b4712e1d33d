import type { DocumentStore } from './documentStore';

/** Runs a command that is told whether to take an undo step. */
export type StepRunner = <Result>(command: (newUndoStep: boolean) => Result) => Result;

/** Makes commands that come one by one a single undo step, unless something else is edited or undone in between. */
export function oneStep({ history }: DocumentStore): StepRunner {
  let step: number | null = null;
  return (command) => {
    const result = command(step === null || step !== history.openStep);
    step = history.openStep;
    return result;
  };
}
