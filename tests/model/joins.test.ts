/*
 * Checks what happens where two clips meet: a drop that overlaps another clip turns into a cross
 * fade, anchors fix where the cut lies, and the fade can then be pulled or replaced. The fade is
 * stored on the later clip as its transitionIn. The clips themselves touch at the join, while
 * clipWindow gives the longer span in which each one is seen during the fade. That extra picture
 * comes from the part of the file outside the cut, so the file's length limits how far a fade can
 * reach.
 */
import { describe, expect, test } from 'vitest';
import { clipEndSec } from '#shared/speed/clipTime';
import { clipWindow } from '#shared/transitions/clipWindow';
import type { Clip, Project } from '#shared/types/project';
import { beginMove, clipsToMove, dropClips, moveClips } from '#window/state/ops/drag/move';
import { setAnchor } from '#window/state/ops/transitions/anchors';
import {
  crossfadeSideLimit,
  crossfadeSidesAt,
  resizeCrossfadeSide,
} from '#window/state/ops/transitions/crossfadeSides';
import { edgeTransition, setEdgeTransition } from '#window/state/ops/transitions/edges';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';

/** Clips of 10 s files, cut to their seconds 2 to 8, the first from 0 to 6. */
function twoClips(changes: Partial<Clip> = {}) {
  // Leaves 2 s of file unused at either end, which is what a fade can draw on.
  const cut = { assetId: 'short', sourceInSec: 2, sourceOutSec: 8 };
  const a = aClip(cut);
  const b = aClip({ ...cut, timelineStartSec: 20, ...changes });
  return { project: projectOf(a, b), a, b };
}

function projectOf(...clips: Clip[]): Project {
  const project = aProject(clips);
  // The length of 10 s has to be known to the project, as it bounds how far a clip can reach past
  // its cut.
  project.assets.push(anAsset({ id: 'short', durationSec: 10 }));
  return project;
}

/**
 * Runs a whole drag: begin, one move, drop. The move takes a distance, so the wanted start is
 * turned into one from where the clip's cut is now, which after a fade is the join and not the
 * start of its picture.
 */
function drop(project: Project, clip: Clip, startSec: number): void {
  const move = beginMove(project, clip.id, clipsToMove(project, [], clip.id));
  moveClips(project, move, startSec - clip.timelineStartSec);
  dropClips(project, move);
}

function expectSpan(clip: Clip, [startSec, endSec]: [number, number], [inSec, outSec]: [number, number]) {
  const span = [clip.timelineStartSec, clipEndSec(clip), clip.sourceInSec, clip.sourceOutSec];
  const wanted = [startSec, endSec, inSec, outSec];
  // Rounds to a millionth of a second, so that the sums may differ in their last digits.
  expect(span.map((sec) => Math.round(sec * 1e6) / 1e6)).toEqual(wanted);
}

