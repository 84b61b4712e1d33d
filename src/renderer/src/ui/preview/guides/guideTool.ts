/*
 * Offers guide editing as a preview tool, which answers with a cursor for the pointer and with
 * what a press begins. Both answers are null unless guides are edited and one lies under the
 * pointer. A drag shows its place through the overlay and edits the store only when it is let go.
 * The same removal serves a click with Ctrl or Cmd and a guide dropped off the frame.
 */
import { pointIn } from '#desktop/page/zoom';
import type { Guide } from '#shared/types/project';
import { complete, status } from '../../../faywick/fw';
import type { DragTool } from '../../../parts/dragLoop';
import { moveGuide } from '../../../state/ops/picture/guides';
import type { ProjectStore } from '../../../state/projectStore';
import type { PreviewSurface } from '../pointer/previewSurface';
import type { PreviewContext, PreviewTool } from '../pointer/previewTool';
import { straightDrag } from '../pointer/straightDrag';
import type { GuideDragView, GuidesOverlay } from './guidesOverlay';
import { removeGuidesWithFlash } from './removeGuides';

/** A guide let go this far beyond the frame's edge is removed. */
const OFF_EDGE_PX = 12;

/** While guides are edited they are dragged to their place, or off the picture to remove them. */
export function guideTool({ view, store, guides }: PreviewContext): PreviewTool {
  // The one test of edit mode, shared by cursor and press, so that the two cannot disagree.
  const guideUnder = (event: PointerEvent) =>
    store.view.editsGuides ? pressedGuide(event, store) : undefined;
  return {
    cursorAt(event) {
      const guide = guideUnder(event);
      return guide ? cursorOf(guide) : null;
    },
    // Three answers: null for no guide, a drag tool for a plain press, and 'done' when the guide
    // was removed and nothing is left to drag.
    press(event) {
      const guide = guideUnder(event);
      if (!guide) return null;
      if (!event.ctrlKey && !event.metaKey) return dragGuide(guide, event, view, store, guides);
      remove(store, guide.id);
      return 'done';
    },
  };
}

function pressedGuide({ target }: PointerEvent, { project }: ProjectStore): Guide | undefined {
  // The overlay writes the guide's id on its line as `data-guide`. Any other target gives no id,
  // which matches no guide.
  const id = target instanceof HTMLElement ? target.dataset.guide : undefined;
  return project.guides.find((guide) => guide.id === id);
}

function cursorOf({ axis }: Guide): string {
  return axis === 'h' ? 'ns-resize' : 'ew-resize';
}

function dragGuide(
  { id, axis, at }: Guide,
  press: PointerEvent,
  { stage, frame }: PreviewSurface,
  store: ProjectStore,
  overlay: GuidesOverlay,
): DragTool {
  const isLevel = axis === 'h';
  const sizePx = Math.max(1, isLevel ? frame.clientHeight : frame.clientWidth);
  // The press is measured twice: in the frame for the guide's place, whose 0 is the frame's edge,
  // and in the stage for the drag.
  const inFrame = pointIn(frame, press);
  let shown: GuideDragView = { id, at, isOff: false };
  return straightDrag(pointIn(stage, press), {
    onMove(dx, dy) {
      const atPx = isLevel ? inFrame.y + dy : inFrame.x + dx;
      // Exactly 12 px beyond is still kept. In a frame 600 px high, a guide at 610 is not off, and
      // its place is held at 1.
      const isOff = atPx < -OFF_EDGE_PX || atPx > sizePx + OFF_EDGE_PX;
      if (isOff && !shown.isOff) status('Let go to remove the guide.');
      shown = { id, at: Math.min(1, Math.max(0, atPx / sizePx)), isOff };
      overlay.setDrag(shown);
    },
    onUp() {
      if (shown.isOff) remove(store, id);
      else if (store.editGuides((guides) => moveGuide(guides, id, shown.at))) complete();
    },
    // Without this the overlay would go on drawing the dragged place over the one in the project.
    onEnd: () => overlay.setDrag(null),
  });
}

function remove(store: ProjectStore, guideId: string): void {
  // Not waited for: the guide is still in the project, flashing, when the status already tells of
  // its removal.
  void removeGuidesWithFlash(store, [guideId]);
  complete();
  status('Removed the guide.');
}
