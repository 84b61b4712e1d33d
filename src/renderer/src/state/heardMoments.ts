import type { HeardMoments } from '#shared/sound/heardMoments';
import { onFileChanged } from './fileChanges';
import { LoadingCache } from './loadingCache';
import { logError } from './log';
import { ports } from './ports';

const heard = new LoadingCache<HeardMoments>((path, error) =>
  logError(`Velloc: could not listen to ${path}`, error),
);

onFileChanged((path) => heard.renew(path));

/** When somebody is heard in a file; null when its sound cannot be read. */
export function heardMomentsOf(path: string): Promise<HeardMoments | null> {
  return heard.ready(path, () => ports.main.getHeardMoments(path));
}
