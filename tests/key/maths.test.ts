/*
 * Checks the arithmetic of a key on plain numbers, without a window. Single colours go through
 * keyFunction first, then come the table's cache key and the edge amounts. The later tests run
 * chokeMatte on small mattes and keyPixels on a drawn disc, where a pixel's result also depends on
 * its neighbours. Positions are worked out by hand as y * width + x, times 4 where the data has
 * four channels.
 */
import { expect, test } from 'vitest';
import type { Rgb } from '#shared/grade/rgb';
import { bakeKeyLut, keyFunction, keyLutKey } from '#shared/key/chromaKeyMath';
import { withKeyMode } from '#shared/key/keyAmounts';
import { keyEdgeOf, ringOffsets } from '#shared/key/keyEdge';
import { chokeMatte, keyPixels } from '#shared/key/keyPixels';
import { type ChromaKey, defaultChromaKey } from '#shared/types/key';

const GREEN = '#10c040';
const keyOf = (changes: Partial<ChromaKey>, color = GREEN) => ({ ...defaultChromaKey(color), ...changes });
/**
 * The changes are spread last, so they win over the amounts that withKeyMode sets.
 */
const black = (changes: Partial<ChromaKey> = {}) => ({
  ...withKeyMode(defaultChromaKey('#010101'), 'luma'),
  ...changes,
});

/** What is left of a colour, 0 to 255, and how much of it stays. */
function keyed(key: ChromaKey, ...color: Rgb): [number, number, number, number] {
  const left = color.map((value) => value / 255) as Rgb;
  // keyFunction returns the share that stays and writes the colour without spill back into the
  // array it is given. So it must run before that array is read for the result.
  const kept = keyFunction(key)(left);
  return [...(left.map((value) => Math.round(value * 255)) as Rgb), kept];
}

// The half-and-half colour is the exact middle of GREEN, 16 192 64, and the grey 128 128 128: that
// gives 72 160 96. 'partly' asks for a share strictly between 0 and 1, as the exact one depends on
// the default amounts.
test.each<[string, ChromaKey, Rgb, number | 'partly']>([
  ['the screen goes at any tolerance', keyOf({ tolerance: 0 }), [16, 192, 64], 0],
  ['grey stays', keyOf({}), [128, 128, 128], 1],
  ['skin stays', keyOf({}), [217, 153, 128], 1],
  ['dark hair stays', keyOf({}), [13, 10, 8], 1],
  ['half screen and half grey is half seen', keyOf({}), [72, 160, 96], 'partly'],
  ['a wide tolerance takes that, too', keyOf({ tolerance: 60, softness: 5 }), [72, 160, 96], 0],
  ['a grey screen keys nothing', keyOf({}, '#808080'), [16, 192, 64], 1],
  ['what is as dark as a picked black goes', black(), [1, 1, 0], 0],
  ['what is hardly brighter is half seen', black(), [5, 5, 5], 'partly'],
  ['a dark dress stays', black(), [148, 61, 58], 1],
  ['a picked white takes what is light', { ...black(), color: '#ffffff' }, [255, 255, 255], 0],
])('%s', (_, key, color, kept) => {
  const found = keyed(key, ...color)[3];
  if (kept === 'partly') expect(found > 0 && found < 1).toBe(true);
  else expect(found).toBeCloseTo(kept, 6);
});

test("spill takes the screen's cast off and leaves other colours", () => {
  const [red, green, blue] = keyed(keyOf({ spill: 100 }, '#00ff00'), 100, 140, 100);
  expect([red, green, blue]).toEqual([129, 129, 129]);
  expect(keyed(keyOf({ spill: 100 }), 230, 51, 51).slice(0, 3)).toEqual([230, 51, 51]);
  // A luma key leaves the green cast alone, even with spill at 100.
  expect(keyed(black({ spill: 100 }), 100, 140, 100).slice(0, 3)).toEqual([100, 140, 100]);
});

test('keys share a table where only their edges differ', () => {
  // Choke, core and the case of the hex colour must stay out of the cache key, while the mode must
  // be part of it.
  expect(keyLutKey(keyOf({ choke: 3 }))).toBe(keyLutKey(keyOf({ core: 9 }, GREEN.toUpperCase())));
  expect(keyLutKey(black())).not.toBe(keyLutKey({ ...black(), mode: 'chroma' as never }));
});

test('the edge counts choke and core, and old keys have none', () => {
  expect(keyEdgeOf(keyOf({}))).toBeNull();
  // The ring is choke plus core, here 3 + 5 = 8, but it is 0 when the core rounds to 0. A choke
  // stops at 20.
  expect(keyEdgeOf(keyOf({ choke: 3, core: 5 }))).toEqual({ choke: 3, ring: 8 });
  expect(keyEdgeOf(keyOf({ choke: 99 }))).toEqual({ choke: 20, ring: 0 });
  expect(keyEdgeOf(keyOf({ choke: 2.6, core: 0.4 }))).toEqual({ choke: 3, ring: 0 });
  // The second argument scales both amounts: 4 becomes 2 and 60 becomes 30, so the ring is 2 + 30
  // = 32.
  expect(keyEdgeOf(keyOf({ choke: 4, core: 60 }), 0.5)).toEqual({ choke: 2, ring: 32 });
});

