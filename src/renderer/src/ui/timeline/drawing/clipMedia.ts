import { toMediaUrl } from '#desktop/page/mediaUrl';
import type { Filmstrip } from '#shared/types/media';
import { onFileChanged } from '../../../state/fileChanges';
import { LoadingCache } from '../../../state/loadingCache';
import { logError } from '../../../state/log';
import { ports } from '../../../state/ports';

// What the tiles show of their files, loaded when a tile first has room for it.

const filmstrips = new LoadingCache<Filmstrip>((path, error) =>
  logError(`Velloc: no filmstrip for ${path}`, error),
);
/** A picture that can't be loaded leaves its place empty. */
const frames = new LoadingCache<HTMLImageElement>(() => {});
const thumbnails = new LoadingCache<HTMLImageElement>(() => {});
/** The address last loaded for each thumbnail's file. */
const newestThumbnails = new Map<string, string>();

onFileChanged((path) => filmstrips.renew(path));

export function filmstripFor(path: string, durationSec: number): Filmstrip | null {
  return filmstrips.get(path, () => ports.main.getFilmstrip(path, durationSec));
}

export function frameImage(framePath: string): HTMLImageElement | null {
  return frames.get(framePath, () => loadImage(toMediaUrl(framePath)));
}

/** The version tells apart what the file held before and after it was written anew. */
export function thumbnailFor(path: string, version?: number): HTMLImageElement | null {
  const url = version ? `${toMediaUrl(path)}?v=${version}` : toMediaUrl(path);
  return thumbnails.get(url, async () => {
    const image = await loadImage(url);
    const older = newestThumbnails.get(path);
    if (older) thumbnails.forget(older);
    newestThumbnails.set(path, url);
    return image;
  });
}

export function onFilmstripLoaded(listener: () => void): void {
  filmstrips.onLoaded(listener);
  frames.onLoaded(listener);
}

export const onThumbnailLoaded = (listener: () => void) => thumbnails.onLoaded(listener);

async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  await image.decode();
  return image;
}
