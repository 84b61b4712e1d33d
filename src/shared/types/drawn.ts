// Clips that the program draws itself, at every moment anew.

import type { HighlightDoc } from './highlight';
import type { MotionDoc } from './motion';
import type { ShapeDoc, ShapeKind } from './shape';

/** What each kind is drawn from. A clip stores its document under the name of its kind. */
export interface DrawnDocs {
  highlight: HighlightDoc;
  shape: ShapeDoc;
}
export type DrawnKind = keyof DrawnDocs;

/** The media bin has one entry behind all clips of a kind, with this mark under the name of the kind. */
export type DrawnMark = true | ShapeKind;

/** A document with its kind. */
export type Drawn<Kinds extends DrawnKind = DrawnKind> = {
  [Kind in Kinds]: { readonly kind: Kind; readonly doc: DrawnDocs[Kind] };
}[Kinds];

/** A still picture from a file is drawn, too, while it has effects that move it. */
export interface DrawnMotion {
  readonly kind: 'motion';
  readonly doc: MotionDoc;
}
