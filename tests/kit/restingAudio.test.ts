/*
 * Checks on a faked clock when the audio output asks its device to rest and to wake.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { restingAudio } from '#faywick/restingAudio';

/** A sound device that tells what it was asked for last, before it has done so. */
class PretendDevice {
  asked = 'nothing';
  /**
   * Stays 'running' even after a suspend, so the next sound must ask for a resume without relying
   * on the state.
   */
  readonly state = 'running';

  async resume(): Promise<void> {
    this.asked = 'resume';
  }

  async suspend(): Promise<void> {
    this.asked = 'suspend';
  }
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the sound device rests in a window that nobody uses and is back for the next sound', () => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', PretendDevice);
  const output = restingAudio();
  const device = output() as unknown as PretendDevice;
  // A sound each second for a minute: the quiet time must count from the last one, not from the
  // first.
  for (let sec = 0; sec < 60; sec += 1) {
    vi.advanceTimersByTime(1000);
    output();
  }
  expect(device.asked).toBe('resume');
  for (let times = 0; times < 2; times += 1) {
    vi.advanceTimersByTime(25_000);
    expect(device.asked).toBe('suspend');
    output();
    expect(device.asked).toBe('resume');
  }
});
