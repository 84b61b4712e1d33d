/*
 * Runs event commands and the pure edits beneath them, and checks where events land, what they
 * change and what a cut makes of them. The first group works through a test editor, whose store
 * takes the commands and whose messages are read back. The later tests build a clip by hand and
 * call one function on it, so an expected number follows directly from the clip above it. Events
 * are placed in seconds from the start of their clip, while the playhead and eventTransform work
 * in timeline seconds; the two differ as soon as a clip does not begin at 0.
 */
import { describe, expect, test } from 'vitest';
import { eventTransform } from '#shared/lines/placementLines';
import { eventEndSec } from '#shared/project/clips';
import { markEps } from '#shared/project/time';
import { soundAtOffset } from '#shared/sound/soundLines';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { shiftEventsForStart } from '#window/state/ops/clips/eventFrames';
import { currentEvent, docPatch, splitEvents } from '#window/state/ops/clips/eventValues';
import { addAnyEventAction, addEventAction, deletePickedEvent } from '#window/state/ops/events/commands';
import { addEvent, moveEventTo, resizeEvent } from '#window/state/ops/events/edits';
import { aClip, anEvent, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

/**
 * One frame at 30 fps, the shortest length that an event may be given when there is room for it.
 */
const FRAME = 1 / 30;
/**
 * How far a time may miss a mark and still count as being on it. The cases below use a third of a
 * frame as inside this tolerance and 0.6 of a frame as outside.
 */
const EPS = markEps(30);

describe('an event on a movie', () => {
  test('takes what is edited after its start, and the clip keeps what was there before', () => {
    const edit = newEditor();
    const movie = edit.insert('movie', 10);
    edit.playhead(1);
    edit.store.setScaleForSelected(0.5);
    edit.playhead(4);
    expect(addEventAction(edit.store)).toBe(true);
    expect(edit.said()).toEqual([
      'Added an event (2 s; the Event Length setting is 2 s). Scale or move the picture now and it changes over that time.',
    ]);
    edit.playhead(4.5);
    edit.store.setScaleForSelected(2);
    // Looks the clip up by its id on each call, so the same helper reads the state before and
    // after the undo.
    const scaleAt = (sec: number) => eventTransform(edit.clip(movie), sec).scale;
    // The event runs from 4 to 6 s and glides from 0.5 to 2. At 3 s the old scale holds, at 5 s it
    // is halfway, 0.5 + 1.5 / 2 = 1.25, and at 7 s the end value carries on.
    expect([3, 5, 7].map(scaleAt)).toEqual([0.5, 1.25, 2]);
    // Takes back the scaling alone. The event was a step of its own, so it stays and now changes
    // nothing.
    edit.undo();
    expect([3, 5, 7].map(scaleAt)).toEqual([0.5, 0.5, 0.5]);
    expect(edit.clip(movie).events).toHaveLength(1);
  });

  test('is on its sound too, and Delete removes it there as well', () => {
    const edit = newEditor();
    const movie = edit.insert('movie', 10);
    // One list of event times for each clip, here the picture and its linked sound.
    const events = () => edit.store.project.clips.map((clip) => clip.events.map(({ atSec }) => atSec));
    edit.playhead(4);
    addAnyEventAction(edit.store, null);
    expect(events()).toEqual([[4], [4]]);
    expect(edit.store.view.picked).toMatchObject({ kind: 'event', clipId: movie });
    // Reading the messages also empties them, so the check after the delete sees the removal
    // alone.
    edit.said();
    expect(deletePickedEvent(edit.store)).toBe(true);
    expect(events()).toEqual([[], []]);
    expect(edit.said()).toEqual(['Removed the event. The settings before it now carry on.']);
    // The event is gone, so a second delete has nothing to remove and reports false.
    expect(deletePickedEvent(edit.store)).toBe(false);
  });

  test('goes to the clip under the playhead, whatever is selected', () => {
    const edit = newEditor();
    const first = edit.insert('movie', 10, 2);
    const second = edit.insert('movie', 5, 12);
    // Called without ids, this clears the selection. The playhead at 1 s then lies before the
    // first clip, which starts at 2 s.
    edit.select();
    edit.playhead(1);
    const before = edit.text();
    expect(addEventAction(edit.store)).toBe(false);
    expect(edit.said()).toEqual(['Event: no clip under the playhead. Move the playhead onto a clip first.']);
    expect([edit.text(), edit.store.selectedClipIds]).toEqual([before, []]);
    edit.select(first);
    // 13 s is inside the second clip while the first is still selected. The event must go to the
    // second, and the selection must follow it.
    edit.playhead(13);
    addEventAction(edit.store);
    expect(edit.store.selectedClipIds).toContain(second);
    expect([first, second].map((id) => edit.clip(id).events.length)).toEqual([0, 1]);
  });
});

describe('a new event', () => {
  const taken = 'an event already starts here.';
  const inside = "the playhead is inside another event. Move it past that event's end.";
  const outside = 'the playhead is not over the clip. Move it inside the clip first.';
  const narrow = 'there is less than a frame of room here.';
  // Times count from the clip start, and a string means a refusal. At 9.5 the length is cut to 0.5
  // by the event at 10, and at 19.5 by the end of the clip at 20. A third of a frame before 11
  // counts as the end of the other event, so the new one starts at 11. At 0.6 of a frame before 10
  // the time is too far off to be the same start, yet leaves less than a frame of room.
  test.each([
    { at: 4, gets: [4, 2] },
    { at: 9.5, gets: [9.5, 0.5] },
    { at: 10, gets: taken },
    { at: 10.5, gets: inside },
    { at: 11 - FRAME / 3, gets: [11, 2] },
    { at: 10 - FRAME * 0.6, gets: narrow },
    { at: 19.5, gets: [19.5, 0.5] },
    { at: 28, gets: outside },
  ])('asked for at $at s beside one from 10 to 11 s: $gets', ({ at, gets }) => {
    const clip = aClip({ timelineStartSec: 2, sourceOutSec: 20, events: [anEvent(10, 1, { scale: 3 })] });
    const project = aProject([clip]);
    // The clip starts at 2 s, so the timeline time asked for is 2 + at. The next argument is the
    // wanted length of 2 s.
    const added = addEvent(project, clip.id, 2 + at, 2, FRAME, EPS);
    if ('refused' in added) {
      expect(added.refused).toBe(gets);
      expect(clip.events).toHaveLength(1);
      return;
    }
    expect(added.event.atSec).toBeCloseTo(gets[0] as number, 9);
    expect(added.event.durSec).toBeCloseTo(gets[1] as number, 9);
    // A new event starts out with the settings that hold where it begins: the clip's scale of 1
    // before the event at 10, and that event's 3 after it.
    expect(added.event.scale).toBe(at < 10 ? 1 : 3);
  });
});

describe('between its neighbours', () => {
  // The events cover 2 to 4, 10 to 11 and 15 to 17 s in a clip of 20 s. A slide keeps the length
  // and stops at a neighbour or at an end of the clip: event 1 gets no later than 15 - 1 = 14,
  // event 2 no later than 20 - 2 = 18.
  test.each([
    { event: 1, toSec: 1, atSec: 4 },
    { event: 1, toSec: 16, atSec: 14 },
    { event: 2, toSec: 50, atSec: 18 },
    { event: 0, toSec: -5, atSec: 0 },
  ])('event $event slides towards $toSec s as far as $atSec s', ({ event, toSec, atSec }) => {
    const clip = aClip({ sourceOutSec: 20, events: [anEvent(2, 2), anEvent(10, 1), anEvent(15, 2)] });
    const { id } = clip.events[event] as { id: string };
    moveEventTo(aProject([clip]), clip.id, id, toSec);
    expect(clip.events[event]).toMatchObject({ id, atSec });
  });

  // The edge that is not dragged stays where it is. The dragged one stops a frame short of it, at
  // the neighbouring event or at the end of the clip.
  test.each([
    { event: 0, edge: 'end', toSec: 1, span: [2, 2 + FRAME] },
    { event: 0, edge: 'end', toSec: 30, span: [2, 10] },
    { event: 0, edge: 'start', toSec: 9.99, span: [4 - FRAME, 4] },
    { event: 1, edge: 'start', toSec: 0, span: [4, 12] },
    { event: 1, edge: 'end', toSec: 30, span: [10, 20] },
  ] as const)('the $edge of event $event goes towards $toSec s', ({ event, edge, toSec, span }) => {
    const clip = aClip({ sourceOutSec: 20, events: [anEvent(2, 2), anEvent(10, 2)] });
    const dragged = clip.events[event];
    resizeEvent(aProject([clip]), clip.id, dragged?.id ?? '', edge, toSec, FRAME);
    expect(dragged?.atSec).toBeCloseTo(span[0], 9);
    expect(dragged && eventEndSec(dragged)).toBeCloseTo(span[1], 9);
  });

  test('an event shorter than a frame grows only as far as the next one', () => {
    // The next event starts 0.02 s after this one, which is less than a frame. The neighbour wins
    // over the minimum length of one frame, or the two would overlap.
    const clip = aClip({ events: [anEvent(2, 0.01), anEvent(2.02, 1)] });
    resizeEvent(aProject([clip]), clip.id, clip.events[0]?.id ?? '', 'end', 1, FRAME);
    expect(clip.events[0]?.durSec).toBeCloseTo(0.02, 9);
  });
});

test('an event that starts within half a frame of the playhead has started', () => {
  const clip = aClip({ events: [anEvent(4, 1), anEvent(6, 1)] });
  // At 9 s the second event ended long ago, at 7, but it remains the current one because its
  // settings carry on until another event starts.
  const current = [3, 4 - FRAME / 3, 5, 9].map((sec) => currentEvent(clip, sec, EPS)?.atSec);
  expect(current).toEqual([undefined, 4, 4, 6]);
});

test('a cut through every kind of glide changes nothing on either side', () => {
  const clip = aClip({
    timelineStartSec: 2,
    sourceOutSec: 30,
    lowCutHz: 100,
    events: [
      anEvent(2, 4, { scale: 3, x: 100, speed: 3, opacity: 0, volume: 2, lowCutHz: 400 }),
      anEvent(8, 1, { scale: 1, speed: 1 }),
    ],
  });
  // The cut is 4 s into the clip, at 6 s on the timeline, in the middle of the first glide, which
  // runs from 2 to 6 s of the clip.
  const split = splitEvents(clip, 4, null);
  const left: Clip = { ...clip, events: split.left };
  // Puts the later half together from what the split hands back: speed, sound, transform and
  // opacity as they are at the cut. Leaving one out would make that value jump at 6 s.
  const right: Clip = {
    ...clip,
    timelineStartSec: 6,
    sourceInSec: sourceTimeAt(clip, 6),
    speed: split.rightSpeed,
    ...split.rightSound,
    transform: { ...clip.transform, ...split.rightBase, opacity: split.rightOpacity },
    events: split.right,
  };
  // What a viewer sees and hears at a timeline time, as texts of nine decimals so that rounding in
  // the last digits does not count as a change.
  const seen = (piece: Clip, sec: number) => {
    const { scale, x, opacity } = eventTransform(piece, sec);
    const offsetSec = sec - piece.timelineStartSec;
    const sound = (['volume', 'lowCutHz'] as const).map((key) => soundAtOffset(piece, key, offsetSec));
    return [sourceTimeAt(piece, sec), scale, x, opacity, ...sound].map((value) => value.toFixed(9));
  };
  // The left piece still has its full length, so it is sampled just up to the cut.
  for (let sec = 2; sec < clipEndSec(clip); sec += 0.3) {
    expect(seen(sec < 6 ? left : right, sec)).toEqual(seen(clip, sec));
  }
  // The left part of the divided event keeps its id, and the rest of the glide becomes a new event
  // with another id at the start of the right half. The event at 8 s lands at 8 - 4 = 4.
  expect(split.left.map(({ id }) => id)).toEqual([clip.events[0]?.id]);
  expect(split.right.map(({ atSec }) => atSec)).toEqual([0, 4]);
  expect(split.right[0]?.id).not.toBe(clip.events[0]?.id);
});

test('a cut shape starts with its settings as they are at the cut', () => {
  const shape = { box: { x: 1 }, strokeWidth: 4 } as unknown as NonNullable<Clip['shape']>;
  const clip = aClip({ shape, events: [anEvent(2, 2, { params: { strokeWidth: 8 } })] });
  const { left, right, rightParams } = splitEvents(clip, 3, 'shape');
  // The stroke goes from 4 to 8 between 2 and 4 s, so it is 6 at the cut. The box has to come
  // through the patch untouched.
  expect(docPatch(clip, 'shape', rightParams)).toEqual({ shape: { ...shape, strokeWidth: 6 } });
  expect([left, right].map(([event]) => event?.params)).toEqual([{ strokeWidth: 6 }, { strokeWidth: 8 }]);
  // A clip that has no shape gets no patch, even when there are parameters to apply.
  expect(docPatch(aClip(), 'shape', rightParams)).toEqual({});
});

test('events stay at their times when the start of their clip is trimmed', () => {
  const clip = aClip({ timelineStartSec: 5, events: [anEvent(2, 1), anEvent(6, 1)] });
  // The second argument is where the clip started before the trim, 2 s against 5 s now, so each
  // event moves back by 3. The first becomes -1 and is kept, as its settings still apply at the
  // new start.
  shiftEventsForStart(clip, 2);
  expect(clip.events.map(({ atSec }) => atSec)).toEqual([-1, 3]);
});
