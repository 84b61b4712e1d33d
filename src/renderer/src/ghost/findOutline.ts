import { moved } from '#desktop/page/threads/messages';
import { Thread } from '#desktop/page/threads/thread';
import type { GhostMask } from '../state/view';
import type { OutlineJobs } from './outlineWorker';

/** Finds the hard shapes of a frame on a thread of its own. The frame goes with it. */
export async function findOutline(frame: ImageBitmap, zoom: number): Promise<GhostMask> {
  const thread = new Thread<OutlineJobs>(
    () => new Worker(new URL('./outlineWorker.ts', import.meta.url), { type: 'module' }),
  );
  return await thread.ask('find', moved(frame), zoom).finally(() => thread.end());
}
