// Pictures that move by themselves. The browser would play them by its own clock, so they are shown frame by frame.

import { toMediaUrl } from '#desktop/page/mediaUrl';
import { traitsOf } from '#shared/compose/clipKinds';
import type { Animation } from '#shared/media/animation';
import type { MediaAsset } from '#shared/types/project';
import { onFileChanged } from '../state/fileChanges';
import { LoadingCache } from '../state/loadingCache';
import { ports } from '../state/ports';

export interface AnimationFile extends Animation {
  readonly content: ArrayBuffer;
}

/** Nothing is said of a file that can't be read: its element does that. */
const files = new LoadingCache<AnimationFile | null>(() => {});

onFileChanged((path) => files.renew(path));

/** Null for what stands still or is a film, and while a file has not been read yet. */
export function animationOf(asset: MediaAsset): AnimationFile | null {
  if (asset.kind !== 'image' || traitsOf(asset).isRemade) return null;
  return files.get(asset.path, () => load(asset.path));
}

export const onAnimationLoaded = (listener: () => void) => files.onLoaded(listener);

async function load(path: string): Promise<AnimationFile | null> {
  const animation = await ports.main.getAnimation(path);
  if (!animation) return null;
  const response = await fetch(toMediaUrl(path));
  return { ...animation, content: await response.arrayBuffer() };
}
