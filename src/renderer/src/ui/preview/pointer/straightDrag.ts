import { dragThresholdPx } from '../../../faywick/fw';
import type { DragTool } from '../../../parts/dragLoop';

interface StraightDrag {
  /** How far the pointer has come from its press. */
  onMove(dx: number, dy: number, event: PointerEvent): void;
  /** Let go after a drag. */
  onUp?(): void;
  /** Called last of all, however the press ended. */
  onEnd(): void;
}

/** A drag that begins once the pointer is far enough from its press, whichever way it went. */
export function straightDrag(press: { x: number; y: number }, drag: StraightDrag): DragTool {
  let hasBegun = false;
  return {
    onMove(x, y, event) {
      const dx = x - press.x;
      const dy = y - press.y;
      hasBegun ||= Math.hypot(dx, dy) >= dragThresholdPx();
      if (hasBegun) drag.onMove(dx, dy, event);
    },
    onUp() {
      if (hasBegun) drag.onUp?.();
    },
    onEnd: () => drag.onEnd(),
  };
}
