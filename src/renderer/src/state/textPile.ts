/** The JSON text of a value, or those of a list's items. */
type ValueText = string | readonly string[];

/** A record as the JSON text of each of its fields, in their order. */
export type FieldTexts = ReadonlyMap<string, ValueText>;

export function fieldTextsOf(record: object): FieldTexts {
  const texts = new Map<string, ValueText>();
  for (const [field, value] of Object.entries(record)) {
    const text = Array.isArray(value) ? value.map((item) => JSON.stringify(item)) : JSON.stringify(value);
    if (text !== undefined) texts.set(field, text);
  }
  return texts;
}

/** The record with these texts. List items that the current one has, too, are taken over from it, not read again. */
export function recordFrom(texts: FieldTexts, textsNow: FieldTexts, now: object): unknown {
  const read = (field: string, text: ValueText) => {
    if (typeof text === 'string') return JSON.parse(text);
    return itemsFrom(text, itemsOf(textsNow.get(field)), Reflect.get(now, field));
  };
  return Object.fromEntries([...texts].map(([field, text]) => [field, read(field, text)]));
}

/** No item is taken over twice, also where several are alike. */
function itemsFrom(
  texts: readonly string[],
  textsNow: readonly string[],
  now: readonly unknown[],
): unknown[] {
  const stays = texts.map((text, at) => text === textsNow[at]);
  const others = new Map<string, unknown>();
  for (const [at, text] of textsNow.entries()) if (!stays[at]) others.set(text, now[at]);
  return texts.map((text, at) => {
    if (stays[at]) return now[at];
    const item = others.get(text) ?? JSON.parse(text);
    others.delete(text);
    return item;
  });
}

export function areSameTexts(some: FieldTexts, others: FieldTexts): boolean {
  if (some.size !== others.size) return false;
  return [...some].every(([field, text]) => isSameText(text, others.get(field)));
}

function isSameText(some: ValueText, other: ValueText | undefined): boolean {
  if (typeof some === 'string' || typeof other !== 'object') return some === other;
  return some.length === other.length && some.every((item, at) => item === other[at]);
}

/** What stood between these places of a text before it became another. */
interface Difference {
  readonly from: number;
  /** Counted from the text's end, which moves with its length. */
  readonly fromEnd: number;
  readonly text: string;
}

/** A list's items before: where the newer list has the same one, or how it differs from the one now at its place. */
type ItemsBefore = readonly (number | Difference)[];

/** By field, in their order; null where nothing differs. */
type Differences = ReadonlyMap<string, Difference | ItemsBefore | null>;

/** Versions of one record. Only the newest is whole; each older one is kept as its difference from the next. */
export class TextPile {
  #newest: FieldTexts | null = null;
  readonly #older: Differences[] = [];
  readonly #maxLength: number;

  constructor(maxLength = Number.POSITIVE_INFINITY) {
    this.#maxLength = maxLength;
  }

  get length(): number {
    return this.#newest ? this.#older.length + 1 : 0;
  }

  get newest(): FieldTexts | null {
    return this.#newest;
  }

  push(texts: FieldTexts): void {
    if (this.#newest) this.#older.push(differences(texts, this.#newest));
    this.#newest = texts;
    if (this.length > this.#maxLength) this.#older.shift();
  }

  pop(): FieldTexts | null {
    const newest = this.#newest;
    const older = this.#older.pop();
    this.#newest = newest && older ? apply(newest, older) : null;
    return newest;
  }

  clear(): void {
    this.#newest = null;
    this.#older.length = 0;
  }
}

function differences(now: FieldTexts, before: FieldTexts): Differences {
  return new Map(
    [...before].map(([field, text]) => {
      const textNow = now.get(field);
      if (isSameText(text, textNow)) return [field, null];
      return [
        field,
        typeof text === 'string' ? difference(wholeText(textNow), text) : itemsBefore(itemsOf(textNow), text),
      ];
    }),
  );
}

function itemsBefore(now: readonly string[], before: readonly string[]): ItemsBefore {
  let places: ReadonlyMap<string, number> | undefined;
  return before.map((item, at) => {
    if (item === now[at]) return at;
    // Most edits leave all items at their places.
    places ??= new Map(now.map((one, place) => [one, place]));
    return places.get(item) ?? difference(now[at] ?? '', item);
  });
}

function apply(now: FieldTexts, older: Differences): FieldTexts {
  return new Map(
    [...older].map(([field, changed]) => {
      const text = now.get(field);
      if (!changed) return [field, text ?? ''];
      if ('text' in changed) return [field, patched(wholeText(text), changed)];
      const items = itemsOf(text);
      const itemAt = (item: number | Difference, at: number) =>
        typeof item === 'number' ? (items[item] ?? '') : patched(items[at] ?? '', item);
      return [field, changed.map(itemAt)];
    }),
  );
}

/** A field may have held a list in one version and something else in another. */
const wholeText = (text: ValueText | undefined): string => (typeof text === 'string' ? text : '');
const itemsOf = (text: ValueText | undefined): readonly string[] => (typeof text === 'object' ? text : []);

function patched(now: string, { from, fromEnd, text }: Difference): string {
  return now.slice(0, from) + text + now.slice(now.length - fromEnd);
}

function difference(now: string, before: string): Difference {
  const shorter = Math.min(now.length, before.length);
  let from = 0;
  while (from < shorter && now.charCodeAt(from) === before.charCodeAt(from)) from += 1;
  let fromEnd = 0;
  const isSame = (back: number) =>
    now.charCodeAt(now.length - back) === before.charCodeAt(before.length - back);
  while (fromEnd < shorter - from && isSame(fromEnd + 1)) fromEnd += 1;
  return { from, fromEnd, text: ownCopy(before.slice(from, before.length - fromEnd)) };
}

/** A part of a text would keep the whole text in memory. */
function ownCopy(text: string): string {
  return JSON.parse(JSON.stringify(text)) as string;
}
