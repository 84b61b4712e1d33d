/*
 * Moves the selected pictures when the pointer drags in the frame, and shows by a class whether
 * there is one to take. A press picks the target, selects it if needed and hands a move tool to
 * the drag loop. The tool adds the pointer's distance to the starting position, lets Shift pull
 * the result onto guides, and writes it to the store within one gesture.
 */
import { pointIn } from '#desktop/page/zoom';
import { findClip } from '#shared/project/clips';
import type { Clip } from '#shared/types/project';
import { complete } from '../../../faywick/fw';
import { uiEl } from '../../../faywick/uiRegistry';
import type { ProjectStore } from '../../../state/projectStore';
import { DragLoop, type DragTool } from '../../dragLoop';
import { grabTargetAt } from './grabTarget';
import type { PreviewSurface } from './previewSurface';
import { snapPicture } from './snapToGuides';
import { straightDrag } from './straightDrag';

/** Dragging in the frame moves the picture; `onSnap` hears which guides it has snapped to. */
export function attachPreviewDrag(
  view: PreviewSurface,
  store: ProjectStore,
  onSnap: (guideIds: readonly string[]) => void,
): void {
  const { frame } = view;
  const target = () => grabTargetAt(store.project, store.selectedClipIds, store.playheadSec, store.index());
  const showHand = () => {
    // During a drag the hand stays as it is, whatever lies at the playhead meanwhile.
    if (!loop.isHeld) frame.classList.toggle('can-grab', target() !== null);
  };
  const loop = new DragLoop(frame, store, (event) => pointIn(frame, event), showHand);

  frame.addEventListener('pointerdown', (press) => {
    if (loop.isHeld || press.button !== 0 || press.altKey) return;
    const clip = target();
    if (!clip) return;
    // The move acts on the selection, so the pressed clip has to be in it. A selection that
    // already holds the clip is kept, and its clips stay selected together.
    if (!store.selectedClipIds.includes(clip.id)) store.selectClip(clip.id);
    loop.hold(moveTool(view, store, clip, pointIn(frame, press), onSnap), press);
  });
  frame.addEventListener('pointermove', showHand);
  // Elsewhere the pointer has no use for it, and while the edit plays this is asked at every display refresh.
  store.subscribe(() => {
    if (frame.matches(':hover')) showHand();
  });
}

function moveTool(
  view: PreviewSurface,
  store: ProjectStore,
  pressed: Clip,
  press: { x: number; y: number },
  onSnap: (guideIds: readonly string[]) => void,
): DragTool {
  // Read once at the press. Each move adds the whole distance to it, so neither rounding nor an
  // earlier snap builds up.
  const start = store.editValuesFor(pressed);
  const drag = straightDrag(press, {
    onMove(dx, dy, { shiftKey }) {
      // The clip is looked up again by its id, since the project may have changed since the press;
      // if it is gone, the move does nothing.
      const clip = findClip(store.project, pressed.id);
      if (!clip) return;
      view.frame.classList.add('is-grabbing');
      const { displayScale } = view;
      // At a display scale of 0.5, 30 layout pixels move the picture by 60 canvas pixels.
      const x = start.x + dx / displayScale;
      const y = start.y + dy / displayScale;
      const to = shiftKey ? snapPicture(store, clip, x, y, displayScale) : { x, y, guideIds: [] };
      // Without Shift the list is empty, which also puts out guides lit by an earlier move.
      onSnap(to.guideIds);
      store.gesture.run('move the picture', (newUndoStep) =>
        store.setOffsetForSelected(to.x, to.y, newUndoStep),
      );
    },
    onUp: () => complete(uiEl('positionWell'), 'fw-drop'),
    // This runs after a mere click, too, so it must be harmless when no move came before it.
    onEnd() {
      onSnap([]);
      view.frame.classList.remove('is-grabbing');
    },
  });
  return { ...drag, edits: true };
}
