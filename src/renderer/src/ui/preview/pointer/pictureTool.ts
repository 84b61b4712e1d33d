/*
 * Makes a drag inside the frame move the selected pictures, as one of the preview's tools. The
 * cursor and the press share one target lookup. A press selects the target if it is not selected
 * yet and answers with a drag, which sets the position from the starting values plus the distance
 * and lights the guides it snaps to.
 */
import { pointIn } from '#desktop/page/zoom';
import { findClip } from '#shared/project/clips';
import type { Clip } from '#shared/types/project';
import { complete } from '../../../faywick/fw';
import { uiEl } from '../../../faywick/uiRegistry';
import type { DragTool } from '../../../parts/dragLoop';
import type { ProjectStore } from '../../../state/projectStore';
import { grabTargetAt } from './grabTarget';
import type { PreviewSurface } from './previewSurface';
import type { PreviewContext, PreviewTool } from './previewTool';
import { snapPicture } from './snapToGuides';
import { straightDrag } from './straightDrag';

/** Dragging anywhere in the frame moves the picture. */
export function pictureTool({ view, store, guides }: PreviewContext): PreviewTool {
  // The tools hear events from the whole stage, so a press beside the frame has to be turned down
  // here.
  const targetOf = ({ target }: PointerEvent) =>
    view.frame.contains(target as Node)
      ? grabTargetAt(store.project, store.selectedClipIds, store.playheadSec, store.index())
      : null;
  return {
    cursorAt: (event) => targetOf(event) && 'grab',
    press(event) {
      const clip = targetOf(event);
      if (!clip) return null;
      // The selection changes at the press itself, so a click that never becomes a drag still
      // selects the picture.
      if (!store.selectedClipIds.includes(clip.id)) store.selectClip(clip.id);
      return moveTool(view, store, clip, pointIn(view.stage, event), (guideIds) => guides.setLit(guideIds));
    },
  };
}

function moveTool(
  view: PreviewSurface,
  store: ProjectStore,
  pressed: Clip,
  press: { x: number; y: number },
  onSnap: (guideIds: readonly string[]) => void,
): DragTool {
  // The fixed starting point of the drag: every new position is this plus the full distance, not
  // the last position plus a step.
  const start = store.editValuesFor(pressed);
  const drag = straightDrag(press, {
    onMove(dx, dy, { shiftKey }) {
      const clip = findClip(store.project, pressed.id);
      if (!clip) return;
      // Written to the same style that the hover cursor uses, which is left alone while a drag is
      // held.
      view.stage.style.cursor = 'grabbing';
      const { displayScale } = view;
      const x = start.x + dx / displayScale;
      const y = start.y + dy / displayScale;
      // Shift can be pressed or let go in mid-drag, as each move decides anew whether to snap.
      const to = shiftKey ? snapPicture(store, clip, x, y, displayScale) : { x, y, guideIds: [] };
      onSnap(to.guideIds);
      store.gesture.run('move the picture', (newUndoStep) =>
        store.setOffsetForSelected(to.x, to.y, newUndoStep),
      );
    },
    onUp: () => complete(uiEl('positionWell'), 'fw-drop'),
    // Puts out the guides however the press ended.
    onEnd: () => onSnap([]),
  });
  return { ...drag, edits: true };
}
