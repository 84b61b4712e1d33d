import { placeClipPicture } from '#shared/compose/clipPicture';
import { assetOf } from '#shared/project/clips';
import type { Clip, Project } from '#shared/types/project';
import { editValuesAt, pictureClips, setValuesAt } from './placement';

/** Towards which edges of the frame a picture goes: -1 is left or top, 0 the middle. */
export interface Corner {
  readonly x: -1 | 0 | 1;
  readonly y: -1 | 0 | 1;
}

/** The clips whose pictures have a size. */
export function placeableClips(project: Project, clipIds: readonly string[]): Clip[] {
  const sized = new Set(project.assets.filter(({ width, height }) => width && height).map(({ id }) => id));
  return pictureClips(project, clipIds).filter(({ assetId }) => sized.has(assetId));
}

/** Puts each picture flush into its own corner, whether it is smaller or larger than the frame. */
export function putInCorner(
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
  corner: Corner,
): boolean {
  const { width, height } = project.canvas;
  let changed = false;
  for (const clip of placeableClips(project, clipIds)) {
    const transform = { ...clip.transform, ...editValuesAt(clip, timelineSec, eps) };
    const placed = placeClipPicture(clip, assetOf(project, clip), width, height, transform);
    const x = (corner.x * (width - placed.width)) / 2;
    const y = (corner.y * (height - placed.height)) / 2;
    if (setValuesAt(project, [clip.id], timelineSec, eps, { x, y })) changed = true;
  }
  return changed;
}
