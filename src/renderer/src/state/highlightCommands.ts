import { setHighlightBoxAt } from './ops/highlightOps';
import type { ProjectStore } from './projectStore';

/** A step of dragging a box's edge; `done` with the last one. The whole drag is one undo step. */
export function dragHighlightBox(
  store: ProjectStore,
  clipId: string,
  boxW: number,
  boxH: number,
  done: boolean,
): boolean {
  const changed = store.gesture.edit(`highlight box of ${clipId}`, () =>
    setHighlightBoxAt(store.project, [clipId], boxW, boxH, store.playheadSec, store.markEps()),
  );
  return done ? store.gesture.end() : changed;
}
