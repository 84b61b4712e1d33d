// Films are heard from files that hold their sound alone, which a player has ready at once.

import { toMediaUrl } from '#desktop/page/mediaUrl';
import type { MediaAsset } from '#shared/types/project';
import { onFileChanged } from '../state/fileChanges';
import { LoadingCache } from '../state/loadingCache';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { playableUrl } from './mediaUrls';
import { reportUnplayable } from './playableCopies';

/** Where this fails the film itself is heard. */
const sounds = new LoadingCache<string>(() => {});
/** The addresses of sounds on which a player has failed. */
const unplayable = new Set<string>();

onFileChanged((path) => sounds.renew(path));

/** Has the sounds of all films ready before they are played. */
export function prepareFilmSounds(store: ProjectStore): void {
  const prepare = () => {
    for (const asset of store.project.assets) soundAlone(asset);
  };
  store.subscribe((change) => change === 'document' && prepare());
  // What waits under a resting playhead goes over to them.
  sounds.onLoaded(() => store.notifyWindow());
  prepare();
}

/** Where players find the sound of a medium. Until that of a film is there, they read it from the film. */
export function soundUrl(asset: MediaAsset): string {
  const alone = soundAlone(asset);
  const url = alone === null ? null : toMediaUrl(alone);
  return url === null || unplayable.has(url) ? playableUrl(asset.path) : url;
}

/** A player failed on `url`, which `soundUrl` answered: now the film itself is played, or a copy of it. */
export function reportSoundUnplayable({ path }: MediaAsset, url: string): void {
  if (url === playableUrl(path)) void reportUnplayable(path);
  else unplayable.add(url);
}

function soundAlone({ path, hasVideo, hasAudio }: MediaAsset): string | null {
  return hasVideo && hasAudio ? sounds.get(path, () => ports.main.getFilmSound(path)) : null;
}
