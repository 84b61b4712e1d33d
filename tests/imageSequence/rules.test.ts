/*
 * Pins down the pure rules behind image sequences: the order of pictures, which files count as
 * frames, frame rates and names. Nothing here touches a disk, as listings are plain strings.
 */
import { expect, test } from 'vitest';
import {
  cleanVideoName,
  compareNames,
  folderName,
  fpsProblem,
  fpsRate,
  pickFrames,
} from '#shared/imageSequence/sequenceRules';

test('pictures play in the order of their numbers', () => {
  // Numbers compare by value, so 9 comes before 10, and capitals do not matter. Where the values
  // are equal, f_1 goes before f_01.
  const names = ['shot10.png', 'shot2.png', 'f_01.png', 'Shot1.png', 'f_1.png', 'shot100.png', 'shot9.png'];
  expect(names.sort(compareNames).join(' ')).toBe(
    'f_1.png f_01.png Shot1.png shot2.png shot9.png shot10.png shot100.png',
  );
});

// In the first row thumb.jpg is the one picture skipped; the text, the film and the ._ file are
// not counted. jpg and jpeg are one type, and the tie of tga and bmp goes to tga.
test.each([
  ['a2.png a1.png thumb.jpg notes.txt ._a1.png a3.PNG out.mp4', 'a1.png a2.png a3.PNG', 'png', 1],
  ['x.jpg y.jpeg', 'x.jpg y.jpeg', 'jpg', 0],
  ['one.tga two.bmp', 'one.tga', 'tga', 1],
  ['notes.txt', '', '', 0],
])('of %s the frames are the largest group of one type', (listing, frames, type, skipped) => {
  expect(pickFrames(listing.split(' '))).toEqual({
    names: frames.split(' ').filter(Boolean),
    type,
    skipped,
  });
});

test('rates of television are exact, others as typed, and wrong ones are refused', () => {
  expect([23.976, 29.97, 59.94, 24, 12.5].map(fpsRate)).toEqual([
    ...['24000/1001', '30000/1001', '60000/1001', '24', '12.5'],
  ]);
  expect([0, 121, Number.NaN, 24].map(fpsProblem)).toEqual([
    ...['Frame rate must be 1 to 120 frames a second.', 'Frame rate must be 1 to 120 frames a second.'],
    ...['Type a frame rate, such as 24.', ''],
  ]);
});

test('names are made fit for every system', () => {
  expect([' My:Clip?.mp4 ', 'a/b\\c.', '  ?? '].map(cleanVideoName)).toEqual(['MyClip', 'abc', '']);
  // Windows takes these for devices.
  expect(['nul', 'Com1.take 2', 'console'].map(cleanVideoName)).toEqual(['nul_', 'Com1_.take 2', 'console']);
  expect(['E:\\Renders\\Walk Cycle\\', '/home/me/frames', 'E:\\', ''].map(folderName)).toEqual([
    ...['Walk Cycle', 'frames', 'E', 'Sequence'],
  ]);
});
