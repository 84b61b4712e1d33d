// Between a picture's place on the canvas and the place where a view shows it.

import type { PlacedRect } from './placeSource';

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

/** The picture's box before it is turned about its middle; `scale` is display pixels for each canvas pixel. */
export function screenBox(rect: PlacedRect, scale = 1): Box {
  return {
    left: (rect.centerX - rect.width / 2) * scale,
    top: (rect.centerY - rect.height / 2) * scale,
    width: rect.width * scale,
    height: rect.height * scale,
  };
}

/**
 * Which part of a turned picture lies at a point of the canvas, in shares of its width and height: outside 0 to
 * 1 the point is beside the picture.
 */
export function pointInPicture(rect: PlacedRect, rotationDeg: number, at: Point): Point {
  const turn = (-rotationDeg * Math.PI) / 180;
  const dx = at.x - rect.centerX;
  const dy = at.y - rect.centerY;
  return {
    x: (dx * Math.cos(turn) - dy * Math.sin(turn)) / rect.width + 0.5,
    y: (dx * Math.sin(turn) + dy * Math.cos(turn)) / rect.height + 0.5,
  };
}
