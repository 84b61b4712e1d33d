/*
 * Works out when clips are visible or audible and how they fade, from the transitions at their
 * edges and from the clips that touch them. A window holds the start, the end and the fades of one
 * clip, and fadeAt reads alpha and black from it at a given second. The transition at a join is
 * taken from the later clip, and a cross fade lets the two windows overlap. The last test holds
 * ClipIndex against the plain functions, which search the project themselves.
 */
import { describe, expect, test } from 'vitest';
import { ClipIndex } from '#shared/project/clipIndex';
import { clipWindow, crossfadeZones, fadeAt, windowContains } from '#shared/transitions/clipWindow';
import {
  clampTransitionSec,
  crossfadeSides,
  touchingAfter,
  touchingBefore,
} from '#shared/transitions/transitions';
import type { Clip, Transition } from '#shared/types/project';
import { aClip, anEvent, aProject } from '../support/documents';

/**
 * The lead is left out rather than set to undefined when none is given, so the default applies.
 */
const crossfade = (durationSec: number, lead?: number): Transition => ({
  kind: 'crossfade',
  durationSec,
  ...(lead === undefined ? {} : { lead }),
});
const throughBlack = (durationSec: number): Transition => ({ kind: 'fadeBlack', durationSec });

/** Two clips of 6 s that meet at 6 s. */
function joined(transition: Transition | null, clips: Partial<Clip> = {}) {
  // The given fields come last in both clips and so win over the defaults, which moves the whole
  // pair to another track or asset.
  const earlier = aClip({ sourceOutSec: 6, ...clips });
  const later = aClip({ timelineStartSec: 6, sourceOutSec: 6, transitionIn: transition, ...clips });
  // The later clip goes in first, so a neighbour has to be found by its time and not by its place
  // in the list.
  const project = aProject([later, earlier]);
  return {
    project,
    earlier: clipWindow(project, earlier),
    later: clipWindow(project, later),
    clips: { earlier, later },
  };
}

describe('a join at 6 s', () => {
  test('cross-fades by showing the later picture over the earlier one', () => {
    // Without a lead, half of the 2 s lies on each side of the join, from 5 to 7. The earlier clip
    // runs on to 7 at full strength underneath, so it has no fade of its own, and the later one
    // rises from 0 to 1.
    const { project, earlier, later, clips } = joined(crossfade(2));
    expect(earlier).toEqual({ startSec: 0, endSec: 7, fades: [] });
    expect([later.startSec, later.endSec]).toEqual([5, 12]);
    expect([5, 6, 7].map((sec) => fadeAt(later, sec).alpha)).toEqual([0, 0.5, 1]);
    const zone = { fromSec: 5, toSec: 7, joinSec: 6 };
    expect(crossfadeZones(project, clips.earlier)).toEqual([zone]);
    expect(crossfadeZones(project, clips.later)).toEqual([zone]);
  });

  test.each([
    { what: 'sound', clips: { trackId: 'a1', assetId: 'song' } },
    { what: 'stills', clips: { assetId: 'photo' } },
  ])('fades both sides of $what, and through black to nothing', ({ clips }) => {
    // Here the later clip does not simply cover the earlier one, so the earlier has to fall from 1
    // to 0 while the other rises.
    const faded = joined(crossfade(2), clips);
    expect([5, 6, 7].map((sec) => fadeAt(faded.earlier, sec).alpha)).toEqual([1, 0.5, 0]);
    const dimmed = joined(throughBlack(2), clips);
    expect(fadeAt(dimmed.earlier, 5.5)).toEqual({ alpha: 0.5, black: 0 });
  });

  test('fades through black in two halves without an overlap', () => {
    const { earlier, later } = joined(throughBlack(2));
    expect([earlier.endSec, later.startSec]).toEqual([6, 6]);
    // Each clip gets half of the 2 s. The earlier one darkens from 5 to 6 and is half black at
    // 5.5, and the later one starts fully black at 6 and is clear at 7.
    expect(fadeAt(earlier, 5.5)).toEqual({ alpha: 1, black: 0.5 });
    expect([6, 7].map((sec) => fadeAt(later, sec).black)).toEqual([1, 0]);
  });

  test('never fades for longer than the shorter clip', () => {
    // Five seconds are asked for, but the clip lasts one, so the fade is cut to 1 s. A lead of 0
    // puts all of it after the join, from 6 to 7.
    const short = aClip({ timelineStartSec: 6, sourceOutSec: 1, transitionIn: crossfade(5, 0) });
    const project = aProject([aClip({ sourceOutSec: 6 }), short]);
    expect(clipWindow(project, short).fades).toMatchObject([{ fromSec: 6, toSec: 7 }]);
  });

  test('cuts hard where the later clip has no transition, whatever the earlier one says', () => {
    const earlier = aClip({ sourceOutSec: 6, transitionOut: crossfade(1) });
    const project = aProject([earlier, aClip({ timelineStartSec: 6 })]);
    expect(clipWindow(project, earlier).fades).toMatchObject([
      { kind: 'alpha', dir: 'out', fromSec: 5, toSec: 6 },
    ]);
  });
});

