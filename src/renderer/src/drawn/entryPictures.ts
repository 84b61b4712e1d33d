// The pictures of highlights and shapes in the media bin.

import { lightAt } from '#shared/highlight/highlightMotion';
import { defaultHighlight } from '#shared/types/highlight';
import { defaultShape } from '#shared/types/shape';
import { drawHighlight } from '../highlight/drawHighlight';
import { drawShape } from '../shape/drawShape';
import { ENTRY_PX, type NewDrawn } from '../state/ops/addDrawn';
import { encodeAside } from './encodeAside';
import { base64Of } from './png';
import type { Surface } from './surface';

const BACKGROUND = '#16181c';

const DRAW: Readonly<Record<NewDrawn, (surface: Surface) => void>> = {
  highlight(surface) {
    const doc = { ...defaultHighlight(), boxW: 160, boxH: 160, thickness: 8 };
    const rect = { width: 160, height: 160, centerX: 128, centerY: 128 };
    drawHighlight(surface, { doc, rect, opacity: 1, light: lightAt(doc, 1.2, 10) }, 1);
  },
  rect(surface) {
    const doc = {
      ...defaultShape(),
      boxW: 176,
      boxH: 112,
      corner: 6,
      fillColor: '#d9dce2',
      shadowOpacity: 70,
      shadowBlur: 14,
      shadowDistance: 8,
    };
    const rect = { width: 176, height: 112, centerX: 124, centerY: 124 };
    drawShape(surface, { doc, rect, scale: 1, opacity: 1 }, 1);
  },
};

export async function entryPicture(what: NewDrawn): Promise<string> {
  const canvas = new OffscreenCanvas(ENTRY_PX, ENTRY_PX);
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('no drawing surface');
  surface.fillStyle = BACKGROUND;
  surface.fillRect(0, 0, ENTRY_PX, ENTRY_PX);
  DRAW[what](surface);
  return await base64Of(await encodeAside(canvas));
}
