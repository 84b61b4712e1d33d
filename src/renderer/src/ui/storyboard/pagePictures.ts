import { toMediaUrl } from '#desktop/page/mediaUrl';
import type { StoryboardDoc } from '#shared/types/storyboard';
import { logError } from '../../state/log';

const pictures = new Map<string, Promise<HTMLImageElement>>();
let timesForgotten = 0;

/** Another address once the pictures were forgotten: the browser shows again what it has had under one. */
export function pictureUrl(path: string): string {
  return `${toMediaUrl(path)}?v=${timesForgotten}`;
}

/** A picture that could not be read is tried again when it is next asked for. */
export function loadPicture(path: string): Promise<HTMLImageElement> {
  const known = pictures.get(path);
  if (known) return known;
  const loading = decode(path);
  pictures.set(path, loading);
  loading.catch(() => pictures.delete(path));
  return loading;
}

/** For pictures that may have been written anew since they were loaded. */
export function forgetPictures(): void {
  pictures.clear();
  timesForgotten += 1;
}

/** The pictures of a page by their paths, without those that are gone. */
export async function loadPictures({ images = [] }: StoryboardDoc): Promise<Map<string, HTMLImageElement>> {
  const loaded = new Map<string, HTMLImageElement>();
  await Promise.all(
    images.map(async ({ path }) => {
      try {
        loaded.set(path, await loadPicture(path));
      } catch (error) {
        logError('Storyboard: a picture is missing', error);
      }
    }),
  );
  return loaded;
}

async function decode(path: string): Promise<HTMLImageElement> {
  const image = new Image();
  // What is drawn with it can be read back.
  image.crossOrigin = 'anonymous';
  image.src = pictureUrl(path);
  try {
    await image.decode();
  } catch (error) {
    throw new Error(`Could not load ${path}`, { cause: error });
  }
  return image;
}
