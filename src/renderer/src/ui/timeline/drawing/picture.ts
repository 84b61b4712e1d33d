import type { ClipIndex } from '#shared/project/clipIndex';
import type { ProjectStore } from '../../../state/projectStore';
import { lanesTop, TimelineLayout, type TimelineViewport, timeToX } from '../layout';
import type { TimelineOverlay } from '../overlay';
import type { TimelineScrollbar } from '../scrollbar';
import type { DangerHighlight } from './danger';
import type { TimelineTheme } from './theme';

/** What every layer draws on and from. All places are layout pixels of the timeline's surface. */
export interface Picture {
  readonly ctx: CanvasRenderingContext2D;
  readonly width: number;
  readonly height: number;
  /** Device pixels in a layout pixel. */
  readonly scale: number;
  readonly store: ProjectStore;
  readonly index: ClipIndex;
  readonly viewport: TimelineViewport;
  readonly overlay: TimelineOverlay;
  readonly theme: Readonly<TimelineTheme>;
  readonly danger: DangerHighlight;
  readonly scrollbar: TimelineScrollbar;
  /** A moment later everything is drawn again: what takes long may be coarse until then. */
  readonly isZooming: boolean;
  /** The part of the surface that is drawn anew. */
  readonly band: Band;
}

export interface Band {
  readonly top: number;
  readonly bottom: number;
}

/** Where the line of a time stands: on whole device pixels, so that it is sharp at every zoom. */
export function lineX({ viewport, scale }: Pick<Picture, 'viewport' | 'scale'>, sec: number): number {
  return Math.round(timeToX(sec, viewport) * scale) / scale;
}

/** Layers are kept within the lanes, right of the headers, or not at all. */
export type Area = 'lanes' | 'right' | 'all';

export interface Layer {
  readonly area: Area;
  readonly draw: (picture: Picture) => void;
}

export function drawLayers(picture: Picture, layers: readonly Layer[]): void {
  const { ctx, width, height, viewport } = picture;
  const { headerWidth } = TimelineLayout;
  for (const { area, draw } of layers) {
    ctx.save();
    if (area !== 'all') {
      const top = area === 'lanes' ? lanesTop(viewport) : 0;
      ctx.beginPath();
      ctx.rect(headerWidth, top, width - headerWidth, height - top);
      ctx.clip();
    }
    draw(picture);
    ctx.restore();
  }
}
