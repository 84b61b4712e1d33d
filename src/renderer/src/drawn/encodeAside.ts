import { moved } from '#desktop/page/threads/messages';
import { Thread } from '#desktop/page/threads/thread';
import { PNG } from './encode';
import type { EncoderJobs } from './encoder';

const encoder = new Thread<EncoderJobs>(
  () => new Worker(new URL('./encoder.ts', import.meta.url), { type: 'module' }),
);

/** For the window, on whose own thread the browser encodes only when it finds it idle, or after a second. */
export async function encodeAside(surface: OffscreenCanvas, options = PNG): Promise<Blob> {
  return await encoder.ask('encode', moved(await createImageBitmap(surface)), options);
}
