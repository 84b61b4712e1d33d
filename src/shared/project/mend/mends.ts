// Stored documents may be damaged, or written by hand. What is wrong in one is put right in place, so that a sound
// one keeps its text.

import { isRecord } from '../../checks';
import { newId } from '../../ids';

/** Stands for what nothing can be made of. A record that needs it is lost too, a list goes on without it. */
export const LOST = Symbol('lost');

/** Answers what a stored value is to be. */
export type Mend<T> = (stored: unknown) => T | typeof LOST;

/** A line for each member; optional ones that are not named here stay as they are. */
export type Mends<T> = { readonly [K in keyof T]: Mend<T[K]> };

/** Longer than any edit, and short enough to be drawn and counted in frames. */
export const FAR_SEC = 10_000_000;
const FAR = 1_000_000;

export function isNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

/** Moved within its limits. */
export function number(otherwise: number, min: number, max: number): Mend<number> {
  return (stored) => (isNumber(stored) ? Math.min(max, Math.max(min, stored)) : otherwise);
}

/** For pixels and degrees, which have no limits of their own. */
export function anyNumber(otherwise: number): Mend<number> {
  return number(otherwise, -FAR, FAR);
}

/** Lost outside of its limits, where no other value could stand for it. */
export function within(min: number, max: number): Mend<number> {
  return (stored) => (isNumber(stored) && stored >= min && stored <= max ? stored : LOST);
}

export const seconds = within(-FAR_SEC, FAR_SEC);

/** A little before the start is at the start. */
export const timelineSec: Mend<number> = (stored) => {
  const sec = seconds(stored);
  return sec === LOST ? LOST : Math.max(0, sec);
};

export function flag(otherwise: boolean): Mend<boolean> {
  return (stored) => (typeof stored === 'boolean' ? stored : otherwise);
}

export function text(otherwise: string): Mend<string> {
  return (stored) => (typeof stored === 'string' ? stored : otherwise);
}

export function id(prefix: string): Mend<string> {
  return (stored) => (typeof stored === 'string' && stored !== '' ? stored : newId(prefix));
}

export function oneOf<T extends string>(otherwise: T, words: readonly T[]): Mend<T> {
  return (stored) => (words.includes(stored as T) ? (stored as T) : otherwise);
}

export function listOf<T>(mend: Mend<T>): Mend<T[]> {
  return (stored) => {
    const items = Array.isArray(stored) ? stored : [];
    return items.map(mend).filter((item) => item !== LOST) as T[];
  };
}

export function record<T extends object>(mends: Mends<T>): Mend<T> {
  return (stored) => {
    if (!isRecord(stored)) return LOST;
    for (const [name, mend] of Object.entries<Mend<unknown>>(mends)) {
      const mended = mend(stored[name]);
      if (mended === LOST) return LOST;
      if (mended !== undefined) stored[name] = mended;
      else delete stored[name];
    }
    return stored as T;
  };
}

export function otherwise<T>(mend: Mend<T>, make: () => T): Mend<T> {
  return (stored) => {
    const mended = mend(stored);
    return mended === LOST ? make() : mended;
  };
}

/** Left out when it is missing or lost. */
export function optional<T>(mend: Mend<T>): Mend<T | undefined> {
  return (stored) => {
    const mended = stored === undefined ? LOST : mend(stored);
    return mended === LOST ? undefined : mended;
  };
}

/** For a member that may be null, which also stands for a lost one. */
export function orNull<T>(mend: Mend<T>): Mend<T | null> {
  return (stored) => {
    const mended = stored === null ? LOST : mend(stored);
    return mended === LOST ? null : mended;
  };
}
