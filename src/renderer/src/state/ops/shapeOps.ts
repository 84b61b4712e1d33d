/*
 * Sets the width and height of shape clips at one moment of the timeline, passing on setDrawnAt's
 * answer.
 */
import { clampTo } from '#shared/amounts';
import { shapeOf } from '#shared/compose/clipPicture';
import { isTrackLocked } from '#shared/project/tracks';
import type { Project } from '#shared/types/project';
import { SHAPE_LIMITS } from '#shared/types/shape';
import { setDrawnAt } from './drawnEventOps';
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
  // Both sides are brought within their limits before the write, so setDrawnAt never receives a
  // size outside them.
  const box = { boxW: clampTo(SHAPE_LIMITS.boxW, boxW), boxH: clampTo(SHAPE_LIMITS.boxH, boxH) };
  // Locked tracks are filtered out here, ahead of the call that writes.
  const clips = pictureClips(project, clipIds).filter(({ trackId }) => !isTrackLocked(project, trackId));
  return setDrawnAt(project, clips, 'shape', shapeOf, box, timelineSec, eps);
}
