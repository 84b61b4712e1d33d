import type { ToHost, ToPage } from './messages';

export type Message = ToHost | ToPage;
export type Bytes = Uint8Array<ArrayBuffer>;

/** Counted from the message itself: its arguments, an argument, its members, a list's items, their members. */
const LEVELS_WITH_BYTES = 5;
const HEAD_LENGTH_BYTES = 4;
/** Begins every JSON text; as the first byte of a head's length it would mean two gigabytes of JSON. */
const OPENING_BRACE = 0x7b;

type BytesPlace = readonly (string | number)[];
type Container = Record<string | number, unknown>;

/** The message without its byte arrays, and where each of them belongs, in the order they follow. */
interface Head {
  readonly message: Message;
  readonly byteArrays: readonly { readonly place: BytesPlace; readonly length: number }[];
}

interface FoundBytes {
  readonly place: BytesPlace;
  readonly bytes: Bytes;
}

/**
 * A message is JSON text; one that carries byte arrays is a binary frame with the JSON in front and the bytes
 * behind it. Byte arrays are looked for down to the members of list items inside an argument or an answer,
 * so that a large document is not searched through. As in any JSON, NaN and the infinities arrive as null.
 */
export function encodeMessage(message: Message): string | Bytes {
  return joinParts(encodeParts(message));
}

/** The same as `encodeMessage`, with the byte arrays themselves as parts, so that huge ones are not copied. */
export function encodeParts(message: Message): string | Bytes[] {
  const found: FoundBytes[] = [];
  const bare = withoutBytes(message, LEVELS_WITH_BYTES, [], found) as Message;
  if (found.length === 0) return JSON.stringify(message);
  const byteArrays = found.map(({ place, bytes }) => ({ place, length: bytes.length }));
  const head = new TextEncoder().encode(JSON.stringify({ message: bare, byteArrays } satisfies Head));
  const headLength = new Uint8Array(HEAD_LENGTH_BYTES);
  new DataView(headLength.buffer).setUint32(0, head.length);
  return [headLength, head, ...found.map(({ bytes }) => bytes)];
}

export function joinParts(parts: string | readonly Bytes[]): string | Bytes {
  if (typeof parts === 'string') return parts;
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let position = 0;
  for (const part of parts) {
    whole.set(part, position);
    position += part.length;
  }
  return whole;
}

/** Reads text and frames alike, also text that arrived as bytes. Byte arrays of the result are views of `data`. */
export function decodeMessage(data: string | Bytes): Message {
  if (typeof data === 'string') return JSON.parse(data) as Message;
  if (data[0] === OPENING_BRACE) return JSON.parse(new TextDecoder().decode(data)) as Message;
  const headLength = new DataView(data.buffer, data.byteOffset, data.byteLength).getUint32(0);
  let position = HEAD_LENGTH_BYTES + headLength;
  const headText = new TextDecoder().decode(data.subarray(HEAD_LENGTH_BYTES, position));
  const { message, byteArrays } = JSON.parse(headText) as Head;
  for (const { place, length } of byteArrays) {
    putAt(message, place, new Uint8Array(data.buffer, data.byteOffset + position, length));
    position += length;
  }
  return message;
}

/** Copies only what lies on the way to a byte array; all else is the value given. */
function withoutBytes(value: unknown, levels: number, place: BytesPlace, found: FoundBytes[]): unknown {
  if (value instanceof Uint8Array) {
    found.push({ place, bytes: value as Bytes });
    return null;
  }
  if (levels === 0 || typeof value !== 'object' || value === null) return value;
  const container = value as Container;
  let copy: Container | undefined;
  for (const key of Array.isArray(value) ? value.keys() : Object.keys(value)) {
    const member = container[key];
    if (typeof member !== 'object' || member === null) continue;
    const bare = withoutBytes(member, levels - 1, [...place, key], found);
    if (bare === member) continue;
    copy ??= (Array.isArray(value) ? [...value] : { ...value }) as Container;
    copy[key] = bare;
  }
  return copy ?? value;
}

function putAt(message: Message, place: BytesPlace, bytes: Bytes): void {
  let container = message as unknown as Container;
  for (const [depth, key] of place.entries()) {
    if (!Object.hasOwn(container, key)) throw new Error('The message does not match its byte arrays.');
    if (depth === place.length - 1) container[key] = bytes;
    else container = container[key] as Container;
  }
}
