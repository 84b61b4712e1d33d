import type { DragTool } from '../../../parts/dragLoop';
import type { ProjectStore } from '../../../state/projectStore';
import type { GuidesOverlay } from '../guides/guidesOverlay';
import type { PreviewSurface } from './previewSurface';

/** What the pointer's tools work with. */
export interface PreviewContext {
  readonly view: PreviewSurface;
  readonly store: ProjectStore;
  readonly guides: GuidesOverlay;
}

/** Something that the pointer can take hold of in the preview. */
export interface PreviewTool {
  /** The cursor over it; null where the pointer would take nothing. */
  cursorAt(event: PointerEvent): string | null;
  /** Answers what a held pointer does, "done" when the press itself was all, null for a press that is not its own. */
  press(event: PointerEvent): DragTool | 'done' | null;
}