test('an edge with nothing beside it fades in from black and out to nothing', () => {
  const clip = aClip({ transitionIn: throughBlack(1), transitionOut: crossfade(1) });
  const window = clipWindow(aProject([clip]), clip);
  // The clip runs from 0 to 10 with 1 s of fade at each end, so both times are halfway through.
  // The fade in works on black and leaves alpha at 1, and the fade out does the reverse.
  expect(fadeAt(window, 0.5)).toEqual({ alpha: 1, black: 0.5 });
  expect(fadeAt(window, 9.5)).toEqual({ alpha: 0.5, black: 0 });
  // The start belongs to the window and the end does not, so two clips that meet are never both
  // shown at the join.
  expect([-0.0002, 0, 9.9998, 10].map((sec) => windowContains(window, sec))).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test('the lead shares a cross fade out around its join', () => {
  // The lead is the share of the fade before the join: 0.25 of 2 s gives 0.5. Values outside 0 to
  // 1 are held at those limits, and a missing one counts as one half.
  const sides = [0.25, -1, 4, undefined].map((lead) => crossfadeSides(crossfade(2, lead), 2).before);
  expect(sides).toEqual([0.5, 0, 2, 1]);
  // Lengths are held between 0.1 and 5 s.
  expect([0, 2, 9].map(clampTransitionSec)).toEqual([0.1, 2, 5]);
});

test('clips touch when less than a millisecond parts them', () => {
  const clip = aClip();
  // The first clip ends at 10, so the gap here is 0.9 ms. The one further down, at 10.002, is
  // twice as wide as allowed.
  const near = aClip({ timelineStartSec: 10.0009 });
  expect(touchingAfter(aProject([clip, near]), clip)).toBe(near);
  expect(touchingBefore(aProject([clip, near]), near)).toBe(clip);
  const far = aClip({ timelineStartSec: 10.002 });
  expect(touchingAfter(aProject([clip, far]), clip)).toBeUndefined();
  // The same times on another track do not count as touching.
  expect(touchingAfter(aProject([clip, { ...near, trackId: 'v2' }]), clip)).toBeUndefined();
});

test('the index answers as a search through the whole project does', () => {
  const clips: Clip[] = [];
  for (const trackId of ['v2', 'v1', 'a1']) {
    let startSec = 0;
    for (let count = 0; count < 60; count++) {
      // The mix brings in stills, speed events, both kinds of transition and none. Every 17th clip
      // lasts 0.4 ms, less than the millisecond within which clips count as touching, so more than
      // one neighbour can seem to fit and both searches have to settle on the same one.
      const clip = aClip({
        trackId,
        assetId: count % 5 === 0 ? 'photo' : 'movie',
        timelineStartSec: startSec,
        sourceOutSec: count % 17 === 0 ? 0.0004 : 1 + (count % 4),
        events: count % 6 === 0 ? [anEvent(0.5, 1, { speed: 3 })] : [],
        transitionIn: count % 3 === 0 ? crossfade(1, 0.2) : count % 3 === 1 ? throughBlack(2) : null,
        transitionOut: crossfade(0.5),
      });
      // A speed event makes a clip shorter than its source range, so the next start comes from the
      // computed end. Every seventh clip is followed by a gap, where nothing touches.
      startSec = new ClipIndex(aProject([clip])).endSec(clip) + (count % 7 === 0 ? 0.5 : 0);
      // The project keeps its clips in no particular order.
      clips.splice((count * 7) % (clips.length + 1), 0, clip);
    }
  }
  const project = aProject(clips);
  const index = new ClipIndex(project);
  for (const clip of clips) {
    // Neighbours are compared by identity, as an equal copy would not do, and windows and zones by
    // their values.
    expect(index.touchingBefore(clip)).toBe(touchingBefore(project, clip));
    expect(index.touchingAfter(clip)).toBe(touchingAfter(project, clip));
    expect(index.window(clip)).toEqual(clipWindow(project, clip));
    expect(index.crossfadeZones(clip)).toEqual(crossfadeZones(project, clip));
  }
  const starts = index.clipsOnTrack('v1').map((clip) => clip.timelineStartSec);
  expect(starts).toEqual(starts.toSorted((a, b) => a - b));
});
