// A clip's events belong to its picture: when its speed changes, the events that the edit did not touch stay on
// the source frames they were on, and only their times on the timeline change.

import { eventEndSec, sortEvents } from '#shared/project/clips';
import { sourceOffsetAt, speedAtOffset, timelineOffsetFor } from '#shared/speed/speedRamp';
import type { Clip, ClipEvent } from '#shared/types/project';

/** Where an event lies in the source, taken before a change of speed. */
interface EventFrame {
  id: string;
  /** Source seconds from the clip's in point at the event's start and end. */
  src0: number;
  src1: number;
  atSec: number;
  durSec: number;
}

/** Times and source offsets closer than this are the same but for rounding. */
const SAME_SEC = 1e-9;
const MIN_EVENT_SEC = 1e-6;
const NONE: ReadonlySet<string> = new Set();

function eventFrames(clip: Clip): EventFrame[] {
  return clip.events.map((event) => ({
    id: event.id,
    src0: sourceOffsetAt(clip, event.atSec),
    src1: sourceOffsetAt(clip, eventEndSec(event)),
    atSec: event.atSec,
    durSec: event.durSec,
  }));
}

/** The events that were added, moved or resized since the frames were taken. */
function editedEvents(clip: Clip, frames: readonly EventFrame[]): Set<string> {
  const before = new Map(frames.map((frame) => [frame.id, frame]));
  const edited = clip.events.filter((event) => {
    const frame = before.get(event.id);
    return !frame || !isSame(event.atSec, frame.atSec) || !isSame(event.durSec, frame.durSec);
  });
  return new Set(edited.map(({ id }) => id));
}

/** Runs a change of the clip's speed or events; the events in `fixed` stay as the change leaves them. */
export function keepingEventFrames<T>(
  clip: Clip,
  change: () => T,
  fixed: ReadonlySet<string> | 'edited' = NONE,
): T {
  const frames = eventFrames(clip);
  const result = change();
  putEventsOnFrames(clip, frames, fixed === 'edited' ? editedEvents(clip, frames) : fixed);
  return result;
}

function putEventsOnFrames(clip: Clip, frames: readonly EventFrame[], fixedIds: ReadonlySet<string>): void {
  const frameOf = new Map(frames.map((frame) => [frame.id, frame]));
  // Each event is timed by those before it alone.
  const placed: ClipEvent[] = [];
  const partial: Clip = { ...clip, events: placed };
  let freeFromSec = Number.NEGATIVE_INFINITY;
  let moved = false;
  for (const event of [...clip.events].sort((a, b) => a.atSec - b.atSec)) {
    const frame = fixedIds.has(event.id) ? undefined : frameOf.get(event.id);
    if (frame && !(event.atSec >= freeFromSec && isOnFrame(partial, event, frame))) {
      const { atSec, durSec } = timesOnFrame(partial, event, frame, freeFromSec);
      if (!isSame(atSec, event.atSec) || !isSame(durSec, event.durSec)) {
        Object.assign(event, { atSec, durSec });
        moved = true;
      }
    }
    placed.push(event);
    freeFromSec = Math.max(freeFromSec, eventEndSec(event));
  }
  if (moved) sortEvents(clip.events);
}

function isOnFrame(partial: Clip, event: ClipEvent, frame: EventFrame): boolean {
  const clip = { ...partial, events: [...partial.events, event] };
  return (
    isSame(sourceOffsetAt(clip, event.atSec), frame.src0) &&
    isSame(sourceOffsetAt(clip, eventEndSec(event)), frame.src1)
  );
}

function timesOnFrame(
  partial: Clip,
  { speed = 0 }: ClipEvent,
  { src0, src1 }: EventFrame,
  freeFromSec: number,
): Pick<ClipEvent, 'atSec' | 'durSec'> {
  // Where the event before it still runs, it waits for that one's end and keeps its length in the source.
  const atSec = Math.max(timelineOffsetFor(partial, src0), freeFromSec);
  const sourceSec = src1 - src0;
  const durSec =
    speed > 0
      ? (2 * sourceSec) / (speedAtOffset(partial, atSec) + speed)
      : timelineOffsetFor(partial, sourceOffsetAt(partial, atSec) + sourceSec) - atSec;
  return { atSec, durSec: Math.max(MIN_EVENT_SEC, durSec) };
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) <= SAME_SEC;
}

/** After the clip's start moved together with its in point: the events stay at their times on the timeline. */
export function shiftEventsForStart(clip: Clip, oldStartSec: number): void {
  const movedSec = clip.timelineStartSec - oldStartSec;
  if (Math.abs(movedSec) <= 1e-12) return;
  for (const event of clip.events) event.atSec -= movedSec;
}
