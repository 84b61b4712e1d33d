/*
 * Lets guides be moved or removed by pointer in a layer over the picture while they are edited. A
 * press finds its guide through the element under it, then either removes it at once or starts a
 * drag in the loop. During the drag the new place goes to the overlay alone; the store is edited
 * once, on letting go. That edit either moves the guide or removes it, by how far it was off the
 * layer.
 */
import { pointIn } from '#desktop/page/zoom';
import type { Guide } from '#shared/types/project';
import { complete, status } from '../../../faywick/fw';
import { guidesEditing } from '../../../state/guidesView';
import { moveGuide } from '../../../state/ops/guideOps';
import type { ProjectStore } from '../../../state/projectStore';
import { DragLoop, type DragTool } from '../../dragLoop';
import { straightDrag } from '../pointer/straightDrag';
import type { GuideDragView, GuidesOverlay } from './guidesOverlay';
import { removeGuidesWithFlash } from './removeGuides';

/** A guide let go this far beyond the frame's edge is removed. */
const OFF_EDGE_PX = 12;

/** While guides are edited they are dragged to their place, or off the picture to remove them. */
export function attachGuideDrag(layer: HTMLElement, store: ProjectStore, overlay: GuidesOverlay): void {
  const loop = new DragLoop(
    layer,
    store,
    (event) => pointIn(layer, event),
    () => {},
  );
  layer.addEventListener('pointerdown', (press) => {
    // A press that fails one of these tests returns before `stopPropagation`, so it still reaches
    // what listens further up.
    if (!guidesEditing() || loop.isHeld || press.button !== 0 || press.altKey) return;
    const guide = pressedGuide(press, store);
    if (!guide) return;
    // The picture below is not meant.
    press.stopPropagation();
    // Ctrl or Cmd removes the guide on the press itself, so no drag is held.
    if (press.ctrlKey || press.metaKey) remove(store, guide.id);
    else loop.hold(guideTool(guide, pointIn(layer, press), layer, store, overlay), press);
  });
}

function pressedGuide({ target }: PointerEvent, { project }: ProjectStore): Guide | undefined {
  const id = target instanceof HTMLElement ? target.dataset.guide : undefined;
  return project.guides.find((guide) => guide.id === id);
}

function guideTool(
  { id, axis, at }: Guide,
  press: { x: number; y: number },
  layer: HTMLElement,
  store: ProjectStore,
  overlay: GuidesOverlay,
): DragTool {
  const isLevel = axis === 'h';
  // At least 1, since places are divided by it and a layer without layout measures 0.
  const sizePx = Math.max(1, isLevel ? layer.clientHeight : layer.clientWidth);
  // Starts at the guide's own place, so letting go without a move asks for the place it has
  // already.
  let view: GuideDragView = { id, at, isOff: false };
  layer.style.cursor = isLevel ? 'ns-resize' : 'ew-resize';
  return straightDrag(press, {
    onMove(dx, dy) {
      // Where the press was plus the way since: a level guide pressed at y 300 and dragged by -320
      // is at -20, past the 12 px margin, so it is off.
      const atPx = isLevel ? press.y + dy : press.x + dx;
      const isOff = atPx < -OFF_EDGE_PX || atPx > sizePx + OFF_EDGE_PX;
      // Told on the way out only, not at each move beyond the edge.
      if (isOff && !view.isOff) status('Let go to remove the guide.');
      view = { id, at: Math.min(1, Math.max(0, atPx / sizePx)), isOff };
      overlay.setDrag(view);
    },
    onUp() {
      // Goes by the last move, and `complete` follows a move only if the store reports an edit.
      if (view.isOff) remove(store, id);
      else if (store.editGuides((guides) => moveGuide(guides, id, view.at))) complete();
    },
    onEnd() {
      layer.style.cursor = '';
      overlay.setDrag(null);
    },
  });
}

function remove(store: ProjectStore, guideId: string): void {
  void removeGuidesWithFlash(store, [guideId]);
  complete();
  status('Removed the guide.');
}
