// What makes a film's stored pictures those that are laid on the canvas.

import type { Film } from '#shared/types/exportLayer';
import { asRgb, ColorSteps, type Colors } from './colorSteps';
import type { FixedPlace } from './fixedPlace';
import { gradeSteps } from './gradeFilters';
import { keySteps } from './keyFilters';
import type { MovedPlace } from './movedPlace';
import { isSeeThrough, withoutSeeThrough } from './seeThrough';
import { sourceFit } from './sourceFit';

/**
 * A film is keyed in the size of its file, since a key needs all pixels, and graded as late as can be: then there are
 * fewest. `id` tells the graphs of several layers apart.
 */
export function filmSteps(
  film: Film,
  place: MovedPlace | FixedPlace,
  showsOthers: boolean,
  id: number,
): ColorSteps<'file', 'video'> {
  const { srcW, srcH, key } = film;
  const { toHd, hasOtherLight, isDeep } = film.colors;
  const stored = new ColorSteps<'file'>(...(hasOtherLight ? [`scale=${srcW}:${srcH}`, 'setsar=1'] : []));
  const inHd = new ColorSteps<'file', 'video'>(...(toHd ? [toHd] : []));
  const graded = asRgb(gradeSteps(film.grade, { isSeeThrough: showsOthers, isDeep }));
  // Another light is slow to convert: where nothing needs them before, that waits until there are fewer pixels, too.
  if (hasOtherLight && !key && place.kind === 'fixed') {
    return stored.and(fitted<'file'>(film, place)).and(inHd).and(graded);
  }

  const whole = stored.and(inHd).and(sourceFit(film, showsOthers));
  const placed = place.kind === 'moved' ? place.once.and(place.eachFrame) : fitted<'video'>(film, place);
  if (key) {
    const keyedPart = new ColorSteps<'video'>(...(place.kind === 'fixed' ? place.keyedPart : []));
    return whole
      .and(keyedPart)
      .and(asRgb(keySteps(key, id)))
      .and(placed)
      .and(graded);
  }
  // What events move has 8 bits for each colour.
  if (isDeep && place.kind === 'moved') return whole.and(graded).and(placed);
  return whole.and(placed).and(graded);
}

/** Cutting and scaling work on any colours. */
function fitted<Any extends Colors>(film: Film, { fit }: FixedPlace): ColorSteps<Any> {
  if (!isSeeThrough(film)) return new ColorSteps(...fit);
  return new ColorSteps(...withoutSeeThrough(film.colors.isDeep ? 'yuva444p16le' : 'yuva444p', fit));
}
