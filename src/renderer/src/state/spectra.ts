import { fileNameOf } from '#shared/paths';
import type { SpectrumLevels } from '#shared/types/media';
import { onFileChanged } from './fileChanges';
import { LoadingCache } from './loadingCache';
import { logError } from './log';
import { ports } from './ports';

// How loud each band of pitches is along a media file.

const spectra = new LoadingCache<SpectrumLevels>((path, error) =>
  logError(`Sorvane: no spectrum for ${path}`, error),
);

onFileChanged((path) => spectra.renew(path));

/** The spectrum when it is there; the first call for a path asks for it. */
export function spectrumFor(path: string): SpectrumLevels | null {
  return spectra.get(path, () => {
    ports.feedback.status(`Reading the spectrum of ${fileNameOf(path)}...`);
    return ports.main.getSpectrum(path);
  });
}

/** Answers once the spectrum is there, or with null when the file's sound cannot be read. */
export function spectrumReady(path: string): Promise<SpectrumLevels | null> {
  return spectra.ready(path, () => ports.main.getSpectrum(path));
}

/** Hears of every file whose spectrum arrives. */
export function onSpectrumLoaded(listener: () => void): void {
  spectra.onLoaded(listener);
}
