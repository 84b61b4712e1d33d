// The one door to everything that the program draws itself, so that every view and the export show the same picture.

import type { PictureAt } from '#shared/compose/pictureLayers';
import type { Drawn, DrawnDocs, DrawnKind } from '#shared/types/drawn';
import { HIGHLIGHT_DRAWING } from './drawHighlight';
import type { Drawing, KindDrawing } from './drawing';
import { motionDrawing } from './drawMotion';
import { SHAPE_DRAWING } from './drawShape';

/** The drawing of each kind of drawn clip, as `DRAWN_RULES` has their rules. */
export const DRAWINGS: { readonly [Kind in DrawnKind]: KindDrawing<DrawnDocs[Kind]> } = {
  highlight: HIGHLIGHT_DRAWING,
  shape: SHAPE_DRAWING,
};

/** The picture at a timeline time; null for one that is shown from its file. */
export function drawingOf(picture: PictureAt, sec: number): Drawing | null {
  const { drawn } = picture;
  if (drawn?.kind === 'motion') return motionDrawing(picture, drawn.doc, sec);
  return drawn && clipDrawing(picture, drawn, sec);
}

function clipDrawing<Kind extends DrawnKind>(
  picture: PictureAt,
  { kind, doc }: Drawn<Kind>,
  sec: number,
): Drawing {
  return DRAWINGS[kind].drawingOf(picture, doc, sec);
}
