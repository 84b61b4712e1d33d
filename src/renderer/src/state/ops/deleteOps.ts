import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { expandLinked } from '../selection';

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
  if (ripple) closeGapsOf(project, deleted);
}

function closeGapsOf(project: Project, deleted: readonly Clip[]): void {
  const gaps = deleted.map((clip) => ({ ...clip, endSec: clipEndSec(clip) }));
  for (const clip of project.clips) {
    const start = clip.timelineStartSec;
    let width = 0;
    for (const gap of gaps) {
      if (gap.trackId !== clip.trackId || gap.endSec > start + TIME_EPS) continue;
      width += gap.endSec - gap.timelineStartSec;
    }
    clip.timelineStartSec = Math.max(0, start - width);
  }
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
