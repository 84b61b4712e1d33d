// Between a picture's place on the canvas and the place where a view shows it.

import type { PlacedRect } from './placeSource';

export interface PictureBox {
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
export function screenBox(rect: PlacedRect, scale = 1): PictureBox {
  return {
    left: (rect.centerX - rect.width / 2) * scale,
    top: (rect.centerY - rect.height / 2) * scale,
    width: rect.width * scale,
    height: rect.height * scale,
  };
}

/** Where on a picture a point of the canvas lies: from 0 to 1 across and down it as it is turned, else beside it. */
export function pointOnPicture(rect: PlacedRect, rotationDeg: number, { x, y }: Point): Point {
  const turn = (-rotationDeg * Math.PI) / 180;
  const [dx, dy] = [x - rect.centerX, y - rect.centerY];
  return {
    x: (dx * Math.cos(turn) - dy * Math.sin(turn)) / rect.width + 0.5,
    y: (dx * Math.sin(turn) + dy * Math.cos(turn)) / rect.height + 0.5,
  };
}

/** The box with so much more on every side. */
export function grownBox({ left, top, width, height }: PictureBox, by: number): PictureBox {
  return { left: left - by, top: top - by, width: width + 2 * by, height: height + 2 * by };
}
