import type { CrossfadeSide } from '../../state/ops/transitions/crossfadeSides';

// What tools tell the drawing while they run, and hover between them. Nothing of it is saved or undone.

export type ClipEdge = 'left' | 'right';
export type SoundLine = 'volume' | 'lowCut' | 'highCut';

/** One end of a cross fade's zone. */
export interface FadeHandle {
  /** The later clip of the join. */
  readonly clipId: string;
  readonly side: CrossfadeSide;
  readonly joinSec: number;
}

/** In surface pixels, from the press to the pointer: any corner may come first. */
export interface MarqueeBox {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

export interface TimelineOverlay {
  /** Where a drag has just snapped to. */
  snapLineSec: number | null;
  /** Where a cut was made a moment ago, and when. */
  flash: { readonly sec: number; readonly startMs: number } | null;
  dragLine: { readonly clipId: string; readonly line: SoundLine } | null;
  /** A value beside the pointer. */
  lineLabel: { readonly x: number; readonly y: number; readonly text: string } | null;
  marquee: MarqueeBox | null;
  /** The clip edge that a press would take. */
  trimEdge: { readonly clipId: string; readonly edge: ClipEdge } | null;
  /** The cross-fade handle that a press would take, or that is being dragged. */
  fadeEdge: FadeHandle | null;
  trimDrag: {
    readonly clipIds: readonly string[];
    readonly edge: ClipEdge;
    /** The file has nothing more to bring back. */
    readonly atFileEdge: boolean;
  } | null;
  /** Where a dragged track would land. */
  trackDropY: number | null;
}

export function emptyOverlay(): TimelineOverlay {
  return {
    snapLineSec: null,
    flash: null,
    dragLine: null,
    lineLabel: null,
    marquee: null,
    trimEdge: null,
    fadeEdge: null,
    trimDrag: null,
    trackDropY: null,
  };
}
