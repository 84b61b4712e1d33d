import { DRAWN_KINDS } from '#shared/drawn/drawnKinds';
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
