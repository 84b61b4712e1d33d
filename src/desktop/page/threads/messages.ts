// What a page and its threads tell each other.

/** What a thread can do, by name. Arguments and answers are copied on their way, but for what was `moved`. */
export type Jobs = Readonly<Record<string, (...args: never[]) => unknown>>;

export interface Ask {
  /** Null when nobody waits for the answer. */
  readonly id: number | null;
  readonly job: string;
  readonly args: readonly unknown[];
}

export type FromThread =
  | { readonly kind: 'answer'; readonly id: number; readonly answer: unknown }
  | { readonly kind: 'failed'; readonly id: number; readonly why: string }
  | { readonly kind: 'news'; readonly news: unknown };

const movedParts = new WeakMap<object, readonly Transferable[]>();

/** Has these parts of a value go over to the other side, where they would be copied; by default the value itself. */
export function moved<Value extends object>(value: Value, parts = [value] as Transferable[]): Value {
  movedParts.set(value, parts);
  return value;
}

export function transferOf(values: readonly unknown[]): Transferable[] {
  return values.flatMap((value) => (value instanceof Object && movedParts.get(value)) || []);
}
