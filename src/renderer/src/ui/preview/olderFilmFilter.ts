// Pure red, green and blue look a little different in the films of older television and of many phones. A graphics card
// converts these on the way to the screen, while the browser's canvases, exports and other players leave them as they are.
// So a filter takes that back: a film's greens would jump with its first grade.

import { PAL, type Primaries, primariesFrom709, SMPTE_C } from '#shared/grade/primaries';
import { pictureOf } from '../../grade/mediaPicture';
import { ports } from '../../state/ports';
import { addFilters, filterText, matrixStep } from './svgFilters';

/** By the names that the browser has for them. */
const OLDER: Readonly<Record<string, Primaries>> = { smpte170m: SMPTE_C, bt470bg: PAL };

let hasGraphicsCard: Promise<boolean> | null = null;

/** A `filter` style for a film's player; empty where it shows the film like everybody else. */
export async function olderFilmFilter(video: HTMLVideoElement): Promise<string> {
  const picture = await pictureOf(video);
  if (!(picture instanceof VideoFrame)) return '';
  const { primaries } = picture.colorSpace;
  picture.close();
  const own = primaries && OLDER[primaries];
  if (!own) return '';
  hasGraphicsCard ??= ports.main.hasGraphicsCard();
  if (!(await hasGraphicsCard)) return '';
  const id = `qz-film-${primaries}`;
  if (!document.getElementById(id)) {
    const back = matrixStep(primariesFrom709(own).map((row) => [...row, 0, 0]));
    addFilters().innerHTML = filterText(id, back, 'linearRGB');
  }
  return `url(#${id})`;
}
