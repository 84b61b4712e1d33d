import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';
import { expandLinked } from '../selection';
import { moveLaterClips } from './trackRoom';

/** The clips with their linked partners, without those on locked tracks. */
export function deletableClipIds(project: Project, clipIds: readonly string[]): string[] {
  const locked = new Set(project.tracks.filter((track) => track.locked).map(({ id }) => id));
  const open = new Set(project.clips.filter(({ trackId }) => !locked.has(trackId)).map(({ id }) => id));
  return expandLinked(project, clipIds).filter((id) => open.has(id));
}

/** With ripple, the later clips of each track that lost something close up. */
export function deleteClips(project: Project, clipIds: readonly string[], ripple: boolean): void {
  const doomed = new Set(deletableClipIds(project, clipIds));
  const deleted = project.clips.filter(({ id }) => doomed.has(id));
  project.clips = project.clips.filter(({ id }) => !doomed.has(id));
  if (!ripple) return;
  const gaps = deleted.map((clip) => {
    const endSec = clipEndSec(clip);
    return { trackId: clip.trackId, fromSec: endSec, bySec: clip.timelineStartSec - endSec };
  });
  moveLaterClips(project, gaps);
}

export function clipsOfAsset(project: Project, assetId: string): string[] {
  return project.clips.filter((clip) => clip.assetId === assetId).map(({ id }) => id);
}

/** Removes the asset with every clip made from it. */
export function removeAsset(project: Project, assetId: string): boolean {
  if (!project.assets.some(({ id }) => id === assetId)) return false;
  project.clips = project.clips.filter((clip) => clip.assetId !== assetId);
  project.assets = project.assets.filter(({ id }) => id !== assetId);
  return true;
}
