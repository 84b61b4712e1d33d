import { ghostEdgeMaskZoomed } from './zoomedEdgeMask';

export interface OutlineTask {
  readonly frame: ImageBitmap;
  readonly zoom: number;
}

// Two million pixels take a tenth of a second, in which the window would stand still.
addEventListener('message', ({ data: { frame, zoom } }: MessageEvent<OutlineTask>) => {
  const { width, height } = frame;
  const ctx = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!ctx) throw new Error('no drawing surface.');
  ctx.drawImage(frame, 0, 0);
  const mask = ghostEdgeMaskZoomed(ctx.getImageData(0, 0, width, height).data, width, height, zoom);
  postMessage(mask, { transfer: [mask.data.buffer] });
});
