import { parentPort } from 'node:worker_threads';
import { SpectrumAccumulator } from '#shared/spectrum/spectrumAccumulator';

// A thread for the spectrum of one file. It answers every piece of sound, so that no more come than it can take,
// and the null after the last one with the result.

const spectrum = new SpectrumAccumulator();

parentPort?.on('message', (piece: Uint8Array | null) => {
  if (piece) {
    spectrum.push(piece);
    parentPort?.postMessage(null);
  } else {
    const result = spectrum.finish();
    parentPort?.postMessage(result, [result.levels.buffer as ArrayBuffer]);
  }
});
