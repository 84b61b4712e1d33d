import type { Animation, Still } from '#shared/types/exportLayer';
import { ColorSteps, TO_VIDEO } from './colorSteps';
import type { FixedPlace } from './fixedPlace';
import { gradeSteps } from './gradeFilters';
import { keySteps } from './keyFilters';
import type { MovedPlace } from './movedPlace';
import { withoutSeeThrough } from './seeThrough';

/**
 * What makes a picture file the pictures that are laid on the canvas. It is RGB, and keyed and graded as such. What all
 * frames have in common is done once, before `inTime` repeats them. `id` tells the graphs of several layers apart.
 */
export function stillSteps(
  still: Still | Animation,
  place: MovedPlace | FixedPlace,
  inTime: ColorSteps<'video'>,
  id: number,
): ColorSteps<'rgb', 'video'> {
  // A photo may have been saved anew with more or fewer pixels since it was imported.
  const stored = new ColorSteps<'rgb'>(`scale=${still.srcW}:${still.srcH}`);
  const keyed = stored.and(keySteps(still.key, id));
  const toVideo = gradeSteps(still.grade, { isSeeThrough: true }).and(TO_VIDEO);
  if (place.kind === 'moved') return keyed.and(toVideo).and(place.once).and(inTime).and(place.eachFrame);
  const fitted = new ColorSteps<'rgb'>(...withoutSeeThrough('gbrap', place.fit));
  return keyed.and(fitted).and(toVideo).and(inTime);
}
