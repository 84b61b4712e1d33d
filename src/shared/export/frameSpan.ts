// Which frames of the finished picture a layer covers: those whose time lies within it.

import type { PictureLayer } from '../types/exportPlan';

/** Whole frames from the start of the edit; the end frame is the first one without the layer. */
export interface FrameSpan {
  first: number;
  end: number;
}

/** A time this close after a frame, in frames, still belongs to it: times are sums of rounded ones. */
const SLACK = 1e-4;

export function frameSpan(layer: Pick<PictureLayer, 'startSec' | 'durSec'>, fps: number): FrameSpan {
  return {
    first: frameFrom(layer.startSec, fps),
    end: frameFrom(layer.startSec + layer.durSec, fps),
  };
}

/** The frame that shows at a time. */
export function frameAt(sec: number, fps: number): number {
  return Math.floor(sec * fps + SLACK);
}

/** The first frame at or after a time. */
export function frameFrom(sec: number, fps: number): number {
  return Math.ceil(sec * fps - SLACK);
}
