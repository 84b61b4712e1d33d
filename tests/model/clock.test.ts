/*
 * Runs the playback clock of an edit against simulated time and checks where the playhead ends up.
 * Most tests set the playhead, start the clock and let time go by with `edit.pass`, then read
 * clock and store together, since the clock writes its position into the store. The store's wrap
 * mode decides what happens at the end of the edit: go on from the start, stop, or run on for a
 * two-second tail. One test builds its own clock with hand-fed refreshes, and the last two check
 * the end and restart arithmetic alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stopSec } from '#shared/compose/endWrap';
import { endWrapRestartSec, PlaybackClock } from '#window/playback/playbackClock';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;

// The expected numbers below rest on this one clip of 10 seconds; tests that need another length
// replace `edit` themselves.
beforeEach(() => {
  edit = newEditor();
  edit.insert('film', 10);
});

const playing = () => [edit.clock.isPlaying, edit.clock.rate, edit.store.playheadSec];

test('playing follows real time and stops between frames where it is paused', async () => {
  edit.playhead(3);
  edit.clock.play();
  await edit.pass(1000);
  expect(edit.store.playheadSec).toBeCloseTo(4, 6);
  edit.clock.playAt(4);
  expect(edit.clock.mediaRate).toBe(4);
  await edit.pass(500);
  edit.clock.pause();
  await edit.pass(500);
  // Half a second at speed 4 adds 2 to the 4 already reached, and the paused half second adds
  // nothing. The pause also puts the rate back to 1, while the media rate becomes 0.
  expect(edit.clock.mediaRate).toBe(0);
  expect(playing()).toEqual([false, 1, expect.closeTo(6, 1)]);
});

test('at the end Auto Wrap goes on from the start without a stop', async () => {
  const changed = vi.fn();
  edit.clock.onStateChange(changed);
  edit.playhead(9);
  edit.clock.play();
  await edit.pass(2000);
  // 9 + 2 = 11 is one second past the end, so the playhead is at 1. The listener heard the start
  // of playing but not the wrap.
  expect(playing()).toEqual([true, 1, expect.closeTo(1, 1)]);
  expect(changed).toHaveBeenCalledTimes(1);
});

test('Normal stops at the end, and everyone sees the last position before the stop', async () => {
  edit.store.changeView({ wrapMode: 'normal' });
  edit.playhead(9);
  edit.clock.play();
  let seenWhilePlaying = 0;
  edit.store.subscribe(() => {
    // Recorded only while the clock still runs, so a 10 here proves that the final position was
    // sent out before `isPlaying` turned false.
    if (edit.clock.isPlaying) seenWhilePlaying = edit.store.playheadSec;
  });
  await edit.pass(2000);
  expect(playing()).toEqual([false, 1, 10]);
  expect(seenWhilePlaying).toBe(10);
});

test('End Wrap plays two seconds past the end and starts over from what is on screen', async () => {
  edit.store.changeView({ wrapMode: 'end' });
  edit.playhead(9);
  edit.clock.play();
  await edit.pass(4000);
  expect(playing()).toEqual([false, 1, 12]);
  edit.clock.firstVisibleSec = () => 6.5;
  edit.clock.play();
  expect(edit.store.playheadSec).toBe(6.5);
});

test('a range stops at its end unless the speed is changed on the way', async () => {
  edit.clock.playRange(3, 5);
  await edit.pass(3000);
  expect(playing()).toEqual([false, 1, 5]);
  edit.clock.playRange(3, 5);
  // A new speed drops the end of the range: 3 + 2 × 2 = 7 runs past 5.
  edit.clock.playAt(2);
  await edit.pass(2000);
  expect(edit.store.playheadSec).toBeCloseTo(7, 1);
});

test('an empty edit does not play', async () => {
  edit = newEditor();
  edit.clock.play();
  await edit.pass(100);
  expect(playing()).toEqual([false, 1, 0]);
});

test('backwards from the start plays down from the end, also when the nearest frame lies past it', async () => {
  edit = newEditor();
  edit.insert('film', 9.99);
  edit.clock.playAt(-1);
  expect(edit.store.playheadSec).toBe(9.99);
  await edit.pass(1000);
  expect(playing()).toEqual([true, -1, expect.closeTo(8.99, 1)]);

  // The playhead snaps to a frame, here one slightly beyond the real end of 9.99. Playing
  // backwards must carry on from there and not take it for a reason to stop.
  edit.playhead(edit.store.timelineDurationSec());
  expect(edit.store.playheadSec).toBeGreaterThan(9.99);
  await edit.pass(1000);
  expect(edit.clock.isPlaying).toBe(true);
  await edit.pass(10_000);
  expect(playing()).toEqual([false, 1, 0]);
});

test('playing from the last frame starts over instead of stopping at once', async () => {
  edit = newEditor();
  edit.store.changeView({ wrapMode: 'normal' });
  edit.insert('film', 10.01);
  edit.playhead(10.01);
  // Snapping leaves the playhead less than a frame before the end, where playing would stop almost
  // at once.
  expect(edit.store.playheadSec).toBeLessThan(10.01);
  edit.clock.play();
  await edit.pass(1000);
  expect(edit.store.playheadSec).toBeCloseTo(1, 1);
});

test('a refresh with a time from before the press moves nothing, nor does one after the machine has slept', () => {
  const ticks: ((nowMs: number) => void)[] = [];
  const request = (onRefresh: (nowMs: number) => void) => ticks.push(onRefresh);
  const clock = new PlaybackClock(edit.store, { now: () => 1000, request, cancel: () => {} });
  clock.play();
  // The press was at 1000 ms, so 999 would be a step backwards. It is ignored and 1000 stays the
  // reference: the refresh at 1100 then adds exactly 0.1 s.
  ticks[0]?.(999);
  expect(edit.store.playheadSec).toBe(0);
  ticks[1]?.(1100);
  // Nearly an hour between two refreshes adds nothing, but it becomes the new reference, so the
  // next 100 ms count as usual.
  ticks[2]?.(3_600_000);
  expect(edit.store.playheadSec).toBeCloseTo(0.1, 9);
  ticks[3]?.(3_600_100);
  expect(edit.store.playheadSec).toBeCloseTo(0.2, 9);
});

test('playing stops at the end, or after the tail of End Wrap', () => {
  // An edit without length gets no tail, even with End Wrap.
  expect([stopSec(10, true), stopSec(10, false), stopSec(0, true)]).toEqual([12, 10, 0]);
});

// A view that starts beyond the end gives two seconds before the end, 10 - 2 = 8. With an end of 1
// that would be negative, so the answer is 0, as it is for a position that is not a number.
test.each([
  { visibleSec: 6.5, endSec: 10, restartSec: 6.5 },
  { visibleSec: 10.4, endSec: 10, restartSec: 8 },
  { visibleSec: 0, endSec: 10, restartSec: 0 },
  { visibleSec: Number.NaN, endSec: 10, restartSec: 0 },
  { visibleSec: 11, endSec: 1, restartSec: 0 },
])('seen from $visibleSec s, an edit of $endSec s starts over at $restartSec s', (row) => {
  expect(endWrapRestartSec(row.endSec, row.visibleSec)).toBe(row.restartSec);
});
