import { setTimeout } from 'node:timers/promises';

/** Ends at once with the signal's reason. */
export type Wait = (sec: number, signal: AbortSignal) => Promise<void>;

export const sleep: Wait = async (sec, signal) => {
  await setTimeout(sec * 1000, undefined, { signal });
};
