/*
 * Checks edits that change speeds in a whole project: setting a speed at the playhead, adding,
 * sliding and deleting events, and fitting the timeline to a length. Most tests drive an editor,
 * where the playhead and the selection decide whether a clip's own speed or one of its events is
 * changed. A change of speed alters the clip's length, so the tests then look at its later events,
 * its linked sound and the clips behind it. Layout strings and the document's text show the
 * outcome.
 */
import { describe, expect, test } from 'vitest';
import { eventEndSec } from '#shared/project/clips';
import { clipDurationSec, clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { speedAtOffset } from '#shared/speed/speedRamp';
import type { Clip } from '#shared/types/project';
import { keepingEventFrames } from '#window/state/ops/clips/eventFrames';
import { addEventAction, deletePickedEvent, slideEvent } from '#window/state/ops/events/commands';
import { fitTimelineTo } from '#window/state/ops/speed/fit';
import { aClip, anEvent, aProject } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

/**
 * Both movies bring a linked sound, and they lie back to back at 0-10 and 10-20. The first is left
 * selected, since the speed edits act on the selection.
 */
function twoMovies(): { edit: Editor; first: string; second: string } {
  const edit = newEditor();
  const first = edit.insert('movie', 10);
  const second = edit.insert('movie', 10);
  edit.select(first);
  return { edit, first, second };
}

function addEventAt(edit: Editor, sec: number): void {
  edit.playhead(sec);
  addEventAction(edit.store);
}

/**
 * Moves the playhead first, because the speed goes to the event that the playhead has reached, or
 * to the clip itself when it stands before the first event.
 */
function setSpeedAt(edit: Editor, sec: number, speed: number) {
  edit.playhead(sec);
  return edit.store.setSpeedForSelected(speed);
}

const times = (clip: Clip) => clip.events.map(({ atSec }) => atSec);
/**
 * Finds the other clip of the link group. The cast holds only for clips that have a partner.
 */
const soundOf = (edit: Editor, clipId: string) => {
  const { id, linkGroupId } = edit.clip(clipId);
  const partner = edit.store.project.clips.find((clip) => clip.linkGroupId === linkGroupId && clip.id !== id);
  return partner as Clip;
};

describe('a speed event', () => {
  test('shortens picture and sound, and what follows keeps its distance', () => {
    const { edit, first } = twoMovies();
    addEventAt(edit, 2);
    expect(setSpeedAt(edit, 2, 2)).toEqual({ changed: true });
    // A new event lasts 2 s. Gliding from 1x to 2x it covers 3 source seconds and reaches second 5
    // at offset 4; the remaining 5 s take 2.5, so the clip ends at 6.5.
    expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-6.5 6.5-16.5', '0-6.5 6.5-16.5']);
    for (const clip of [edit.clip(first), soundOf(edit, first)]) {
      expect([clip.speed, clip.events[0]?.speed]).toEqual([1, 2]);
    }
    edit.undo();
    expect(edit.layout('v1')).toBe('0-10 10-20');
  });

  test('stops at the next event, which keeps its frames', () => {
    const { edit, first } = twoMovies();
    addEventAt(edit, 2);
    addEventAt(edit, 8);
    // Taken before the edit, as the event must afterwards start on this same source second
    // although its offset has changed.
    const frame = sourceTimeAt(edit.clip(first), 8);
    setSpeedAt(edit, 4.1, 3);
    const clip = edit.clip(first);
    const [, next] = clip.events;
    expect(clip.events.map(({ speed }) => speed)).toEqual([3, 1]);
    expect(sourceTimeAt(clip, next?.atSec ?? 0)).toBeCloseTo(frame, 9);
    // The second event still brings the speed back to 1 by the end of the clip, so its glide has
    // to fit into the source that is left.
    expect(speedAtOffset(clip, clipDurationSec(clip))).toBe(1);
    // Second 0.5 lies before the first event, so this changes the clip's own speed and leaves both
    // events' speeds alone.
    setSpeedAt(edit, 0.5, 2);
    expect(edit.clip(first).events.map(({ speed }) => speed)).toEqual([3, 1]);
  });

  test('slides with everything that hangs on it, and back', () => {
    const { edit, first } = twoMovies();
    addEventAt(edit, 2);
    setSpeedAt(edit, 2, 0.5);
    addEventAt(edit, 6);
    edit.select(soundOf(edit, first).id);
    // The playhead stands at 6, so the volume lands on the sound's later event. It has to survive
    // the slide along with the times.
    edit.store.setVolumeForSelected(3);
    const before = edit.text();
    const [event] = edit.clip(first).events;
    // Half way the slow event reaches the frames of the later one and pushes it along.
    for (const sec of [3, 3.9, 6, 3]) {
      expect(slideEvent(edit.store, first, event?.id ?? '', sec)).toBe(true);
      const [slow, later] = edit.clip(first).events;
      expect(later?.atSec).toBeGreaterThanOrEqual(slow ? eventEndSec(slow) : 0);
      // Picture and sound must move their events together at every step of the slide, or they
      // would drift apart.
      expect(times(soundOf(edit, first))).toEqual(times(edit.clip(first)));
      const [movie, next] = edit.store.clipsOnTrack('v1');
      expect(movie && clipEndSec(movie)).toBeCloseTo(next?.timelineStartSec ?? 0, 9);
    }
    // Back at 2, the pushed event must also return to its old place exactly. The gesture then has
    // nothing to keep, so end() returns false and the text matches.
    expect(slideEvent(edit.store, first, event?.id ?? '', 2)).toBe(true);
    expect(edit.store.gesture.end()).toBe(false);
    expect(edit.text()).toBe(before);
  });

  test('gives the later events their times back when it is deleted', () => {
    const { edit, first } = twoMovies();
    addEventAt(edit, 2);
    addEventAt(edit, 6);
    setSpeedAt(edit, 2, 2);
    // The glide reaches source second 5 at offset 4, and the one second up to 6 takes half a
    // second at 2x.
    expect(edit.clip(first).events[1]?.atSec).toBeCloseTo(4.5, 9);
    edit.select(first);
    const eventId = edit.clip(first).events[0]?.id ?? '';
    edit.store.changeView({ picked: { kind: 'event', clipId: first, eventId } });
    deletePickedEvent(edit.store);
    expect(edit.clip(first).events[0]).toMatchObject({ atSec: 6, speed: 1 });
    expect(edit.layout('v1')).toBe('0-10 10-20');
  });

  // Too high a speed on an event is lowered and noted, and the edit still counts as a change. On a
  // sampled clip the speed is refused outright: nothing in the document may change, and the clip
  // keeps its 20x.
  test('goes up to 16x, and a clip that is sampled has none', () => {
    const { edit } = twoMovies();
    addEventAt(edit, 2);
    expect(setSpeedAt(edit, 3, 30)).toEqual({
      changed: true,
      note: 'Speed: a clip with speed events goes up to 16x, so it is set to 16x.',
    });
    const sampled = edit.insert('film', 60, 30);
    setSpeedAt(edit, 30, 20);
    // With the playhead on this event a speed is meant for the event; the line before set the
    // clip's own speed.
    addEventAt(edit, 31);
    const before = edit.text();
    expect(setSpeedAt(edit, 31, 2).refused).toMatch(/^Speed: this clip plays at 20x, which is sampled\./);
    expect(edit.text()).toBe(before);
    expect(edit.clip(sampled).speed).toBe(20);
  });
});

// At 16x the 2 s glide covers 17 source seconds, far past the frames where the later events stood,
// so they have to be pushed along. At 0.1x it covers only 1.1.
test('events never run into each other when a speed changes', () => {
  const edit = newEditor();
  const film = edit.insert('film', 20);
  for (const sec of [2, 5, 7.5]) addEventAt(edit, sec);
  for (const speed of [4, 1, 16, 0.1, 1]) {
    setSpeedAt(edit, 2, speed);
    const [first, second, third] = edit.clip(film).events;
    expect(second?.atSec).toBeGreaterThanOrEqual(first ? eventEndSec(first) : 0);
    // The small allowance takes up floating-point rounding.
    expect(third?.atSec).toBeGreaterThanOrEqual((second ? eventEndSec(second) : 0) - 1e-9);
  }
  // Ending at the first speed again must give back the old lengths, so squeezing an event may not
  // lose its length for good.
  expect(edit.clip(film).events.map(({ durSec }) => Number(durSec.toFixed(6)))).toEqual([2, 2, 2]);
});

// At 2x the first clip shrinks to 5 s and pulls the second from 10 to 5. The playhead at 12 lies 2
// s into the second clip before that move and 7 s after it, which would hit the event at 6 instead
// of the one at 1. The place in each clip must therefore be worked out before anything moves.
test('two selected clips change at the playhead, though the first moves the second', () => {
  const { edit, first, second } = twoMovies();
  addEventAt(edit, 11);
  addEventAt(edit, 16);
  edit.select(first, second);
  setSpeedAt(edit, 12, 2);
  expect(edit.clip(first).speed).toBe(2);
  expect(edit.clip(second).events.map(({ speed }) => speed)).toEqual([2, 1]);
});

// The uneven speeds make the times unround, so a needless recalculation would show in the text.
test('a refused edit leaves the document as it is', () => {
  const { edit, first } = twoMovies();
  addEventAt(edit, 1.1);
  setSpeedAt(edit, 1.1, 2.7);
  addEventAt(edit, 4.3);
  setSpeedAt(edit, 4.3, 0.7);
  // Partners may be out of step in stored projects: only a real edit brings them back.
  soundOf(edit, first).events.pop();
  const before = edit.text();
  // Seconds 1.1 and 4.3 are the starts of the two events, and 1.5 and 5 lie inside their glides;
  // no new event fits there.
  for (const sec of [1.1, 1.5, 4.3, 5]) addEventAt(edit, sec);
  const [event] = edit.clip(first).events;
  expect(slideEvent(edit.store, first, event?.id ?? '', event?.atSec ?? 0)).toBe(false);
  expect(edit.text()).toBe(before);
});

// The events are pushed straight into the clips, so the partners' events have different ids.
// Bringing the partners in step by id alone would lose the sound's volume of 3.
test('partners whose events go by other ids keep their own sound when an event joins or leaves', () => {
  const { edit, first } = twoMovies();
  edit.clip(first).events.push(anEvent(2, 1));
  soundOf(edit, first).events.push(anEvent(2, 1, { volume: 3 }));
  addEventAt(edit, 6);
  expect(soundOf(edit, first).events.map(({ volume }) => volume)).toEqual([3, undefined]);
});

// The first event began one second before the clip's start and its glide is still running there.
// The comparison is exact, so even a rounding difference would fail.
test('events that the start was trimmed into stay as they are when nothing changes', () => {
  const clip = aClip({ events: [anEvent(-1, 2, { speed: 3 }), anEvent(4, 1)] });
  const before = JSON.stringify(clip);
  keepingEventFrames(clip, () => {});
  expect(JSON.stringify(clip)).toBe(before);
});

describe('fitting the timeline', () => {
  test('plays everything faster by one factor, on locked tracks too', () => {
    // These end at 20, 50 and 90, so the song sets the length and the factor is 90 / 30 = 3.
    const clips = [
      aClip({ speed: 2, sourceOutSec: 40, events: [anEvent(6, 3, { scale: 2, speed: 2 })] }),
      aClip({ timelineStartSec: 30, sourceOutSec: 20 }),
      aClip({ assetId: 'song', trackId: 'a2', sourceOutSec: 90 }),
    ];
    const project = aProject(clips);
    for (const track of project.tracks) track.locked = track.id === 'a2';
    expect(fitTimelineTo(project, 30).result).toEqual({
      status: 'fitted',
      factor: 3,
      oldLengthSec: 90,
      newLengthSec: 30,
    });
    expect(clips.map(({ speed, timelineStartSec }) => [speed, timelineStartSec])).toEqual([
      [6, 0],
      [3, expect.closeTo(10)],
      [3, 0],
    ]);
    // Times are divided by the factor and the event's speed is multiplied by it, while its scale
    // stays.
    expect(clips[0]?.events[0]).toMatchObject({ atSec: 2, durSec: 1, scale: 2, speed: 6 });
  });

  test('may pass any speed limit, and leaves alone what fits', () => {
    const song = aClip({ sourceOutSec: 90 });
    const project = aProject([song]);
    expect(fitTimelineTo(project, 100).result).toEqual({ status: 'alreadyFits', lengthSec: 90 });
    fitTimelineTo(project, 0.3);
    // 90 s in 0.3 s needs 300x, far beyond what a speed edit or a stretch allows.
    expect(song.speed).toBeCloseTo(300, 9);
    expect(fitTimelineTo(aProject(), 30).result).toEqual({ status: 'empty' });
  });
});

test('a clip that was fitted until it was gone from sight grows where it stands', () => {
  const edit = newEditor();
  // At 1000x its 0.05 s of source last 0.00005 s. At 0.1x they last half a second, and the next
  // clip moves from 3 to 3.5 to keep its distance.
  const short = aClip({ timelineStartSec: 2, sourceOutSec: 0.05, speed: 1000 });
  edit.store.loadProject(aProject([short, aClip({ timelineStartSec: 3, sourceOutSec: 1 })]), null);
  edit.select(short.id);
  setSpeedAt(edit, 0, 0.1);
  expect(edit.layout('v1')).toBe('2-2.5 3.5-4.5');
});

// The glide from 1x to 0.25x covers 1.25 source seconds. Dragged to 5 it ends at source second
// 6.25, and the other 3.75 take 15 s. Farther right the event has to stop at 8.75, where the glide
// uses up the last of the source and no time is left after it.
test('a slow event that is dragged right stops where its clip still plays it to the end', () => {
  const edit = newEditor();
  const film = edit.insert('film', 10);
  edit.insert('film', 10);
  edit.select(film);
  addEventAt(edit, 2);
  setSpeedAt(edit, 2, 0.25);
  const [event] = edit.clip(film).events;
  const lengths: number[] = [];
  for (const sec of [5, 20, 30]) {
    slideEvent(edit.store, film, event?.id ?? '', sec);
    const clip = edit.clip(film);
    lengths.push(clipDurationSec(clip) - eventEndSec(clip.events[0] as Clip['events'][0]));
    expect(edit.store.clipsOnTrack('v1')[1]?.timelineStartSec).toBeCloseTo(clipEndSec(clip), 6);
  }
  expect(lengths).toEqual([expect.closeTo(15), expect.closeTo(0, 5), expect.closeTo(0, 5)]);
});
