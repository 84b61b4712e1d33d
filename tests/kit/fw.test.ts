/*
 * Checks the feedback functions with the global `Faywick` absent, where listeners still hear each
 * line, and with a pretend kit whose calls can be counted. The teardown takes the pretend kit and
 * the silenced console away again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bump, complete, dragThresholdPx, refuse, status, tapStatus } from '#window/faywick/fw';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('whoever listens hears every line, also when the kit did not load', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const lines: [string, boolean][] = [];
  const stop = tapStatus((message, isRefusal) => lines.push([message, isRefusal]));
  status('Saved.');
  refuse(null, 'Undo: nothing to undo.');
  bump('Trim: there is no more of this clip.');
  complete();
  stop();
  // Stopping a second time must not throw.
  stop();
  status('Not heard.');
  expect(lines).toEqual([
    ['Saved.', false],
    ['Undo: nothing to undo.', true],
    ['Trim: there is no more of this clip.', true],
  ]);
  // Without the kit, the lines marked as refusals also go to the console. 'Saved.' does not, so
  // the first line is left out of the comparison.
  expect(warn.mock.calls.flat()).toEqual(lines.slice(1).map(([message]) => message));
  expect(dragThresholdPx()).toBe(4);
});

test('a limit met in a drag knocks and turns the line red, but shakes nothing', () => {
  const kit = { status: vi.fn(), tone: vi.fn(), refuse: vi.fn(), complete: vi.fn() };
  vi.stubGlobal('Faywick', kit);
  bump('Trim: there is no more of this clip.');
  expect(kit.status).toHaveBeenCalledExactlyOnceWith('Trim: there is no more of this clip.', true);
  expect(kit.tone.mock.calls.map(([hz]) => hz)).toEqual([240, 1200]);
  expect(kit.refuse).not.toHaveBeenCalled();
  expect(kit.complete).not.toHaveBeenCalled();
});
