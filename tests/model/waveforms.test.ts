/*
 * Checks that a waveform is fetched once per file and then kept, whether the fetch worked or
 * failed. The fetching function is handed to the editor, so its calls can be counted.
 */
import { expect, test, vi } from 'vitest';
import { onWaveformLoaded, waveformFor, waveformReady } from '#window/state/waveforms';
import { newEditor } from '../support/editor';

test('a file is asked for once, and everyone hears when its waveform is there', async () => {
  const waveform = { peaksPerSec: 100, peaks: [0.5] };
  const getWaveform = vi.fn(async () => waveform);
  newEditor({ getWaveform });
  // The check runs inside the listener: the waveform has to be stored before anyone is told of it.
  const listener = vi.fn(() => expect(waveformFor('/a.wav')).toBe(waveform));
  onWaveformLoaded(listener);
  expect(waveformFor('/a.wav')).toBeNull();
  expect(await waveformReady('/a.wav')).toBe(waveform);
  expect(listener).toHaveBeenCalledTimes(1);
  expect(getWaveform).toHaveBeenCalledTimes(1);
});

test('a file that cannot be read stays without a waveform', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const getWaveform = vi.fn(() => Promise.reject(new Error('no sound')));
  newEditor({ getWaveform });
  expect(await waveformReady('/bad.wav')).toBeNull();
  // The second request gets the remembered failure, so there is neither another fetch nor another
  // line in the log.
  expect(await waveformReady('/bad.wav')).toBeNull();
  expect(getWaveform).toHaveBeenCalledTimes(1);
  expect(logged).toHaveBeenCalledTimes(1);
});
