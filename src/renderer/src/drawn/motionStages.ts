// The light effects of a moving still. Each works in place on a layer that holds the picture, in layer pixels.

import type { Glitch } from '#shared/motion/motionPose';
import { hash01 } from '#shared/motion/motionWave';

type Layer = OffscreenCanvasRenderingContext2D;

const CLEAR = 'rgba(255,255,255,0)';
const scratches: Layer[] = [];
/** Each picture in the size in which it was drawn last: most effects keep the size, and a photo has many pixels. */
const sized = new WeakMap<ImageBitmap, Layer>();

/** Only to be read. */
export function sizedPicture(image: ImageBitmap, width: number, height: number): Layer {
  const known = sized.get(image);
  if (known?.canvas.width === width && known.canvas.height === height) return known;
  const layer = newLayer(width, height);
  layer.imageSmoothingQuality = 'high';
  layer.drawImage(image, 0, 0, width, height);
  sized.set(image, layer);
  return layer;
}

function newLayer(width: number, height: number): Layer {
  const ctx = new OffscreenCanvas(width, height).getContext('2d');
  if (!ctx) throw new Error('A moving picture needs a drawing surface.');
  return ctx;
}

/** One of a few surfaces kept for drawing, cleared: 0 is the layer, 1 and 2 are for its effects. */
export function scratch(at: number, width: number, height: number): Layer {
  const ctx = scratches[at] ?? newLayer(width, height);
  scratches[at] = ctx;
  if (ctx.canvas.width !== width || ctx.canvas.height !== height) {
    ctx.canvas.width = width;
    ctx.canvas.height = height;
  }
  ctx.reset();
  return ctx;
}

/** Keeps only what lies on the layer's own pixels. */
function cutTo(ctx: Layer, layer: Layer): void {
  ctx.globalCompositeOperation = 'destination-in';
  ctx.drawImage(layer.canvas, 0, 0);
}

function addLight(layer: Layer, light: Layer, times: number): void {
  layer.save();
  layer.globalCompositeOperation = 'lighter';
  for (let left = times; left > 0; left -= 1) {
    layer.globalAlpha = Math.min(1, left);
    layer.drawImage(light.canvas, 0, 0);
  }
  layer.restore();
}

/** Red, green and blue part sideways. */
export function rgbSplit(layer: Layer, split: number): void {
  const { width, height } = layer.canvas;
  const sum = scratch(1, width, height);
  sum.globalCompositeOperation = 'lighter';
  const channels = [
    ['#ff0000', -1],
    ['#00ff00', 0],
    ['#0000ff', 1],
  ] as const;
  for (const [color, side] of channels) {
    const channel = scratch(2, width, height);
    channel.drawImage(layer.canvas, 0, 0);
    channel.globalCompositeOperation = 'multiply';
    channel.fillStyle = color;
    channel.fillRect(0, 0, width, height);
    cutTo(channel, layer);
    sum.drawImage(channel.canvas, side * split * width, 0);
  }
  layer.clearRect(0, 0, width, height);
  layer.drawImage(sum.canvas, 0, 0);
}

/** Bands of rows slip sideways. */
export function tearRows(layer: Layer, { seed, tear }: Glitch): void {
  const { width, height } = layer.canvas;
  const whole = scratch(1, width, height);
  whole.drawImage(layer.canvas, 0, 0);
  layer.clearRect(0, 0, width, height);
  let top = 0;
  for (let band = 31 * seed; top < height; band += 1) {
    const wanted = Math.max(1, Math.round(height * (0.04 + 0.12 * hash01(band, 3))));
    const rows = Math.min(wanted, height - top);
    const isTorn = hash01(band, 5) < 0.45;
    const shift = isTorn ? (hash01(band, 9) - 0.5) * 2 * tear * 0.08 * width : 0;
    layer.drawImage(whole.canvas, 0, top, width, rows, shift, top, width, rows);
    top += rows;
  }
}

