/*
 * Removes clips from the project, either chosen by id or because their asset goes. Chosen ids are
 * widened to linked partners and then narrowed to unlocked tracks. With ripple, each deleted clip
 * leaves a gap that Followers turns into a TimeChange; without it the change is empty and the
 * other clips stay in place.
 */
import { findClips } from '#shared/project/clips';
import { openTrackIds } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';
import { expandLinked } from '../../selection';
import { removeClips } from '../clips/remove';
import { Followers } from '../time/followers';
import { TimeChange } from '../time/timeChange';

/** The clips with their linked partners, without those on locked tracks. */
export function deletableClipIds(project: Project, clipIds: readonly string[]): string[] {
  const open = openTrackIds(project);
  return findClips(project, expandLinked(project, clipIds))
    .filter(({ trackId }) => open.has(trackId))
    .map(({ id }) => id);
}

/** With ripple, what follows on each track that lost something closes up. */
export function deleteClips(project: Project, clipIds: readonly string[], ripple: boolean): TimeChange {
  const doomed = new Set(deletableClipIds(project, clipIds));
  const deleted = project.clips.filter(({ id }) => doomed.has(id));
  removeClips(project, new Set(deleted));
  if (!ripple) return new TimeChange([]);
  // A clip from 2 s to 5 s gives a bySec of -3: negative means to the left. Followers is made only
  // after the removal, so it works on the clips that remain.
  const gaps = deleted.map((clip) => {
    const { trackId, timelineStartSec: startSec } = clip;
    const endSec = clipEndSec(clip);
    return { trackId, startSec, endSec, bySec: startSec - endSec };
  });
  return new Followers(project).follow(gaps);
}

/** Removes the asset with every clip made from it. */
export function removeAsset(project: Project, assetId: string): boolean {
  if (!project.assets.some(({ id }) => id === assetId)) return false;
  // Locked tracks are not spared here, as a clip left behind would refer to an asset that is gone.
  removeClips(project, new Set(project.clips.filter((clip) => clip.assetId === assetId)));
  project.assets = project.assets.filter(({ id }) => id !== assetId);
  return true;
}
