import type { DragTool } from '../../../parts/dragLoop';
import type { ProjectStore } from '../../../state/projectStore';
import type { DangerHighlight } from '../drawing/danger';
import type { TimelineHit } from '../hits/hitTest';
import type { TimelineViewport } from '../layout';
import type { TimelineOverlay } from '../overlay';
import type { TimelineScrollbar } from '../scrollbar';
import type { EdgeScroll } from './edgeScroll';

export type Cursor = 'default' | 'pointer' | 'grab' | 'grabbing' | 'ew-resize' | 'ns-resize' | 'crosshair';

/** What tools work with: the edit, the view of it, and what is drawn while they run. */
export interface TimelineContext {
  readonly store: ProjectStore;
  readonly viewport: TimelineViewport;
  readonly overlay: TimelineOverlay;
  readonly scrollbar: TimelineScrollbar;
  readonly edgeScroll: EdgeScroll;
  readonly danger: DangerHighlight;
  /** The surface, in layout pixels. */
  readonly width: number;
  readonly height: number;
  /** Keeps the view within the edit after a tool has scrolled it. */
  clampScroll(): void;
  maxScrollY(): number;
  showRow(trackId: string): void;
  /** For changes of the view and the overlay; the store's notifications redraw by themselves. */
  requestRedraw(): void;
}

/** A press on the timeline, in surface pixels. */
export interface Press {
  readonly timeline: TimelineContext;
  /** With Ctrl held only clips count, not the handles, events and lines on them. */
  readonly hit: TimelineHit;
  readonly x: number;
  readonly y: number;
  /** The time under the press. */
  readonly sec: number;
  readonly event: PointerEvent;
  /** Ctrl, or Cmd on a Mac. */
  readonly ctrl: boolean;
}

export interface TimelineTool extends DragTool {
  /** While held; without one the cursor stays as it was over the pressed place. */
  readonly cursor?: Cursor;
}

/** Answers the tool for a press that is its own, "done" when the press itself was all, else null. */
export type ToolStarter = (press: Press) => TimelineTool | 'done' | null;
