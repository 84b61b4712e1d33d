/*
 * Mends one stored clip in two passes. First a record of rules, built from smaller ones for its
 * transform, events, transitions, key and denoising, treats each field by itself. Then mendClip
 * looks at the clip as a whole: it sorts the events and drops a clip that has no real length or
 * ends too late. A clip's own fields mostly fall back to a neutral value, whereas many fields of
 * an event are optional.
 */
import { isRecord } from '../../checks';
import { clipDurationSec, clipEndSec } from '../../speed/clipTime';
import { DENOISE_AMOUNT_LIMIT, type Denoise, defaultDenoise, type NoisePrint } from '../../types/denoise';
import { type ChromaKey, defaultChromaKey, KEY_LIMIT, KEY_LIMITS } from '../../types/key';
import {
  type Clip,
  type ClipEvent,
  type ClipTransform,
  type CutAway,
  defaultTransform,
  HIGH_CUT_OFF,
  LOW_CUT_OFF,
  MAX_SCALE,
  MAX_TRANSITION_SEC,
  MAX_VOLUME,
  MIN_SCALE,
  MIN_TRANSITION_SEC,
  type ParamValue,
  type Transition,
} from '../../types/project';
import { sortEvents } from '../clips';
import { color } from './mendPictures';
import {
  anyNumber,
  FAR_SEC,
  flag,
  id,
  isNumber,
  LOST,
  listOf,
  type Mend,
  number,
  oneOf,
  optional,
  orNull,
  otherwise,
  record,
  seconds,
  text,
  timelineSec,
  within,
} from './mends';

/** Far outside of what the editor makes by itself. */
const SLOWEST = 0.001;
const FASTEST = 1_000_000;
const SHORTEST_SEC = 1e-6;

/**
 * Zero and negative speeds lie outside this range. A clip then plays at 1.
 */
const speed = within(SLOWEST, FASTEST);
const scale = number(1, MIN_SCALE, MAX_SCALE);
/** An event's wrong value changes nothing: a volume below 0 is no silence. */
const cutOffHz = optional(within(LOW_CUT_OFF, HIGH_CUT_OFF));

const transform = record<ClipTransform>({
  fitMode: oneOf('fill', ['fit', 'custom']),
  x: anyNumber(0),
  y: anyNumber(0),
  scale,
  rotationDeg: anyNumber(0),
  opacity: number(1, 0, 1),
});

const transition = record<Transition>({
  kind: oneOf('crossfade', ['fadeBlack']),
  durationSec: number(MIN_TRANSITION_SEC, MIN_TRANSITION_SEC, MAX_TRANSITION_SEC),
  lead: optional(number(0.5, 0, 1)),
});

/**
 * Works on the stored object itself and drops single entries, not the whole set: { a: 3, b:
 * 'soft', c: true } loses only c. Deleting inside the loop skips nothing, because Object.entries
 * has already made its list.
 */
const params: Mend<Record<string, ParamValue>> = (stored) => {
  if (!isRecord(stored)) return LOST;
  for (const [key, value] of Object.entries(stored)) {
    if (!isNumber(value) && typeof value !== 'string') delete stored[key];
  }
  return stored as Record<string, ParamValue>;
};

const event = record<ClipEvent>({
  id: id('ev'),
  atSec: seconds,
  durSec: timelineSec,
  scale,
  x: anyNumber(0),
  y: anyNumber(0),
  speed: optional(speed),
  opacity: optional(within(0, 1)),
  volume: optional(within(0, MAX_VOLUME)),
  lowCutHz: cutOffHz,
  highCutHz: cutOffHz,
  params: optional(params),
});

/**
 * Made once, as only single values are read from it. The clip's fallback transform is made anew
 * each time, so that no two clips share an object that edits may change.
 */
const usualKey = defaultChromaKey();
const keyAmount = (otherwise: number) => number(otherwise, KEY_LIMIT.min, KEY_LIMIT.max);

const key = record<ChromaKey>({
  enabled: flag(false),
  color: color(usualKey.color),
  // Any other mode becomes undefined, which leaves the rest of the key as it is.
  mode: (stored) => (stored === 'luma' ? stored : undefined),
  tolerance: keyAmount(usualKey.tolerance),
  softness: keyAmount(usualKey.softness),
  spill: keyAmount(usualKey.spill),
  choke: optional(within(KEY_LIMITS.choke.min, KEY_LIMITS.choke.max)),
  core: optional(within(KEY_LIMITS.core.min, KEY_LIMITS.core.max)),
});

const usualDenoise = defaultDenoise();

const denoise = record<Denoise>({
  on: flag(false),
  mode: oneOf(usualDenoise.mode, ['steady', 'learned', 'voice']),
  amount: number(usualDenoise.amount, DENOISE_AMOUNT_LIMIT.min, DENOISE_AMOUNT_LIMIT.max),
  print: orNull(record<NoisePrint>({ startSec: seconds, endSec: seconds })),
  declick: flag(false),
  hum: optional(flag(false)),
});

const clip = record<Clip>({
  id: id('clip'),
  assetId: text(''),
  trackId: text(''),
  timelineStartSec: timelineSec,
  sourceInSec: seconds,
  sourceOutSec: seconds,
  speed: otherwise(speed, () => 1),
  linkGroupId: orNull(text('')),
  volume: number(1, 0, MAX_VOLUME),
  muted: flag(false),
  lowCutHz: number(LOW_CUT_OFF, LOW_CUT_OFF, HIGH_CUT_OFF),
  highCutHz: number(HIGH_CUT_OFF, LOW_CUT_OFF, HIGH_CUT_OFF),
  transform: otherwise(transform, () => defaultTransform()),
  events: listOf(event),
  transitionIn: optional(orNull(transition)),
  transitionOut: optional(orNull(transition)),
  anchorIn: optional(orNull(seconds)),
  anchorOut: optional(orNull(seconds)),
  key: optional(key),
  denoise: optional(denoise),
  cutAway: optional(record<CutAway>({ beforeSec: timelineSec, afterSec: timelineSec })),
});

/** A clip of which nothing could be seen or heard is lost, too. */
export const mendClip: Mend<Clip> = (stored) => {
  const mended = clip(stored);
  if (mended === LOST) return LOST;
  // In place, and before the length and the end are worked out from the clip.
  sortEvents(mended.events);
  // Both comparisons are false for NaN, so a clip whose times can't be worked out is lost as well.
  return clipDurationSec(mended) > SHORTEST_SEC && clipEndSec(mended) <= FAR_SEC ? mended : LOST;
};
