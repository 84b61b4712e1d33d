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

export function recordFrom(texts: FieldTexts): unknown {
  const read = (text: ValueText) =>
    typeof text === 'string' ? JSON.parse(text) : text.map((item) => JSON.parse(item));
  return Object.fromEntries([...texts].map(([field, text]) => [field, read(text)]));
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
  const places = new Map(now.map((item, at) => [item, at]));
  return before.map((item, at) => places.get(item) ?? difference(now[at] ?? '', item));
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
  const from = sameLength(shorter, (at, length) => now.startsWith(before.slice(at, at + length), at));
  const fromEnd = sameLength(shorter - from, (at, length) =>
    now.endsWith(before.slice(before.length - at - length, before.length - at), now.length - at),
  );
  return { from, fromEnd, text: ownCopy(before.slice(from, before.length - fromEnd)) };
}

/** How far two texts agree, asked in strides that halve at the first difference. */
function sameLength(longest: number, agree: (at: number, length: number) => boolean): number {
  let same = 0;
  let stride = 2 ** Math.ceil(Math.log2(longest + 1));
  while (stride >= 1) {
    if (same + stride <= longest && agree(same, stride)) same += stride;
    else stride /= 2;
  }
  return same;
}

/** A part of a text would keep the whole text in memory. */
function ownCopy(text: string): string {
  return JSON.parse(JSON.stringify(text)) as string;
}
