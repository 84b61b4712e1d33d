// The settings of drawn clips that a clip's events change over time.

import { isHexColor, rgbOf } from './colors';
import { blendNumbers, type LinePoint, valueLine, valueOnLine } from './lines/valueLine';
import type { Clip, ParamValue } from './types/project';

export type ParamPoint = LinePoint<ParamValue>;

type Timed = Pick<Clip, 'events'>;

/**
 * Null when no event carries the key. Where the clip has no value of its own, the first event's holds from
 * the start.
 */
function paramPoints(clip: Timed, key: string, own: ParamValue | undefined): ParamPoint[] | null {
  return valueLine(clip.events, ({ params }) => ownValue(params, key), own);
}

/** A record also inherits names, such as "constructor", which are no settings. */
function ownValue(params: Record<string, ParamValue> | undefined, key: string): ParamValue | undefined {
  return params && Object.hasOwn(params, key) ? params[key] : undefined;
}

function paramOnLine(points: readonly ParamPoint[], atSec: number): ParamValue {
  return valueOnLine(points, atSec, glideParam);
}

export function paramAtOffset<Own extends ParamValue | undefined>(
  clip: Timed,
  key: string,
  own: Own,
  offsetSec: number,
): ParamValue | Own {
  const points = paramPoints(clip, key, own);
  return points ? paramOnLine(points, offsetSec) : own;
}

/** The document as it shows at an offset. */
export function docAtOffset<Doc extends object>(
  doc: Doc,
  clip: Timed,
  keys: readonly (keyof Doc & string)[],
  offsetSec: number,
): Doc {
  return docWith(doc, clip, keys, (key, own) => paramAtOffset(clip, key, own, offsetSec));
}

/** The document with these settings as `valueFor` answers them; the very same object when no event changes any. */
export function docWith<Doc extends object>(
  doc: Doc,
  clip: Timed,
  keys: readonly (keyof Doc & string)[],
  valueFor: (key: string, own: ParamValue) => ParamValue,
): Doc {
  if (!clip.events.some((event) => event.params)) return doc;
  const shown = { ...doc };
  for (const key of keys) {
    const own = doc[key];
    if (typeof own !== 'number' && typeof own !== 'string') continue;
    const value = valueFor(key, own);
    if (typeof value === typeof own) shown[key] = value as typeof own;
  }
  return shown;
}

/** Every setting that any of the clip's events carries, as it is at an offset. */
export function paramsAtOffset(
  clip: Timed,
  ownOf: (key: string) => ParamValue | undefined,
  offsetSec: number,
): Record<string, ParamValue> {
  const values: Record<string, ParamValue> = {};
  for (const key of new Set(clip.events.flatMap(({ params }) => Object.keys(params ?? {})))) {
    const value = paramAtOffset(clip, key, ownOf(key), offsetSec);
    if (value !== undefined) values[key] = value;
  }
  return values;
}

/** Numbers and colours blend, anything else switches half way. */
export function glideParam(from: ParamValue, to: ParamValue, fraction: number): ParamValue {
  if (fraction <= 0) return from;
  if (fraction >= 1) return to;
  if (typeof from === 'number' && typeof to === 'number') return blendNumbers(from, to, fraction);
  if (typeof from === 'string' && typeof to === 'string') return lerpColor(from, to, fraction);
  return fraction < 0.5 ? from : to;
}

/** Texts that are no colours switch half way. */
function lerpColor(from: string, to: string, fraction: number): string {
  if (!isHexColor(from) || !isHexColor(to)) return fraction < 0.5 ? from : to;
  const end = rgbOf(to);
  const channels = rgbOf(from).map((channel, at) => {
    const value = blendNumbers(channel, end[at] as number, fraction);
    return Math.round(value).toString(16).padStart(2, '0');
  });
  return `#${channels.join('')}`;
}
