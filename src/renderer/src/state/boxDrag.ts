import type { setHighlightBoxAt } from './ops/highlightOps';
import type { ProjectStore } from './projectStore';

/** A step of dragging a drawn box's edge; `done` with the last one. The whole drag is one undo step. */
export type BoxDrag = (
  store: ProjectStore,
  clipId: string,
  boxW: number,
  boxH: number,
  done: boolean,
) => boolean;

export function boxDrag(kind: string, setBoxAt: typeof setHighlightBoxAt): BoxDrag {
  return (store, clipId, boxW, boxH, done) => {
    const changed = store.gesture.edit(`${kind} box of ${clipId}`, () =>
      setBoxAt(store.project, [clipId], boxW, boxH, store.playheadSec, store.markEps()),
    );
    return done ? store.gesture.end() : changed;
  };
}
