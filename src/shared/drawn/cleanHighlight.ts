/*
 * Starts from the default highlight for the canvas size and lays over it what the stored value
 * holds in usable form, so a missing or partly filled document still comes out whole.
 */
import { clampAmount } from '../amounts';
import { isRecord } from '../checks';
import { cleanColor } from '../colors';
import {
  defaultHighlight,
  HIGHLIGHT_AMOUNTS,
  HIGHLIGHT_BOX_AMOUNTS,
  HIGHLIGHT_LIMITS,
  HIGHLIGHT_LOOKS,
  HIGHLIGHT_SHAPES,
  type HighlightDoc,
  type HighlightLook,
  type HighlightShape,
} from '../types/highlight';

function isHighlightLook(value: unknown): value is HighlightLook {
  return HIGHLIGHT_LOOKS.includes(value as HighlightLook);
}

function isHighlightShape(value: unknown): value is HighlightShape {
  return HIGHLIGHT_SHAPES.includes(value as HighlightShape);
}

/** Whatever is stored, as a whole document within the limits. */
export function cleanHighlight(doc: unknown, canvasW = 1080, canvasH = 1920): HighlightDoc {
  // The lines below write into this object, so it has to be a fresh one on each call.
  const clean = defaultHighlight(canvasW, canvasH);
  if (!isRecord(doc)) return clean;
  if (isHighlightLook(doc.look)) clean.look = doc.look;
  if (isHighlightShape(doc.shape)) clean.shape = doc.shape;
  clean.color = cleanColor(doc.color, clean.color);
  for (const amount of [...HIGHLIGHT_AMOUNTS, ...HIGHLIGHT_BOX_AMOUNTS]) {
    // A stored 0 is kept, since only null and undefined give way to the default.
    clean[amount] = clampAmount(HIGHLIGHT_LIMITS[amount], doc[amount] ?? clean[amount]);
  }
  return clean;
}