describe('a clip dropped over the end of another', () => {
  test('is cross-faded with it in the middle of the overlap', () => {
    const { project, a, b } = twoClips();
    drop(project, b, 5);
    // The overlap runs from 5 to 6 s and its middle is 5.5. The first clip gives up its last 0.5 s
    // there, and the second starts 0.5 s further into its file.
    expectSpan(a, [0, 5.5], [2, 7.5]);
    expectSpan(b, [5.5, 11], [2.5, 8]);
    expect(b.transitionIn).toEqual({ kind: 'crossfade', durationSec: 1 });
    expect(clipWindow(project, a).endSec).toBeCloseTo(6);
    expect(clipWindow(project, b).startSec).toBeCloseTo(5);
  });

  test('keeps its fade through nudges, which make it longer and shorter', () => {
    const { project, a, b } = twoClips();
    drop(project, b, 5);
    // The cut is at 5.5, so this moves it by -0.4. The picture of the later clip then starts at
    // 4.6, the overlap to 6 s is 1.4 s and the new join lies at 5.3.
    drop(project, b, 5.1);
    expect(b.transitionIn?.durationSec).toBeCloseTo(1.4);
    expect(b.timelineStartSec).toBeCloseTo(5.3);
    // One second later the picture starts at 5.6, which leaves 0.4 s of overlap. The first clip
    // still reaches to 6 s, so nudges do not wear it down.
    drop(project, b, 6.3);
    expect(b.transitionIn?.durationSec).toBeCloseTo(0.4);
    expectSpan(a, [0, 5.8], [2, 7.8]);
    expect(clipWindow(project, a).endSec).toBeCloseTo(6);
  });

  test('keeps a fade that it was given at a plain cut, also as a photo, whose picture has no start', () => {
    const a = aClip({ assetId: 'short', sourceOutSec: 8 });
    const fade = { kind: 'crossfade', durationSec: 1 } as const;
    const photo = aClip({ assetId: 'photo', timelineStartSec: 8, sourceOutSec: 4, transitionIn: fade });
    const project = projectOf(a, photo);
    // The fade reached from 7.5 to 8.5. Moved by 0.2, the photo comes in at 7.7, so 0.8 s remain,
    // with the middle at 8.1.
    drop(project, photo, 8.2);
    expectSpan(a, [0, 8.1], [0, 8.1]);
    expect(photo.transitionIn?.durationSec).toBeCloseTo(0.8);
    drop(project, photo, 20);
    expect(photo.transitionIn).toBeNull();
  });

  test('leaves its fade behind when it is carried on to fade into another', () => {
    const { project, b } = twoClips();
    drop(project, b, 5);
    const last = aClip({ assetId: 'short', sourceInSec: 2, sourceOutSec: 8, timelineStartSec: 30 });
    project.clips.push(last);
    // Away from the first clip, the moved one loses its own fade. Its end now overlaps the last
    // clip, and that one, being later, gets the new fade.
    drop(project, b, 25);
    expect([b.transitionIn, last.transitionIn?.kind]).toEqual([null, 'crossfade']);
  });

  test('is joined to a clip after it too, whose end and events stay in place', () => {
    const { project, b } = twoClips();
    const c = aClip({ assetId: 'photo', timelineStartSec: 10.5, sourceOutSec: 5, events: [anEvent(2, 1)] });
    project.clips.push(c);
    drop(project, b, 5);
    expect(b.transitionIn?.durationSec).toBeCloseTo(1);
    // The overlap from 10.5 to 11 s is 15 frames. The fade takes 14, an even number with 7 on each
    // side of the join.
    expect(c.transitionIn?.durationSec).toBeCloseTo(14 / 30);
    // The start of this clip has moved to the join, so its event time must change by as much to
    // stay at 12.5 s.
    expect(c.timelineStartSec + (c.events[0]?.atSec ?? 0)).toBeCloseTo(12.5);
    expect(clipEndSec(c)).toBeCloseTo(15.5);
  });

  test.each([
    { how: 'wholly inside a longer one splits it', startSec: 2, clips: 3 },
    { how: 'with too short an overlap for a fade trims it', startSec: 5.95, clips: 2 },
  ])('$how', ({ startSec, clips }) => {
    const a = aClip({ sourceOutSec: 6 });
    const b = aClip({ assetId: 'photo', timelineStartSec: 20, sourceOutSec: 2 });
    const project = projectOf(a, b);
    // Starting at 2, the photo lies inside the longer clip and leaves a piece on each side.
    // Starting at 5.95 it overlaps by 0.05 s, less than the shortest fade of 0.1 s, so the first
    // clip is simply trimmed.
    drop(project, b, startSec);
    expect(project.clips).toHaveLength(clips);
    expect(clipEndSec(a)).toBeCloseTo(startSec);
    expect(project.clips.some((clip) => clip.transitionIn)).toBe(false);
  });

  test('keeps its picture in place when its join lies before a speed event that it had passed', () => {
    const { project, b } = twoClips({ events: [anEvent(0.2, 0, { speed: 2 })] });
    drop(project, b, 5);
    const endSec = clipEndSec(b);
    // The first drop left the join at 5.5, so this is a move by 0.5. The end has to move by
    // exactly as much, although the join now cuts the clip at another place.
    drop(project, b, 6);
    expect(b.timelineStartSec).toBeLessThan(6);
    expect(clipEndSec(b)).toBeCloseTo(endSec + 0.5);
  });
});

describe('two clips with anchors', () => {
  function anchored() {
    const clips = twoClips();
    // Anchors are times in the file, not on the timeline: 7.5 in the first clip is 5.5 s on the
    // timeline.
    setAnchor(clips.a, 'out', 7.5);
    setAnchor(clips.b, 'in', 3);
    return clips;
  }

  test('are cut exactly there, with a fade over the whole overlap that nudges keep', () => {
    const { project, a, b } = anchored();
    // The second clip's anchor is 1 s after its start, so it also falls on 5.5. The fade covers
    // the overlap from 4.5 to 6 s, of which 1 s lies before the join, hence a lead of 1 / 1.5 =
    // 2/3.
    drop(project, b, 4.5);
    const expectJoin = () => {
      expectSpan(a, [0, 5.5], [2, 7.5]);
      expectSpan(b, [5.5, 10.5], [3, 8]);
      expect(b.transitionIn?.durationSec).toBeCloseTo(1.5);
      expect(b.transitionIn?.lead).toBeCloseTo(2 / 3);
      expect([a.anchorOut, b.anchorIn]).toEqual([a.sourceOutSec, b.sourceInSec]);
    };
    expectJoin();
    const move = beginMove(project, b.id, [b.id]);
    moveClips(project, move, 0.3);
    // Distances count from where the drag began and do not add up, so 0 after 0.3 must bring back
    // the same join.
    moveClips(project, move, 0);
    dropClips(project, move);
    expectJoin();
  });

  test('fade in the middle when only one of them is anchored', () => {
    const { project, b } = anchored();
    setAnchor(b, 'in', null);
    drop(project, b, 5);
    expect(b.transitionIn).toEqual({ kind: 'crossfade', durationSec: 1 });
  });

  test('get a plain cut when the overlap is too short for a fade', () => {
    const { project, a, b } = twoClips();
    setAnchor(a, 'out', 2 + 179 / 30);
    setAnchor(b, 'in', 2 + 1 / 30);
    // Both anchors meet at frame 179, but the overlap is just 2 frames, shorter than the 0.1 s a
    // fade needs.
    drop(project, b, 178 / 30);
    expect(b.transitionIn).toBeNull();
    expect(clipEndSec(a)).toBeCloseTo(179 / 30);
    expect(b.timelineStartSec).toBeCloseTo(179 / 30);
  });
});

