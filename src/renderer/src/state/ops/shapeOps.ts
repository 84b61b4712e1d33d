import { clampTo } from '#shared/amounts';
import { shapeOf } from '#shared/compose/clipPicture';
import { isTrackLocked } from '#shared/project/tracks';
import type { Project } from '#shared/types/project';
import { SHAPE_LIMITS } from '#shared/types/shape';
import { setDocAt } from './drawnEventOps';
import { pictureClips } from './placementOps';

/** Clips of other kinds are left alone, and shapes on locked tracks. */
export function setShapeBoxAt(
  project: Project,
  clipIds: readonly string[],
  boxW: number,
  boxH: number,
  timelineSec: number,
  eps: number,
): boolean {
  const { assets, canvas } = project;
  const box = { boxW: clampTo(SHAPE_LIMITS.boxW, boxW), boxH: clampTo(SHAPE_LIMITS.boxH, boxH) };
  let changed = false;
  for (const clip of pictureClips(project, clipIds)) {
    if (isTrackLocked(project, clip.trackId)) continue;
    const asset = assets.find(({ id }) => id === clip.assetId);
    const doc = shapeOf(clip, asset, canvas.width, canvas.height);
    const own = doc && setDocAt(clip, doc, box, timelineSec, eps);
    if (!own) continue;
    clip.shape = own;
    changed = true;
  }
  return changed;
}
