import { moved } from '#desktop/page/threads/messages';
import { Thread } from '#desktop/page/threads/thread';
import { PNG } from './encode';
import type { EncoderJobs } from './encoder';

const encoder = new Thread<EncoderJobs>(
  () => new Worker(new URL('./encoder.ts', import.meta.url), { type: 'module' }),
);

/** A surface as a file. On the window's own thread the browser would wait for an idle moment, or for a second. */
export async function encodeAside(surface: OffscreenCanvas, options = PNG): Promise<Blob> {
  return await encoder.ask('encode', moved(await createImageBitmap(surface)), options);
}
