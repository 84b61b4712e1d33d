// Sizing the box of a drawn clip by its edges.

import { clampTo } from '#shared/amounts';
import type { Box } from '#shared/compose/screenBox';
import type { DrawnDocs, DrawnKind } from '#shared/types/drawn';
import type { AmountLimit } from '#shared/types/grade';

export type DrawnBox = Pick<DrawnDocs[DrawnKind], 'boxW' | 'boxH'>;

/** How small and how large a hand can make a box, whatever the limits of its rulers are. */
const SIDE_LIMIT: AmountLimit = { min: 20, max: 4000, step: 2 };

/** Which edge or corner of a box, a corner with its upright side first; none when empty. */
export type BoxEdge = `${'' | 't' | 'b'}${'' | 'l' | 'r'}`;

/** The box after one of its edges went this far, in canvas pixels: it grows on both sides of its middle. */
export function resizedBox(from: DrawnBox, edge: BoxEdge, dx: number, dy: number, scale: number): DrawnBox {
  const growth = (travel: number, less: string, more: string) =>
    ((Number(edge.includes(more)) - Number(edge.includes(less))) * 2 * travel) / Math.max(1e-6, scale);
  return {
    boxW: clampTo(SIDE_LIMIT, from.boxW + growth(dx, 'l', 'r')),
    boxH: clampTo(SIDE_LIMIT, from.boxH + growth(dy, 't', 'b')),
  };
}

/** The edge that is no further than `grabPx` from a point. */
export function boxEdgeAt(box: Box, x: number, y: number, grabPx: number): BoxEdge {
  const right = box.left + box.width;
  const bottom = box.top + box.height;
  const isBeside = x < box.left - grabPx || x > right + grabPx;
  if (isBeside || y < box.top - grabPx || y > bottom + grabPx) return '';
  const isNear = (a: number, b: number) => Math.abs(a - b) <= grabPx;
  const upright = isNear(y, box.top) ? 't' : isNear(y, bottom) ? 'b' : '';
  const level = isNear(x, box.left) ? 'l' : isNear(x, right) ? 'r' : '';
  return `${upright}${level}`;
}
