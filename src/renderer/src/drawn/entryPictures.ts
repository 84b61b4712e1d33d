// The pictures of drawn clips in the media bin.

import type { DrawnKind } from '#shared/types/drawn';
import { ENTRY_PX } from '../state/ops/drawn/add';
import { DRAWINGS } from './drawnClip';
import { encodeAside } from './encodeAside';
import { base64Of } from './png';

const BACKGROUND = '#16181c';

/**
 * Nothing is kept between calls: each one draws and encodes the picture anew.
 */
export async function entryPicture(kind: DrawnKind): Promise<string> {
  const canvas = new OffscreenCanvas(ENTRY_PX, ENTRY_PX);
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('no drawing surface');
  // Has to come before `drawEntry`: filled later, the opaque square would cover the picture.
  surface.fillStyle = BACKGROUND;
  surface.fillRect(0, 0, ENTRY_PX, ENTRY_PX);
  DRAWINGS[kind].drawEntry(surface);
  // `encodeAside` snapshots the canvas when called, so all drawing must be finished by here.
  return await base64Of(await encodeAside(canvas));
}
