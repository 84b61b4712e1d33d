// Editing what drawn clips look like at a time: the value goes into the event that has started there, or
// into the clip's own document before its first event, and reaches no further than the next event.

import { docWith, paramAtOffset } from '#shared/drawnParams';
import type { Clip, ParamValue } from '#shared/types/project';
import { currentEvent, nextEventAfter } from './eventOps';

/** The value that an edit at this time changes. Inside a glide that is the value at the glide's end. */
function editParamAt(clip: Clip, key: string, own: ParamValue, timelineSec: number, eps: number): ParamValue {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  if (!event) return own;
  return event.params?.[key] ?? paramAtOffset(clip, key, own, event.atSec);
}

/** The document with the values that an edit at this time changes. */
export function editDocAt<Doc extends object>(
  doc: Doc,
  clip: Clip,
  keys: readonly (keyof Doc & string)[],
  timelineSec: number,
  eps: number,
): Doc {
  return docWith(doc, clip, keys, (key, own) => editParamAt(clip, key, own, timelineSec, eps));
}

/** `setOwn` puts the value into the clip's own document. True when that is a change. */
export function setParamAt(
  clip: Clip,
  key: string,
  own: ParamValue,
  value: ParamValue,
  timelineSec: number,
  eps: number,
  setOwn: () => void,
): boolean {
  if (isSame(value, editParamAt(clip, key, own, timelineSec, eps))) return false;
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  const next = nextEventAfter(clip, event);
  if (next && next.params?.[key] === undefined) {
    next.params = { ...next.params, [key]: paramAtOffset(clip, key, own, next.atSec) };
  }
  if (event) event.params = { ...event.params, [key]: value };
  else setOwn();
  return true;
}

export function isSame(a: ParamValue, b: ParamValue): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 1e-9;
  return String(a).toLowerCase() === String(b).toLowerCase();
}
