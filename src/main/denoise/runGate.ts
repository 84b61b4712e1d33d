import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { programFolder } from '../folders';
import type { GateJob, GateMessage, Progress } from './gate/gateJob';

const SCRIPT = join(programFolder, 'build/main/gateWorker.js');

/** Cleans a file on a thread of its own and answers the hum tones that were cut. */
export function runGate(job: GateJob, signal: AbortSignal, tell: Progress): Promise<number[]> {
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const worker = new Worker(SCRIPT, { workerData: job });
    const giveUp = () => worker.postMessage('stop');
    signal.addEventListener('abort', giveUp, { once: true });
    worker.on('message', (message: GateMessage) => {
      if (message.kind === 'progress') tell(message.fraction);
      else if (message.kind === 'done') resolve(message.hums);
      else reject(new Error(message.why));
    });
    worker.on('error', reject);
    worker.on('exit', (code) => {
      signal.removeEventListener('abort', giveUp);
      const how = code === 0 ? 'without finishing' : `(${code})`;
      reject(new Error(`the noise reduction worker stopped ${how}.`));
    });
  });
}