/** A slanting band in which the picture's bright parts flare. */
export function shineBand(layer: Layer, at: number, strength: number): void {
  if (strength <= 0) return;
  const { width, height } = layer.canvas;
  const angle = (-20 * Math.PI) / 180;
  const [x, y] = [Math.cos(angle), Math.sin(angle)];
  const lowest = height * y;
  const length = width * x - lowest;
  const middle = lowest + at * length;
  const half = 0.12 * length;
  const band = scratch(1, width, height);
  band.drawImage(layer.canvas, 0, 0);
  const gradient = band.createLinearGradient(
    x * (middle - half),
    y * (middle - half),
    x * (middle + half),
    y * (middle + half),
  );
  gradient.addColorStop(0, CLEAR);
  gradient.addColorStop(0.5, 'rgba(255,255,255,1)');
  gradient.addColorStop(1, CLEAR);
  band.globalCompositeOperation = 'destination-in';
  band.fillStyle = gradient;
  band.fillRect(0, 0, width, height);
  addLight(layer, band, Math.min(2.5, 2.5 * strength));
}

/** Darkens every so many rows of the picture, and nothing beside it. */
export function scanLines(layer: Layer, strength: number, spacing: number, offset: number): void {
  const { width, height } = layer.canvas;
  layer.save();
  layer.globalCompositeOperation = 'source-atop';
  layer.fillStyle = `rgba(0,0,0,${strength})`;
  for (let top = offset - spacing; top < height; top += spacing) layer.fillRect(0, top, width, spacing / 2);
  layer.restore();
}

/** Uncovers the layer from its left edge, which may be bright. */
export function wipeReveal(layer: Layer, reveal: number, edge: number): void {
  const { width, height } = layer.canvas;
  const x = Math.round(reveal * width);
  if (edge > 0 && reveal > 0 && reveal < 1) {
    const half = Math.max(2, 0.025 * width);
    const light = scratch(1, width, height);
    const gradient = light.createLinearGradient(x - half, 0, x, 0);
    gradient.addColorStop(0, CLEAR);
    gradient.addColorStop(1, `rgba(255,255,255,${Math.min(1, edge)})`);
    light.fillStyle = gradient;
    light.fillRect(x - half, 0, half + 1, height);
    cutTo(light, layer);
    addLight(layer, light, 2);
  }
  layer.clearRect(x, 0, width - x, height);
}

/** The layer is shrunk until its light is blurred by this many pixels: that looks the same, and takes less time. */
const BLOOM_BLUR_PX = 4;
const WIDE_BLUR = 2.2;

/**
 * The soft light that the layer's bright parts throw, 0 to 1 strong, with a margin around the layer. What is dark throws
 * none: laid over something brighter, its blur would be a shadow.
 */
export function bloom(layer: Layer, strength: number, blurPx: number): { light: Layer; marginPx: number } {
  const shrink = Math.min(1, BLOOM_BLUR_PX / blurPx);
  const ownBlurPx = blurPx * shrink;
  const width = Math.ceil(layer.canvas.width * shrink);
  const height = Math.ceil(layer.canvas.height * shrink);
  const bright = scratch(1, width, height);
  bright.imageSmoothingQuality = 'high';
  bright.drawImage(layer.canvas, 0, 0, width, height);
  const pixels = bright.getImageData(0, 0, width, height);
  thinDarkParts(pixels.data);
  bright.putImageData(pixels, 0, 0);

  const margin = Math.ceil(3 * WIDE_BLUR * ownBlurPx);
  const light = scratch(2, width + 2 * margin, height + 2 * margin);
  light.globalCompositeOperation = 'lighter';
  const add = (alpha: number, filter: string) => {
    light.globalAlpha = 0.8 * alpha;
    light.filter = filter;
    light.drawImage(bright.canvas, margin, margin);
  };
  add(Math.min(1, strength), `blur(${ownBlurPx}px) brightness(1.15)`);
  if (strength > 0.5) add(strength - 0.5, `blur(${WIDE_BLUR * ownBlurPx}px)`);
  return { light, marginPx: margin / shrink };
}

/** Makes what is dark see-through, as far as its light stays the same. */
function thinDarkParts(rgba: Uint8ClampedArray): void {
  for (let at = 0; at < rgba.length; at += 4) {
    const brightest = Math.max(rgba[at] as number, rgba[at + 1] as number, rgba[at + 2] as number, 1);
    for (let channel = at; channel < at + 3; channel += 1) {
      rgba[channel] = ((rgba[channel] as number) * 255) / brightest;
    }
    rgba[at + 3] = ((rgba[at + 3] as number) * brightest) / 255;
  }
}
