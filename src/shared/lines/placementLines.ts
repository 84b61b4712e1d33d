// Scale, position and opacity of a clip's picture over its time on the timeline.

import { clamp01 } from '../easing';
import type { Clip, ClipEvent, ClipTransform } from '../types/project';
import { blendNumbers, type LinePoint, valueLine, valueOnLine } from './valueLine';

export type NumberLine = LinePoint<number>[];

export interface PlacementLines {
  scale: NumberLine;
  x: NumberLine;
  y: NumberLine;
}

/** Null without events. */
export function eventTracks(
  events: readonly ClipEvent[],
  base: Pick<ClipTransform, 'scale' | 'x' | 'y'>,
): PlacementLines | null {
  const scale = valueLine(events, (event) => event.scale, base.scale);
  const x = valueLine(events, (event) => event.x, base.x);
  const y = valueLine(events, (event) => event.y, base.y);
  // Each line is an array or null, so one missing line makes the whole result null, and callers
  // test it just once.
  return scale && x && y && { scale, x, y };
}

function tweenValue(points: readonly LinePoint<number>[], atSec: number): number {
  return valueOnLine(points, atSec, blendNumbers);
}

/** The clip's placement in effect at a time; events never change the fit or the rotation. */
export function eventTransform(clip: Clip, timelineSec: number): ClipTransform {
  const lines = eventTracks(clip.events, clip.transform);
  // A shallow copy, so that changing the result's own fields leaves the clip as it is.
  if (!lines) return { ...clip.transform };
  // Points count from the clip's start, not the timeline's. For a clip at 10 s whose event at 2 s
  // glides from scale 1 to 2 in 1 s, timeline time 12.5 gives offset 2.5 and scale 1.5.
  const offsetSec = timelineSec - clip.timelineStartSec;
  return {
    ...clip.transform,
    scale: tweenValue(lines.scale, offsetSec),
    x: tweenValue(lines.x, offsetSec),
    y: tweenValue(lines.y, offsetSec),
    opacity: opacityAtOffset(clip, offsetSec),
  };
}

export function clampOpacity(value: number): number {
  // NaN and both infinities count as fully opaque; they never reach clamp01.
  return Number.isFinite(value) ? clamp01(value) : 1;
}

/** Null when no event sets the opacity. */
export function opacityPoints(clip: Pick<Clip, 'events' | 'transform'>): NumberLine | null {
  // Events without a numeric opacity are skipped, so they neither hold nor end a glide. Clamping
  // before the blend keeps blended values within 0 to 1 too.
  return valueLine(
    clip.events,
    ({ opacity }) => (typeof opacity === 'number' ? clampOpacity(opacity) : undefined),
    clampOpacity(clip.transform.opacity),
  );
}

export function opacityOnLine(points: readonly LinePoint<number>[], atSec: number): number {
  return tweenValue(points, atSec);
}

export function opacityAtOffset(clip: Pick<Clip, 'events' | 'transform'>, offsetSec: number): number {
  const points = opacityPoints(clip);
  return points ? opacityOnLine(points, offsetSec) : clampOpacity(clip.transform.opacity);
}
