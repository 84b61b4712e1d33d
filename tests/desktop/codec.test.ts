/*
 * Sends messages through encodeMessage and decodeMessage and expects them back unchanged. A
 * message without byte arrays becomes text; one that holds any, even an empty one or one deep
 * inside a list, becomes a binary frame.
 */
import { expect, test } from 'vitest';
import { decodeMessage, encodeMessage } from '#desktop/wire/codec';

const png = new Uint8Array([137, 80, 78, 71]);

test.each([
  ['plain values as text', { title: 'Ä "quoted" 🎬', items: [1, null, true] }, 'string'],
  ['a byte array alone', png, 'object'],
  ['an empty byte array', new Uint8Array(), 'object'],
  ['a list of byte arrays', [png, new Uint8Array([1])], 'object'],
  ['byte arrays in the members of list items', { frames: [{ startSec: 1 }, { startSec: 2, png }] }, 'object'],
])('%s cross unchanged', (_what, value, kind) => {
  const call = { type: 'call', id: 7, name: 'save', args: ['first', value] } as const;
  const encoded = encodeMessage(call);
  expect(typeof encoded).toBe(kind);
  expect(decodeMessage(encoded)).toEqual(call);
});

test('sending leaves the sender its byte arrays', () => {
  const value = { frames: [{ png }] };
  // The same object is looked at after encoding: taking the bytes out of it in place would change
  // the sender's own data.
  encodeMessage({ type: 'answer', id: 1, value });
  expect(value).toEqual({ frames: [{ png }] });
});

test('a frame is also read from the middle of a larger buffer', () => {
  const frame = encodeMessage({ type: 'push', name: 'levels', payload: { png } }) as Uint8Array<ArrayBuffer>;
  const buffer = new Uint8Array(frame.length + 3);
  // The frame begins at byte 3, so reading from the start of the underlying buffer, or counting on
  // aligned offsets, would fail.
  buffer.set(frame, 3);
  expect(decodeMessage(buffer.subarray(3))).toEqual({ type: 'push', name: 'levels', payload: { png } });
});
