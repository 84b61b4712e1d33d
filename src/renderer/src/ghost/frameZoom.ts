import { traitsOf } from '#shared/compose/clipKinds';
import { pictureLayersAt } from '#shared/compose/pictureLayers';
import type { ClipIndex } from '#shared/project/clipIndex';

/** How many times its own size the topmost film or photo is shown at; 1 when there is none. */
export function frameZoomAt(index: ClipIndex, atSec: number): number {
  const shown = pictureLayersAt(index.project, atSec, index).findLast(
    ({ asset }) => traitsOf(asset).fitsFrame,
  );
  return shown?.asset.width ? shown.rect.width / shown.asset.width : 1;
}
