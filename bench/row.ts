import type { RunningProgram } from '../tests/support/program';
import type { BareBrowser } from './bareBrowser';

/** One line of the table. */
export interface Row {
  readonly what: string;
  readonly figure: string;
  readonly bar: string;
  /** What this machine does at best, without the program, in the same run. */
  readonly best: string;
}

export type Subject = (program: RunningProgram, bare: BareBrowser) => Promise<readonly Row[]>;

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

export function ms(value: number): string {
  return `${value.toFixed(value < 10 ? 2 : 0)} ms`;
}

/** In milliseconds. */
export async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
