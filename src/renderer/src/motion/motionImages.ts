import type { MediaAsset } from '#shared/types/project';
import { mediaSrc } from '../playback/mediaUrls';

/** The pictures that moving stills are drawn from, by address, the longest held first. */
const images = new Map<string, HTMLImageElement>();
const MAX_KEPT = 24;
/** One that cannot be read is tried again after this long. */
const RETRY_MS = 1000;
const listeners: (() => void)[] = [];

/** Null until it has loaded, which asking starts. */
export function motionImage(asset: MediaAsset): HTMLImageElement | null {
  const src = mediaSrc(asset);
  const known = images.get(src);
  if (known) return known.complete && known.naturalWidth > 0 ? known : null;
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.addEventListener('load', () => {
    for (const listener of listeners) listener();
  });
  image.addEventListener('error', () => setTimeout(() => images.delete(src), RETRY_MS));
  image.src = src;
  const oldest = images.keys().next();
  if (images.size >= MAX_KEPT && !oldest.done) images.delete(oldest.value);
  images.set(src, image);
  return null;
}

/** Called each time one has loaded. */
export function onMotionImageReady(listener: () => void): void {
  listeners.push(listener);
}
