import type { WaveformPeaks } from '#shared/types/media';
import { onFileChanged } from './fileChanges';
import { LoadingCache } from './loadingCache';
import { logError } from './log';
import { ports } from './ports';

// The peaks of media files.

const waveforms = new LoadingCache<WaveformPeaks>((path, error) =>
  logError(`Velloc: no waveform for ${path}`, error),
);

onFileChanged((path) => waveforms.renew(path));

/** The peaks when they are there; the first call for a path asks for them. */
export function waveformFor(path: string): WaveformPeaks | null {
  return waveforms.get(path, () => ports.main.getWaveform(path));
}

/** Answers once the peaks are there, or with null when the file's sound cannot be read. */
export function waveformReady(path: string): Promise<WaveformPeaks | null> {
  return waveforms.ready(path, () => ports.main.getWaveform(path));
}

/** Hears of every file whose peaks arrive. */
export function onWaveformLoaded(listener: () => void): void {
  waveforms.onLoaded(listener);
}
