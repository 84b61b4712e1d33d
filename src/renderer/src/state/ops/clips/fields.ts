import type { OwnTime } from '#shared/compose/ownTime';
import { DRAWN_KINDS } from '#shared/drawn/drawnKinds';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';

/** In the order of the stored text: clips with equal fields must have equal texts, whichever field was set first. */
const OPTIONAL_FIELDS = [
  'transitionIn',
  'transitionOut',
  'anchorIn',
  'anchorOut',
  'key',
  'denoise',
  ...DRAWN_KINDS,
  'motion',
  'cutAway',
] as const satisfies (keyof Clip)[];

type OptionalField = (typeof OPTIONAL_FIELDS)[number];

export function setClipField<Field extends OptionalField>(
  clip: Clip,
  field: Field,
  value: Exclude<Clip[Field], undefined>,
): void {
  const later: Partial<Clip> = {};
  if (!(field in clip)) {
    for (const other of OPTIONAL_FIELDS.slice(OPTIONAL_FIELDS.indexOf(field) + 1)) {
      if (!(other in clip)) continue;
      Object.assign(later, { [other]: clip[other] });
      delete clip[other];
    }
  }
  Object.assign(clip, { [field]: value }, later);
}

/** What is left of a still keeps its place in an animation, and lets it last longer where it reaches past it. */
export function keepPlace(clip: Clip, { startSec, durSec }: OwnTime): void {
  const beforeSec = wholeMicroseconds(clip.timelineStartSec - startSec);
  const afterSec = wholeMicroseconds(startSec + durSec - clipEndSec(clip));
  if (beforeSec === 0 && afterSec === 0) delete clip.cutAway;
  else setClipField(clip, 'cutAway', { beforeSec, afterSec });
}

/** Finer times would leave other last digits behind after an edit that is taken back by hand. */
function wholeMicroseconds(sec: number): number {
  return Math.max(0, Math.round(sec * 1e6) / 1e6);
}
