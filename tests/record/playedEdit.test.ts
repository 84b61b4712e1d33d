/*
 * Checks, on a fake clock and a played sound position, how playedEdit works out the moment from
 * which the edit is heard.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlaybackClock } from '#window/playback/playbackClock';
import type { ProjectStore } from '#window/state/projectStore';
import { playedEdit } from '#window/ui/record/playedEdit';

vi.mock('#window/playback/audioChain', () => ({
  audioContext: () => ({ baseLatency: 0.01, outputLatency: 0.03 }),
}));

beforeEach(() => {
  vi.useFakeTimers({ now: 5000 });
  vi.stubGlobal('window', globalThis);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the edit is heard as late as its sound lies behind the playhead and takes to the speakers', () => {
  let soundSec = 2;
  const clock = { isPlaying: false, soundSec: () => soundSec, play: () => {}, pause: () => {} };
  const edit = playedEdit({ playheadSec: 2 } as ProjectStore, clock as PlaybackClock);
  edit.begin();
  clock.isPlaying = true;
  // Still catching up, in step, then over and started anew.
  for (const sec of [2.7, 3.95, 4.95, 5.95, 0.5, 1.5]) {
    soundSec = sec;
    vi.advanceTimersByTime(1000);
  }
  edit.end();
  // At 7000 ms the sound has moved 1.95 s in 2 s, so it lies 50 ms behind, and stays so until the
  // restart. The two latencies add 10 + 30 ms.
  expect(edit.heardFromMs()).toBeCloseTo(5000 + 50 + 40);
});
