/*
 * Lays the usable parts of a stored shape over the defaults for the canvas size, so that every
 * input gives a whole shape.
 */
import { clampAmount } from '../amounts';
import { isRecord } from '../checks';
import { cleanColor } from '../colors';
import {
  defaultShape,
  SHAPE_AMOUNTS,
  SHAPE_COLORS,
  SHAPE_KINDS,
  SHAPE_LIMITS,
  type ShapeDoc,
  type ShapeKind,
} from '../types/shape';

function isShapeKind(value: unknown): value is ShapeKind {
  return SHAPE_KINDS.includes(value as ShapeKind);
}

/** Whatever is stored, as a whole document within the limits. */
export function cleanShape(doc: unknown, canvasW = 1080, canvasH = 1920): ShapeDoc {
  const clean = defaultShape(canvasW, canvasH);
  if (!isRecord(doc)) return clean;
  if (isShapeKind(doc.kind)) clean.kind = doc.kind;
  for (const amount of SHAPE_AMOUNTS) {
    const stored = doc[amount];
    // Text such as "12" isn't converted: the default stands in for it, and is held to the limits
    // as well.
    clean[amount] = clampAmount(SHAPE_LIMITS[amount], typeof stored === 'number' ? stored : clean[amount]);
  }
  // The default colour is passed along as the fallback.
  for (const color of SHAPE_COLORS) clean[color] = cleanColor(doc[color], clean[color]);
  return clean;
}