describe('a cross fade pulled at one end', () => {
  function faded() {
    const clips = twoClips();
    drop(clips.project, clips.b, 5);
    const pull = (side: 'left' | 'right', sec: number) =>
      resizeCrossfadeSide(clips.project, clips.b.id, side, sec, 30);
    return { ...clips, pull };
  }

  test('leaves the join and the other end alone', () => {
    const { project, a, b, pull } = faded();
    // The fade had 0.5 s on each side of the join at 5.5. The right side becomes 0.1, so the total
    // is 0.6 and the first clip is seen until 5.6. The same pull again changes nothing.
    expect(pull('right', 0.1)).toBe(true);
    expect(crossfadeSidesAt(project, b.id)?.before).toBeCloseTo(0.5);
    expect(b.transitionIn?.durationSec).toBeCloseTo(0.6);
    expect(b.timelineStartSec).toBeCloseTo(5.5);
    expect(clipWindow(project, a).endSec).toBeCloseTo(5.6);
    expect(pull('right', 0.1)).toBe(false);
  });

  test('stops where the file of the later clip begins, and says so', () => {
    const { project, b, pull } = faded();
    // The later clip starts 2.5 s into its file, so it can come in at most 2.5 s before the join,
    // at 3 s.
    pull('left', 9);
    expect(clipWindow(project, b).startSec).toBeCloseTo(3);
    expect(crossfadeSideLimit(project, b.id, 'left')).toEqual({
      maxSec: 2.5,
      maxWhy: 'Cross fade: the clip after the join has no earlier part of its file to fade in with.',
    });
  });

  test('never gets shorter than a fade can be', () => {
    const { b, pull } = faded();
    pull('left', 0);
    pull('right', 0);
    // Both sides were asked to be 0, yet the two together keep the minimum of 0.1 s.
    expect(b.transitionIn?.durationSec).toBeCloseTo(0.1);
  });

  test('follows the pointer also when the fade was set longer than the clips are', () => {
    const { project, b, pull } = faded();
    setEdgeTransition(project, [b.id], 'in', { kind: 'crossfade', durationSec: 5 });
    // Shortens the later clip after the fade of 5 s was set. A pull must start from the sides as
    // they fit the clips now, 1 s on the right, not from half of the stored 5 s.
    b.sourceOutSec = b.sourceInSec + 2;
    pull('left', 0.5);
    expect(crossfadeSidesAt(project, b.id)).toEqual({ before: 0.5, after: 1 });
  });
});

describe('the transition of an edge', () => {
  const fade = { kind: 'crossfade', durationSec: 2 } as const;

  test('belongs to the later clip where two touch, for linked sound too', () => {
    const pair = { linkGroupId: 'pair', sourceOutSec: 4 };
    const a = aClip({ ...pair, transitionOut: { kind: 'fadeBlack', durationSec: 1 } });
    const sound = aClip({ ...pair, trackId: 'a1' });
    const b = aClip({ timelineStartSec: 4 });
    const project = projectOf(a, sound, b);
    expect(setEdgeTransition(project, [a.id], 'out', fade)).toBe(true);
    // The second clip takes the fade for the join, and the first one's fade to black is cleared.
    // The linked sound has no clip after it, so it carries the fade on its own end.
    expect([a.transitionOut, b.transitionIn, sound.transitionOut]).toEqual([null, fade, fade]);
    expect(edgeTransition(project, a, 'out')).toEqual(fade);
    // The same kind and length with a different lead does not count as a change.
    expect(setEdgeTransition(project, [a.id], 'out', { ...fade, lead: 0.5 })).toBe(false);
    expect(setEdgeTransition(project, [b.id], 'in', null)).toBe(true);
    expect(edgeTransition(project, a, 'out')).toBeNull();
  });

  test('of a clip that faded out before another one came to touch it shows, and can be taken off', () => {
    const a = aClip({ sourceOutSec: 4, transitionOut: fade });
    const project = projectOf(a, aClip({ timelineStartSec: 4 }));
    // The later clip has no transition of its own, so the one left on the earlier clip's end is
    // reported for this edge and is the one that gets removed.
    expect(edgeTransition(project, a, 'out')).toEqual(fade);
    expect(setEdgeTransition(project, [a.id], 'out', null)).toBe(true);
    expect(edgeTransition(project, a, 'out')).toBeNull();
  });
});
