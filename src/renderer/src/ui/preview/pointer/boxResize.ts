/*
 * Lets the pointer size the box of a selected highlight or shape by its edges. Moving without a
 * button looks up the edge under the pointer and shows it as a class on the frame; a press on an
 * edge starts a drag in the loop. From then on the distance from the press is turned into a new
 * box size and sent to the highlight's or the shape's own command, with the last call marked as
 * done.
 */
import { pointIn } from '#desktop/page/zoom';
import { type PictureAt, pictureLayersAt } from '#shared/compose/pictureLayers';
import { screenBox } from '#shared/compose/screenBox';
import { complete } from '../../../faywick/fw';
import { uiEl } from '../../../faywick/uiRegistry';
import { dragHighlightBox } from '../../../state/highlightCommands';
import { type BoxEdge, boxEdgeAt, type DrawnBox, resizedBox } from '../../../state/ops/highlightOps';
import type { ProjectStore } from '../../../state/projectStore';
import { dragShapeBox } from '../../../state/shapeCommands';
import { DragLoop, type DragTool } from '../../dragLoop';
import type { PreviewSurface } from './previewSurface';

/** How close to an edge the pointer takes it. */
const GRAB_PX = 7;

/**
 * The type of these names is what edgeClass may answer, so a new cursor class has to be added here
 * to be switched on and off.
 */
const EDGE_CLASSES = ['hl-edge-ew', 'hl-edge-ns', 'hl-edge-nwse', 'hl-edge-nesw'] as const;

/**
 * What a press found, held fixed for the drag: moves are measured against this edge and scale
 * instead of looking for the box again.
 */
interface GrabbedBox {
  readonly clipId: string;
  readonly isShape: boolean;
  readonly edge: BoxEdge;
  readonly box: DrawnBox;
  /** Canvas pixels on screen for each pixel of the box. */
  readonly scale: number;
}

/** The edges of a selected highlight's or shape's box are dragged to size it. */
export function attachHighlightResize(view: PreviewSurface, store: ProjectStore): void {
  const { stage, frame } = view;
  const showEdge = (edge: BoxEdge) => {
    // An empty edge gives null, which equals none of the names, so all the classes are removed.
    const shown = edgeClass(edge);
    for (const name of EDGE_CLASSES) frame.classList.toggle(name, name === shown);
  };
  const loop = new DragLoop(
    stage,
    store,
    (event) => pointIn(stage, event),
    () => showEdge(''),
  );

  // Before the guides and the picture, which take a press anywhere.
  const onPress = (press: PointerEvent) => {
    // A second press during a drag, another button, or Alt leaves the event to the other
    // listeners.
    if (loop.isHeld || press.button !== 0 || press.altKey) return;
    const grabbed = boxUnder(view, store, press);
    if (!grabbed) return;
    // In the capture phase this keeps the press from listeners further in, such as a picture drag
    // on the frame. A press off the edges has already returned and travels on.
    press.stopPropagation();
    loop.hold(resizeTool(view, store, grabbed, pointIn(stage, press)), press);
  };
  stage.addEventListener('pointerdown', onPress, { capture: true });
  stage.addEventListener('pointermove', (event) => {
    // A held button is somebody's drag.
    if (event.buttons === 0) showEdge(boxUnder(view, store, event)?.edge ?? '');
  });
  stage.addEventListener('pointerleave', () => {
    // A drag may leave the stage and keeps its edge class while it does.
    if (!loop.isHeld) showEdge('');
  });
}

/**
 * Opposite corners share a class: 'tl' and 'br' give the nwse one, 'tr' and 'bl' the nesw one.
 */
export function edgeClass(edge: BoxEdge): (typeof EDGE_CLASSES)[number] | null {
  if (edge === '') return null;
  if (edge === 'l' || edge === 'r') return 'hl-edge-ew';
  if (edge === 't' || edge === 'b') return 'hl-edge-ns';
  return edge === 'tl' || edge === 'br' ? 'hl-edge-nwse' : 'hl-edge-nesw';
}

function boxUnder(view: PreviewSurface, store: ProjectStore, event: PointerEvent): GrabbedBox | null {
  const { project, playheadSec, selectedClipIds } = store;
  // Searching from the end finds the topmost selected box where several overlap.
  const picture = pictureLayersAt(project, playheadSec, store.index()).findLast(
    (one) => boxOf(one) !== null && selectedClipIds.includes(one.clip.id),
  );
  const box = picture && boxOf(picture);
  if (!box) return null;
  const { x, y } = pointIn(view.frame, event);
  // The box is brought to layout pixels before the test, so the grab distance feels the same at
  // any display scale.
  const edge = boxEdgeAt(screenBox(picture.rect, view.displayScale), x, y, GRAB_PX);
  if (edge === '') return null;
  // A box 300 wide that is drawn 600 canvas pixels wide has a scale of 2.
  const scale = picture.rect.width / box.boxW;
  return { clipId: picture.clip.id, isShape: picture.shape !== null, edge, box, scale };
}

function boxOf({ highlight, shape }: PictureAt): DrawnBox | null {
  return highlight ?? shape;
}

function resizeTool(
  view: PreviewSurface,
  store: ProjectStore,
  { clipId, isShape, edge, box, scale }: GrabbedBox,
  press: { x: number; y: number },
): DragTool {
  const dragBox = isShape ? dragShapeBox : dragHighlightBox;
  const resize = (x: number, y: number, done: boolean) => {
    // Both points are measured from the stage, so its origin cancels out. At a display scale of
    // 0.5, 40 layout pixels are 80 canvas pixels.
    const dx = (x - press.x) / view.displayScale;
    const dy = (y - press.y) / view.displayScale;
    const { boxW, boxH } = resizedBox(box, edge, dx, dy, scale);
    return dragBox(store, clipId, boxW, boxH, done);
  };
  return {
    onMove: (x, y) => void resize(x, y, false),
    onUp(x, y) {
      // The closing effect plays only if the last call reports success.
      if (resize(x, y, true)) complete(uiEl(isShape ? 'inspectorShape' : 'inspectorHighlight'), 'fw-drop');
    },
  };
}
