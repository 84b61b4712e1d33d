// Sizing the box of a drawn clip by its edges.

import { clampTo } from '#shared/amounts';
import type { PictureBox } from '#shared/compose/screenBox';
import { DRAWN_RULES } from '#shared/drawn/drawnKinds';
import type { Drawn, DrawnDocs, DrawnKind } from '#shared/types/drawn';

export type DrawnBox = Pick<DrawnDocs[DrawnKind], 'boxW' | 'boxH'>;

/** Which edge or corner of a box, a corner with its upright side first; none when empty. */
export type BoxEdge = `${'' | 't' | 'b'}${'' | 'l' | 'r'}`;

/** The box after one of its edges went this far, in canvas pixels: it grows on both sides of its middle. */
export function resizedBox(
  { kind, doc }: Drawn,
  edge: BoxEdge,
  dx: number,
  dy: number,
  scale: number,
): DrawnBox {
  const resized = (side: keyof DrawnBox, travel: number, less: string, more: string) => {
    const direction = Number(edge.includes(more)) - Number(edge.includes(less));
    const limit = DRAWN_RULES[kind].limits[side];
    if (direction === 0 || !limit) return doc[side];
    return clampTo(limit, doc[side] + (direction * 2 * travel) / Math.max(1e-6, scale));
  };
  return { boxW: resized('boxW', dx, 'l', 'r'), boxH: resized('boxH', dy, 't', 'b') };
}

/** The edge that is no further than `grabPx` from a point. */
export function boxEdgeAt(box: PictureBox, x: number, y: number, grabPx: number): BoxEdge {
  const right = box.left + box.width;
  const bottom = box.top + box.height;
  const isBeside = x < box.left - grabPx || x > right + grabPx;
  if (isBeside || y < box.top - grabPx || y > bottom + grabPx) return '';
  const isNear = (a: number, b: number) => Math.abs(a - b) <= grabPx;
  const upright = isNear(y, box.top) ? 't' : isNear(y, bottom) ? 'b' : '';
  const level = isNear(x, box.left) ? 'l' : isNear(x, right) ? 'r' : '';
  return `${upright}${level}`;
}
