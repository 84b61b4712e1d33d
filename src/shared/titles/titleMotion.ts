// A moving title is a picture of its words that slides over the canvas once.

import type { PlacedRect } from '../compose/placeSource';
import { clamp01 } from '../easing';
import { directionOf } from '../readingDirection';
import type { ClipTransform } from '../types/project';
import type { TitleDoc } from '../types/title';

export function isMovingTitle(title: TitleDoc | null | undefined): title is TitleDoc {
  return Boolean(title && title.motion !== 'still');
}

/** What still and crawling words keep free at the canvas's edges, in pixels. */
export function titleMargins(canvasW: number, canvasH: number): { x: number; y: number } {
  return { x: Math.round(0.06 * canvasW), y: Math.round(0.08 * canvasH) };
}

/** The picture's place at a progress of 0 to 1 through its own time. */
export function titleMotionRect(
  title: Pick<TitleDoc, 'motion' | 'place' | 'text'>,
  pictureW: number,
  pictureH: number,
  canvasW: number,
  canvasH: number,
  transform: Pick<ClipTransform, 'scale' | 'x' | 'y'>,
  progress: number,
): PlacedRect {
  const done = clamp01(progress);
  const width = pictureW * transform.scale;
  const height = pictureH * transform.scale;
  if (title.motion === 'roll') {
    const top = canvasH - (height + canvasH) * done;
    return {
      width,
      height,
      centerX: canvasW / 2 + transform.x,
      centerY: top + height / 2 + transform.y,
    };
  }
  // The first word comes in first.
  const way = directionOf(title.text) === 'rtl' ? 1 - done : done;
  const left = canvasW - (width + canvasW) * way;
  const margin = titleMargins(canvasW, canvasH).y;
  const lanes = { top: margin + height / 2, middle: canvasH / 2, bottom: canvasH - margin - height / 2 };
  return {
    width,
    height,
    centerX: left + width / 2 + transform.x,
    centerY: lanes[title.place] + transform.y,
  };
}
