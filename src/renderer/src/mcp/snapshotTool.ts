/*
 * Renders the frame at the playhead, scales it down and answers it as a JPEG beside a line of text
 * with its time and sizes. Playback is paused first and the playhead stays where the snapshot was
 * taken.
 */
import { mcpText } from '#shared/types/mcp';
import { encodeAside } from '../drawn/encodeAside';
import { base64Of } from '../drawn/png';
import { renderFrameCanvas } from '../frames/frameSnapshot';
import { numArg } from './args';
import type { Tool } from './tool';

/** Enough to judge a frame by. */
const MAX_SIDE = 960;
const JPEG_QUALITY = 0.85;

export const snapshotTool: Tool = async ({ ctx: { store, clock } }, args) => {
  const seconds = numArg(args, 'seconds');
  clock.pause();
  if (seconds !== undefined) store.setPlayhead(seconds);
  const { playheadSec } = store;
  const frame = await renderFrameCanvas(store);
  if (!frame.ok) throw new Error(`No frame: ${frame.why}`);

  const { canvas } = frame;
  // Only ever shrinks: 1920 x 1080 gives 0.5 and so 960 x 540, while 640 x 360 stays as it is.
  const shrink = Math.min(1, MAX_SIDE / Math.max(canvas.width, canvas.height));
  // At least 1 pixel each way, or a very long, thin canvas could round to a side of 0.
  const [width, height] = [canvas.width, canvas.height].map((px) => Math.max(1, Math.round(px * shrink))) as [
    number,
    number,
  ];
  const small = new OffscreenCanvas(width, height);
  const ctx = small.getContext('2d');
  if (!ctx) throw new Error('No drawing surface.');
  ctx.imageSmoothingQuality = 'high';
  ctx.drawImage(canvas, 0, 0, width, height);
  let data: string;
  try {
    data = await base64Of(await encodeAside(small, { type: 'image/jpeg', quality: JPEG_QUALITY }));
  } catch (error) {
    throw new Error(`The frame could not be read back (${error}).`);
  }
  const size = `canvas ${canvas.width} x ${canvas.height}, shown ${width} x ${height}`;
  const { content } = mcpText(`Frame at ${playheadSec.toFixed(3)} s (${size}).`);
  return { content: [...content, { type: 'image', data, mimeType: 'image/jpeg' }] };
};
