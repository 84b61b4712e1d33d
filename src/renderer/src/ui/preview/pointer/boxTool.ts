/*
 * Offers the edges of a selected drawn clip's box as a preview tool. The cursor and the press ask
 * the same lookup, so a resize cursor appears where a press would take an edge. A press yields a
 * drag that previews the new size at each move and commits it on release, both reckoned from the
 * place of the press.
 */
import { pointIn } from '#desktop/page/zoom';
import { type PictureAt, pictureLayersAt } from '#shared/compose/pictureLayers';
import { screenBox } from '#shared/compose/screenBox';
import type { Drawn } from '#shared/types/drawn';
import { complete } from '../../../faywick/fw';
import { uiEl } from '../../../faywick/uiRegistry';
import type { DragTool } from '../../../parts/dragLoop';
import { type BoxEdge, boxEdgeAt, resizedBox } from '../../../state/ops/drawn/box';
import { commitClipEdit, previewClipEdit } from '../../../state/ops/drawn/clipEdits';
import { drawnEdit } from '../../../state/ops/drawn/docs';
import type { ProjectStore } from '../../../state/projectStore';
import { DRAWN_VIEWS } from '../../drawn/drawnViews';
import type { PreviewSurface } from './previewSurface';
import type { PreviewContext, PreviewTool } from './previewTool';

/** How close to an edge the pointer takes it. */
const GRAB_PX = 7;

/**
 * Found once at the press and kept for the whole drag, so the edge does not change when the
 * pointer crosses another one.
 */
interface GrabbedBox {
  readonly clipId: string;
  readonly drawn: Drawn;
  readonly edge: BoxEdge;
  /** Canvas pixels on screen for each pixel of the box. */
  readonly scale: number;
}

/** The edges of a selected drawn clip's box are dragged to size it, also where they stand out of the frame. */
export function boxTool({ view, store }: PreviewContext): PreviewTool {
  return {
    cursorAt(event) {
      const grabbed = boxUnder(view, store, event);
      // Null passes through and tells the caller that this tool has nothing here.
      return grabbed && edgeCursor(grabbed.edge);
    },
    press(event) {
      const grabbed = boxUnder(view, store, event);
      return grabbed && resizeTool(view, store, grabbed, pointIn(view.stage, event));
    },
  };
}

function edgeCursor(edge: BoxEdge): string {
  if (edge === 'l' || edge === 'r') return 'ew-resize';
  if (edge === 't' || edge === 'b') return 'ns-resize';
  return edge === 'tl' || edge === 'br' ? 'nwse-resize' : 'nesw-resize';
}

function boxUnder(view: PreviewSurface, store: ProjectStore, event: PointerEvent): GrabbedBox | null {
  const { project, playheadSec, selectedClipIds } = store;
  // The look times come from the view, so the box is sought where the clip's look places it at the
  // playhead.
  const picture = pictureLayersAt(project, playheadSec, store.index(), view.lookSecOf).findLast(
    (one) => boxedIn(one) !== null && selectedClipIds.includes(one.clip.id),
  );
  const drawn = picture && boxedIn(picture);
  if (!drawn) return null;
  // The point is taken from the frame even though the event may come from the stage around it,
  // which is how edges beyond the frame are reached.
  const { x, y } = pointIn(view.frame, event);
  const edge = boxEdgeAt(screenBox(picture.rect, view.displayScale), x, y, GRAB_PX);
  if (edge === '') return null;
  // Canvas width over the document's own width: 450 over 300 gives 1.5.
  const scale = picture.rect.width / drawn.doc.boxW;
  return { clipId: picture.clip.id, drawn, edge, scale };
}

/** A still that moves has no box of its own. */
function boxedIn({ drawn }: PictureAt): Drawn | null {
  // A clip with nothing drawn gives null as well, so the selection lookup skips both.
  return drawn?.kind === 'motion' ? null : drawn;
}

function resizeTool(
  view: PreviewSurface,
  store: ProjectStore,
  { clipId, drawn, edge, scale }: GrabbedBox,
  press: { x: number; y: number },
): DragTool {
  const boxAt = (x: number, y: number) => {
    const dx = (x - press.x) / view.displayScale;
    const dy = (y - press.y) / view.displayScale;
    // The kind decides which sort of edit the new size is wrapped in.
    return drawnEdit(drawn.kind, resizedBox(drawn, edge, dx, dy, scale));
  };
  return {
    edits: true,
    // Moves only preview. The same edit is worked out again on release and committed there.
    onMove: (x, y) => previewClipEdit(store, [clipId], 'box', boxAt(x, y)),
    onUp(x, y) {
      // If the commit reports nothing done, the drop effect is left out.
      if (!commitClipEdit(store, [clipId], 'box', boxAt(x, y))) return;
      complete(uiEl(DRAWN_VIEWS[drawn.kind].panelName), 'fw-drop');
    },
  };
}
