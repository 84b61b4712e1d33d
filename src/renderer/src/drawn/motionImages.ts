import type { MediaAsset } from '#shared/types/project';
import { mediaSrc } from '../playback/mediaUrls';

interface MotionImage {
  picture: ImageBitmap | null;
  readonly done: Promise<ImageBitmap>;
}

/** The pictures that moving stills are drawn from, by address, the longest held first. */
const images = new Map<string, MotionImage>();
const MAX_KEPT = 24;
/** The most pixels that all kept pictures have: the browser can't let go of them itself, as it does with a page's. */
const MAX_PIXELS = 100_000_000;
/** The longest side at which a moving still is ever drawn. */
const MAX_SIDE = 4096;
/** A file that can't be read is tried again after this long: the preview asks at every display refresh. */
const RETRY_MS = 1000;
const listeners: (() => void)[] = [];

/** Null until the picture has loaded. The first question starts that. */
export function motionImage(asset: MediaAsset): ImageBitmap | null {
  return entryFor(asset).picture;
}

export function loadMotionImage(asset: MediaAsset): Promise<ImageBitmap> {
  return entryFor(asset).done;
}

/** The listener hears of each picture that has loaded. */
export function onMotionImageReady(listener: () => void): void {
  listeners.push(listener);
}

function entryFor(asset: MediaAsset): MotionImage {
  const src = mediaSrc(asset);
  const known = images.get(src);
  if (known) return known;
  const done = load(src).catch((error: Error) => {
    setTimeout(() => images.delete(src), RETRY_MS);
    throw new Error(`The picture ${asset.name} could not be read.`, { cause: error });
  });
  const entry: MotionImage = { picture: null, done };
  images.set(src, entry);
  dropOldest();
  done.then(
    (picture) => {
      entry.picture = picture;
      dropOldest();
      for (const listener of listeners) listener();
    },
    () => {},
  );
  return entry;
}

async function load(src: string): Promise<ImageBitmap> {
  const response = await fetch(src);
  const picture = await createImageBitmap(await response.blob());
  const shrink = MAX_SIDE / Math.max(picture.width, picture.height);
  if (shrink >= 1) return picture;
  const resizeWidth = Math.round(picture.width * shrink);
  try {
    return await createImageBitmap(picture, { resizeWidth, resizeQuality: 'high' });
  } finally {
    picture.close();
  }
}

function dropOldest(): void {
  let pixels = 0;
  for (const { picture } of images.values()) pixels += picture ? picture.width * picture.height : 0;
  for (const [src, { picture }] of images) {
    if (images.size <= 1 || (images.size <= MAX_KEPT && pixels <= MAX_PIXELS)) return;
    images.delete(src);
    pixels -= picture ? picture.width * picture.height : 0;
  }
}
