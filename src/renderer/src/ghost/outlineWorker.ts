import { moved } from '#desktop/page/threads/messages';
import { serve } from '#desktop/page/threads/serve';
import type { GhostMask } from '../state/view';
import { ghostEdgeMaskZoomed } from './zoomedEdgeMask';

const jobs = {
  /** Two million pixels take a tenth of a second, in which the window would stand still. */
  find(frame: ImageBitmap, zoom: number): GhostMask {
    const { width, height } = frame;
    const ctx = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
    if (!ctx) throw new Error('no drawing surface.');
    ctx.drawImage(frame, 0, 0);
    const mask = ghostEdgeMaskZoomed(ctx.getImageData(0, 0, width, height).data, width, height, zoom);
    return moved(mask, [mask.data.buffer]);
  },
};
export type OutlineJobs = typeof jobs;

serve(jobs);
