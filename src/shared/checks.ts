/** Checks of values that come from outside, each of which also names the type of what it lets through. */

export interface Check<T> {
  /** What it lets through, as words that follow "must be". */
  readonly wants: string;
  readonly accepts: (value: unknown) => value is T;
}

function check<T>(wants: string, accepts: (value: unknown) => boolean): Check<T> {
  return { wants, accepts: accepts as (value: unknown) => value is T };
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export const text = check<string>('text', (value) => typeof value === 'string');
export const flag = check<boolean>('true or false', (value) => typeof value === 'boolean');
export const finiteNumber = check<number>('a number', (value) => Number.isFinite(value));
export const wholeNumber = check<number>('a whole number', (value) => Number.isSafeInteger(value));
export const bytes = check<Uint8Array>('a byte array', (value) => value instanceof Uint8Array);

export function oneOf<const T extends string>(...words: readonly T[]): Check<T> {
  return check(words.map((word) => `"${word}"`).join(' or '), (value) => words.includes(value as T));
}

export function listOf<T>(item: Check<T>): Check<T[]> {
  return check(
    `a list (each item ${item.wants})`,
    (value) => Array.isArray(value) && value.every(item.accepts),
  );
}

export function orNull<T>(inner: Check<T>): Check<T | null> {
  return check(`${inner.wants} or null`, (value) => value === null || inner.accepts(value));
}

export function optional<T>(inner: Check<T>): Check<T | undefined> {
  return check(`${inner.wants} or left out`, (value) => value === undefined || inner.accepts(value));
}

/**
 * A record whose named members pass their checks; other members pass unseen. T may say more than the members
 * checked here: whoever reads the rest of a document checks it where it is read.
 */
export function recordWith<T extends object>(
  members: { readonly [K in keyof T]?: Check<unknown> },
): Check<T> {
  const entries = Object.entries(members) as [string, Check<unknown>][];
  const wants = entries.length
    ? `a record (${entries.map(([name, member]) => `${name}: ${member.wants}`).join(', ')})`
    : 'a record';
  return check(
    wants,
    (value) => isRecord(value) && entries.every(([name, member]) => member.accepts(value[name])),
  );
}