test('in a smaller picture chokes of 1 and 2 pixels differ, too', () => {
  const [width, height] = [12, 9];
  const matte = Uint8Array.from({ length: width * height }, (_, at) => (at % width < 6 ? 255 : 0));
  const left = (choke: number) => {
    const edge = keyEdgeOf(keyOf({ choke }), 0.4);
    return [...chokeMatte(matte, width, height, edge?.choke ?? 0).subarray(4 * width + 4, 4 * width + 6)];
  };
  // The scaled chokes are 0.4, 0.8 and 1.6 pixels, and a fraction blends two whole chokes. At 0.4
  // the last white column keeps 255 * 0.6 = 153. At 1.6 it is gone, and the column before it keeps
  // 255 * 0.4 = 102.
  expect([left(1), left(2), left(4)]).toEqual([
    [255, 153],
    [255, 51],
    [102, 0],
  ]);
});

test.each([1, 2, 5, 13, 80])('a ring of %i pixels is the same on all sides', (radius) => {
  const offsets = ringOffsets(radius).map(String);
  expect(new Set(offsets).size).toBe(offsets.length);
  expect(offsets).not.toContain('0,0');
  for (const [right, down] of ringOffsets(radius)) {
    // Offsets are compared as text, where minus zero also reads "0", so points on the axes match
    // their mirror images.
    expect(offsets).toContain(String([-right, down]));
    expect(offsets).toContain(String([right, -down]));
  }
});

test('a choke takes the least of the square around each pixel', () => {
  const [width, height, radius] = [9, 7, 2];
  const matte = Uint8Array.from({ length: width * height }, (_, at) => (at * 97) % 256);
  const expected = Uint8Array.from(matte, (_, at) => {
    // This slow search goes over existing pixels only, so what lies beyond the border does not
    // count as 0.
    const near = matte.filter((__, other) => {
      const across = Math.abs((other % width) - (at % width));
      const down = Math.abs(Math.floor(other / width) - Math.floor(at / width));
      return Math.max(across, down) <= radius;
    });
    return Math.min(...near);
  });
  expect([...chokeMatte(matte, width, height, radius)]).toEqual([...expected]);
});

/** A disc of skin on a green screen, with a spot of the screen's green in its middle. */
function discPicture() {
  const data = new Uint8ClampedArray(40 * 40 * 4);
  for (let at = 0; at < 40 * 40; at++) {
    const distance = Math.hypot((at % 40) - 20, Math.floor(at / 40) - 20);
    // The spot has exactly the colour of the screen, so only its place inside the disc can save
    // it.
    data.set(distance > 14 || distance < 3.5 ? [20, 190, 60, 255] : [180, 120, 110, 255], at * 4);
  }
  return { data, width: 40, height: 40 };
}

test('core protect keeps green inside the subject, and a choke eats into its edge', () => {
  const key = defaultChromaKey('#14be3c');
  const pixelsWith = (choke: number, core: number) => {
    const pixels = keyPixels(bakeKeyLut(key), keyEdgeOf({ ...key, choke, core }), discPicture());
    return (x: number, y: number) => [...pixels.subarray((y * 40 + x) * 4, (y * 40 + x) * 4 + 4)];
  };
  const kept = pixelsWith(0, 6);
  expect(kept(20, 20)).toEqual([20, 190, 60, 255]);
  expect(kept(2, 2)[3]).toBe(0);
  const choked = pixelsWith(1, 0);
  // Pixel 7,20 is skin, but its neighbour 6,19 is 14.04 from the middle and so is screen: a choke
  // of 1 clears it. All neighbours of 8,20 are skin. Without a core the spot in the middle goes,
  // too.
  expect([choked(20, 20)[3], choked(7, 20)[3], choked(8, 20)[3]]).toEqual([0, 0, 255]);
});

test('a see-through part of a picture stays so, and the matte shows what is kept', () => {
  const picture = discPicture();
  picture.data[(10 * 40 + 20) * 4 + 3] = 100;
  const table = bakeKeyLut(defaultChromaKey('#14be3c'));
  // This pixel lies on the skin, 10 from the middle, so the key keeps it whole and its own alpha
  // of 100 must come through.
  expect(keyPixels(table, null, picture)[(10 * 40 + 20) * 4 + 3]).toBe(100);
  const matte = keyPixels(table, null, picture, true);
  expect([...matte.subarray(0, 4)]).toEqual([0, 0, 0, 255]);
  expect([...matte.subarray((10 * 40 + 21) * 4, (10 * 40 + 21) * 4 + 4)]).toEqual([255, 255, 255, 255]);
});
