// A clip's events: timed changes of its settings. An edit at a time changes the event that has started there,
// or the clip's own settings before its first event, and stops at the next event.

import { paramsAtOffset } from '#shared/drawnParams';
import { newId } from '#shared/ids';
import { eventTransform, opacityAtOffset } from '#shared/lines/placementLines';
import { eventEndSec } from '#shared/project/clips';
import { SOUND_KEYS, type SoundKey, soundAtOffset, volumeAtOffset } from '#shared/sound/soundLines';
import { speedAtOffset } from '#shared/speed/speedRamp';
import type { DrawnDocs, DrawnKind } from '#shared/types/drawn';
import type { Clip, ClipEvent, ParamValue } from '#shared/types/project';
import { copyOf } from '../../copyOf';

export type Placement = Pick<ClipEvent, 'scale' | 'x' | 'y'>;
export type SoundValues = Pick<Clip, SoundKey>;

/** The settings that an event may leave as the events before it have set them. */
export type PinnedKey = 'speed' | 'opacity' | SoundKey;

/** A clip's events cut in two, with the settings in effect at the cut. */
export interface EventSplit {
  left: ClipEvent[];
  /** Their offsets count from the cut. */
  right: ClipEvent[];
  rightBase: Placement;
  rightSpeed: number;
  rightSound: SoundValues;
  rightOpacity: number;
  rightParams: Record<string, ParamValue>;
}

/** The event that an edit at this offset changes; none before the clip's first event. */
export function currentEvent(clip: Clip, offsetSec: number, eps: number): ClipEvent | undefined {
  let current: ClipEvent | undefined;
  for (const event of clip.events) {
    if (event.atSec <= offsetSec + eps && (!current || event.atSec > current.atSec)) current = event;
  }
  return current;
}

/** The event after this one; without one the clip's first event. */
export function nextEventAfter(clip: Clip, event: ClipEvent | undefined): ClipEvent | undefined {
  let next: ClipEvent | undefined;
  for (const other of clip.events) {
    const follows = !event || other.atSec > event.atSec;
    if (follows && (!next || other.atSec < next.atSec)) next = other;
  }
  return next;
}

/**
 * Called before an edit of the current event, or of the clip's own value when there is none. The next event takes
 * the value that is in effect there now, so that the edit ends where that event starts.
 */
export function pinNextEvent(
  clip: Clip,
  event: ClipEvent | undefined,
  key: PinnedKey,
  valueAt: (offsetSec: number) => number,
): void {
  const next = nextEventAfter(clip, event);
  if (next && next[key] === undefined) next[key] = valueAt(next.atSec);
}

/** The picture's scale and position in effect at an offset. */
export function placementAt(clip: Clip, offsetSec: number): Placement {
  const { scale, x, y } = eventTransform({ ...clip, timelineStartSec: 0 }, offsetSec);
  return { scale, x, y };
}

function soundAt(clip: Clip, offsetSec: number): SoundValues {
  return {
    volume: volumeAtOffset(clip, offsetSec),
    lowCutHz: soundAtOffset(clip, 'lowCutHz', offsetSec),
    highCutHz: soundAtOffset(clip, 'highCutHz', offsetSec),
  };
}

/**
 * Cuts the events so that every setting is the same at every time on both sides: a glide under the cut ends left
 * of it at the value it has there, and runs on from that value right of it. Linked partners that are cut together
 * are given the same `rightEventId`, since partners know each other's events by id.
 */
export function splitEvents(
  clip: Clip,
  cutSec: number,
  drawnFrom: DrawnKind | null,
  rightEventId: (eventId: string) => string = () => newId('ev'),
): EventSplit {
  const split: EventSplit = {
    left: [],
    right: [],
    rightBase: placementAt(clip, cutSec),
    rightSpeed: speedAtOffset(clip, cutSec),
    rightSound: soundAt(clip, cutSec),
    rightOpacity: opacityAtOffset(clip, cutSec),
    rightParams: paramsAtOffset(clip, (key) => ownDocValue(clip, drawnFrom, key), cutSec),
  };
  for (const event of clip.events) {
    const endSec = eventEndSec(event);
    if (event.atSec >= cutSec - 1e-9) {
      split.right.push({ ...copyOf(event), atSec: Math.max(0, event.atSec - cutSec) });
    } else if (endSec > cutSec + 1e-9) {
      split.left.push(endedAtCut(event, cutSec, split));
      split.right.push({ ...copyOf(event), id: rightEventId(event.id), atSec: 0, durSec: endSec - cutSec });
    } else {
      split.left.push(copyOf(event));
    }
  }
  return split;
}

function endedAtCut(event: ClipEvent, cutSec: number, atCut: EventSplit): ClipEvent {
  const ended = { ...copyOf(event), durSec: cutSec - event.atSec, ...atCut.rightBase };
  if (ended.speed !== undefined) ended.speed = atCut.rightSpeed;
  if (ended.opacity !== undefined) ended.opacity = atCut.rightOpacity;
  for (const key of SOUND_KEYS) {
    if (ended[key] !== undefined) ended[key] = atCut.rightSound[key];
  }
  for (const key of Object.keys(ended.params ?? {})) {
    const value = atCut.rightParams[key];
    if (ended.params && value !== undefined) ended.params[key] = value;
  }
  return ended;
}

/** What a drawn clip has of its own under a key that events may change. */
function ownDocValue(clip: Clip, kind: DrawnKind | null, key: string): ParamValue | undefined {
  const doc = kind && clip[kind];
  const value = doc && Object.hasOwn(doc, key) ? (doc as unknown as Record<string, unknown>)[key] : undefined;
  return typeof value === 'number' || typeof value === 'string' ? value : undefined;
}

/** The document of a drawn clip with these settings, as the field to set. */
export function docPatch(
  clip: Clip,
  kind: DrawnKind | null,
  params: Record<string, ParamValue>,
): Partial<DrawnDocs> {
  if (!kind || !clip[kind] || Object.keys(params).length === 0) return {};
  return { [kind]: { ...copyOf(clip[kind]), ...params } };
}
