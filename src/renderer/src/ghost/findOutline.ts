import type { GhostMask } from '../state/view';
import type { OutlineTask } from './outlineWorker';

/** Finds the hard shapes of a frame on a thread of its own. The frame goes with it. */
export async function findOutline(task: OutlineTask): Promise<GhostMask> {
  const worker = new Worker(new URL('./outlineWorker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise((found, fail) => {
      worker.onmessage = ({ data }: MessageEvent<GhostMask>) => found(data);
      worker.onerror = ({ message }) => fail(new Error(message || 'the outline could not be found.'));
      worker.postMessage(task, [task.frame]);
    });
  } finally {
    worker.terminate();
  }
}
