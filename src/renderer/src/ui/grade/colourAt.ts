import { pointOnPicture } from '#shared/compose/screenBox';
import type { Rgb } from '#shared/grade/rgb';
import { readPart } from '../../grade/frameReader';
import { previewFrame } from '../../grade/previewMedia';
import { trackFrameAt } from '../../grade/trackFrame';
import type { ProjectStore } from '../../state/projectStore';

/** The colour of a spot as shot, or why there is none: a sentence that follows "White Balance: " or the like. */
export type ColourPick =
  { readonly ok: true; readonly rgb: Rgb } | { readonly ok: false; readonly why: string };

/** The side of the square that is averaged, in the picture's own pixels: a single one may be noise. */
const AREA = 5;

/** The colour of a track's picture under the pointer. */
export async function colourAt(
  store: ProjectStore,
  trackId: string,
  clientX: number,
  clientY: number,
): Promise<ColourPick> {
  const box = previewFrame()?.getBoundingClientRect();
  if (!box) return { ok: false, why: 'the preview is not on screen.' };
  const frame = trackFrameAt(store, trackId);
  if (!frame) return { ok: false, why: 'this track has no picture under the playhead.' };

  const { canvas } = store.project;
  const { rect, rotationDeg } = frame.picture;
  const point = pointOnPicture(rect, rotationDeg, {
    x: ((clientX - box.left) / Math.max(1, box.width)) * canvas.width,
    y: ((clientY - box.top) / Math.max(1, box.height)) * canvas.height,
  });
  if (Math.min(point.x, point.y) < 0 || Math.max(point.x, point.y) > 1) {
    return { ok: false, why: "that point is off this track's picture." };
  }
  const [left, width] = around(point.x, frame.width);
  const [top, height] = around(point.y, frame.height);
  const spot = await readPart(frame, { left, top, width, height });
  return spot
    ? { ok: true, rgb: averageOf(spot.data) }
    : { ok: false, why: 'the picture could not be read.' };
}

/** The stretch round a share of this length that lies inside it: its start and its length. */
function around(share: number, length: number): [number, number] {
  const area = Math.min(AREA, length);
  const start = Math.round(share * length - area / 2);
  return [Math.min(length - area, Math.max(0, start)), area];
}

function averageOf(pixels: Uint8ClampedArray): Rgb {
  const sums: Rgb = [0, 0, 0];
  for (const [at, value] of pixels.entries()) {
    const channel = at % 4;
    if (channel < 3) sums[channel as 0 | 1 | 2] += value;
  }
  return sums.map((sum) => sum / (pixels.length / 4) / 255) as Rgb;
}
