import { setShapeBoxAt } from './ops/shapeOps';
import type { ProjectStore } from './projectStore';

/** A step of dragging a box's edge; `done` with the last one. The whole drag is one undo step. */
export function dragShapeBox(
  store: ProjectStore,
  clipId: string,
  boxW: number,
  boxH: number,
  done: boolean,
): boolean {
  const changed = store.gesture.edit(`shape box of ${clipId}`, () =>
    setShapeBoxAt(store.project, [clipId], boxW, boxH, store.playheadSec, store.markEps()),
  );
  return done ? store.gesture.end() : changed;
}
