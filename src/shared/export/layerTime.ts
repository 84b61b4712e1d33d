// How a plan's layers and sounds run through their files.

import { offsetOnPieces } from '../speed/speedRamp';
import type { SpeedPiece } from '../types/timing';

export { layerTimeAt } from '../speed/speedRamp';

/** Source seconds passed since the item's start, this many timeline seconds after it. */
export function layerSourceAt(
  item: { ramp?: SpeedPiece[] | null; speed: number },
  offsetSec: number,
): number {
  return item.ramp && offsetSec > 0 ? offsetOnPieces(item.ramp, offsetSec) : offsetSec * item.speed;
}
