/*
 * Turns a sample of pixels into a bitmap of one of three scopes: waveform, vectorscope or
 * histogram. The wish's kind picks the drawing, which has the pixels counted by the shared scope
 * maths and then paints the counts and the guide lines. Waveform and vectorscope paint their
 * counts through the same helper, while the histogram fills curves. Nothing is kept from one call
 * to the next.
 */
import type { Rgb } from '#shared/grade/rgb';
import { histogram, vectorPoint, vectorscope, waveform } from '#shared/grade/scopeMath';
import type { ScopeWish } from './messages';

type Context = OffscreenCanvasRenderingContext2D;

const TRACE: Readonly<Rgb> = [214, 226, 222];
const GRID = 'rgba(255, 255, 255, 0.14)';
const LABEL = 'rgba(255, 255, 255, 0.35)';
const SKIN = 'rgba(255, 210, 170, 0.45)';
/** The tone that faces lie around. */
const SKIN_TONE: Readonly<Rgb> = [0.8, 0.6, 0.47];
const FILLS = ['rgba(255, 70, 70, 0.55)', 'rgba(70, 220, 90, 0.55)', 'rgba(80, 140, 255, 0.55)'];
/** Red, yellow, green, cyan, blue and magenta, as test pictures have them. */
const TARGETS: readonly Rgb[] = [
  [0.75, 0, 0],
  [0.75, 0.75, 0],
  [0, 0.75, 0],
  [0, 0.75, 0.75],
  [0, 0, 0.75],
  [0.75, 0, 0.75],
];

const DRAWINGS = { wave: drawWaveform, vector: drawVectorscope, hist: drawHistogram };

export function drawScope({ kind, width, height, scale }: ScopeWish, sample: ImageData): ImageBitmap {
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  const ctx = canvas.getContext('2d', { willReadFrequently: true });
  if (!ctx) throw new Error('there is no drawing surface');
  // The drawings reckon in the wish's width and height; this alone makes them fit the larger
  // canvas. At a scale of 2, a wish of 300 by 100 fills 600 by 200 pixels.
  ctx.scale(scale, scale);
  DRAWINGS[kind](ctx, width, height, sample);
  return canvas.transferToImageBitmap();
}

function drawWaveform(ctx: Context, width: number, height: number, sample: ImageData): void {
  // More columns than the sample has would leave gaps between them.
  const columns = Math.min(width, sample.width);
  const counts = waveform(sample.data, sample.width, columns, height);
  // Counts lie column after column with the darkest level first, so the row is flipped: at a
  // height of 100, row 0 reads entry 99 of its column. A count of a sixth of the sample's height
  // already gets full strength.
  const trace = traceOf(columns, height, 6 / sample.height, (x, y) => counts[x * height + height - 1 - y]);
  ctx.drawImage(trace, 0, 0, width, height);
  ctx.font = '9px sans-serif';
  for (const percent of [0, 25, 50, 75, 100]) {
    const y = Math.round((height - 1) * (1 - percent / 100));
    ctx.fillStyle = GRID;
    ctx.fillRect(0, y, width, 1);
    ctx.fillStyle = LABEL;
    // The label of 100 would lie above the top edge.
    if (percent % 100 !== 0) ctx.fillText(String(percent), 2, y - 2);
  }
}

function drawVectorscope(ctx: Context, width: number, height: number, sample: ImageData): void {
  const size = Math.min(width, height);
  const radius = size / 2 - 1;
  const counts = vectorscope(sample.data, size);
  // A fortieth of all pixels in one cell gives full strength, whatever the sample's size.
  const gain = 40 / (sample.width * sample.height);
  ctx.translate(Math.floor((width - size) / 2), Math.floor((height - size) / 2));
  const trace = traceOf(size, size, gain, (x, y) => counts[y * size + x]);
  ctx.drawImage(trace, 0, 0);

  const line = (color: string, draw: () => void) => {
    ctx.strokeStyle = color;
    ctx.beginPath();
    draw();
    ctx.stroke();
  };
  const middle = size / 2;
  line(GRID, () => {
    ctx.arc(middle, middle, radius, 0, 2 * Math.PI);
    ctx.moveTo(0, middle);
    ctx.lineTo(size, middle);
    ctx.moveTo(middle, 0);
    ctx.lineTo(middle, size);
  });
  const skin = vectorPoint(SKIN_TONE);
  // Stretches the way from the neutral middle (0.5, 0.5) to the skin tone, so that the line ends
  // on the circle however pale the tone is.
  const reach = radius / Math.hypot(skin.x - 0.5, skin.y - 0.5);
  line(SKIN, () => {
    ctx.moveTo(middle, middle);
    ctx.lineTo(middle + (skin.x - 0.5) * reach, middle + (skin.y - 0.5) * reach);
  });
  ctx.strokeStyle = LABEL;
  for (const target of TARGETS) {
    const { x, y } = vectorPoint(target);
    ctx.strokeRect(Math.round(x * size) - 3.5, Math.round(y * size) - 3.5, 7, 7);
  }
}

function drawHistogram(ctx: Context, width: number, height: number, sample: ImageData): void {
  const channels = histogram(sample.data);
  // What is clipped piles up at the ends and would flatten all the rest.
  const peak = Math.max(1, ...channels.flatMap((counts) => [...counts.subarray(1, 255)]));
  // Overlapping channels add up to lighter colours instead of hiding each other.
  ctx.globalCompositeOperation = 'lighter';
  for (const [at, counts] of channels.entries()) {
    ctx.beginPath();
    ctx.moveTo(0, height);
    for (const [value, count] of counts.entries()) {
      // The peak leaves out both ends, so their counts may exceed it and are cut off at 1. Two
      // pixels stay free at the top: at a height of 100, half the peak is drawn at 51.
      ctx.lineTo((value / 255) * width, height - Math.min(1, count / peak) * (height - 2));
    }
    ctx.lineTo(width, height);
    ctx.fillStyle = FILLS[at] ?? '';
    ctx.fill();
  }
  ctx.globalCompositeOperation = 'source-over';
  ctx.fillStyle = GRID;
  for (const share of [0.25, 0.5, 0.75]) ctx.fillRect(Math.round(share * width), 0, 1, height);
}

/** Brighter with the root of each count, so that few pixels show beside many. */
function traceOf(
  width: number,
  height: number,
  gain: number,
  countAt: (x: number, y: number) => number | undefined,
): OffscreenCanvas {
  const pixels = new Uint8ClampedArray(width * height * 4);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const count = countAt(x, y);
      if (!count) continue;
      const at = (y * width + x) * 4;
      pixels.set(TRACE, at);
      // With a gain of 0.01, a count of 4 gets an alpha of 51, and 100 or more gets 255.
      pixels[at + 3] = 255 * Math.min(1, Math.sqrt(count * gain));
    }
  }
  // Putting pixels ignores the scale and replaces what is there, so they go onto a canvas of their
  // own that the caller can draw scaled.
  const canvas = new OffscreenCanvas(width, height);
  const ctx = canvas.getContext('2d', { willReadFrequently: true });
  ctx?.putImageData(new ImageData(pixels, width), 0, 0);
  return canvas;
}
