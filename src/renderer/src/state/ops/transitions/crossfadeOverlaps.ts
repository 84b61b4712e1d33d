import { ClipIndex } from '#shared/project/clipIndex';
import { assetOf, findClips, isStill } from '#shared/project/clips';
import { snapToFrame } from '#shared/project/time';
import { clipDurationSec, clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { crossfadeSides } from '#shared/transitions/transitions';
import {
  type Clip,
  MAX_TRANSITION_SEC,
  MIN_TRANSITION_SEC,
  type Project,
  TIME_EPS,
} from '#shared/types/project';
import { JOIN_EPS } from '#shared/types/timing';
import { setClipField } from '../clips/fields';
import { clipsNear } from '../clips/near';
import { fileReach, inPointFor, moveClipEnd, moveClipStart } from '../time/clipEdges';
import { anchorsMeet, anchorTimelineSec, setAnchor } from './anchors';
import { type CrossfadeSides, crossfadeOf } from './crossfadeSides';
import { edgeInUse } from './edges';

// A clip dropped over the end of another one is joined to it by a cross fade instead of cutting it off.

/** The cross fades that a moving clip had, when the move began, with clips that stay. */
export interface CrossfadeReach {
  before: HeldFade | null;
  after: HeldFade | null;
}

export interface HeldFade {
  /** The clip that stays. */
  clipId: string;
  durationSec: number;
  sides: CrossfadeSides;
}

/** By the id of the moving clip. */
export type CrossfadeReaches = ReadonlyMap<string, CrossfadeReach>;

const NO_SIDES: CrossfadeSides = { before: 0, after: 0 };

/** Whole frames that fit; the hair keeps a length that is frames already from losing one to rounding. */
function floorToFrame(sec: number, fps: number): number {
  return Math.floor(sec * fps + 1e-6) / fps;
}

/** Whether no other clip of the track lies between the end of one clip and the start of the other. */
function clearBetween(project: Project, earlier: Clip, later: Clip): boolean {
  const endSec = clipEndSec(earlier);
  const fromSec = Math.min(endSec, later.timelineStartSec);
  const toSec = Math.max(endSec, later.timelineStartSec);
  return !project.clips.some(
    (clip) =>
      clip.trackId === earlier.trackId &&
      clip !== earlier &&
      clip !== later &&
      clip.timelineStartSec < toSec - TIME_EPS &&
      clipEndSec(clip) > fromSec + TIME_EPS &&
      clipDurationSec(clip) > 0,
  );
}

/** Taken when a move begins, so that a nudge shortens or lengthens a cross fade instead of losing it. */
export function crossfadeReaches(
  project: Project,
  movingIds: readonly string[],
  index: ClipIndex = new ClipIndex(project),
): CrossfadeReaches {
  const moving = new Set(movingIds);
  const heldFade = (still: Clip | undefined, later: Clip | undefined): HeldFade | null => {
    const fade = later?.transitionIn;
    if (!still || moving.has(still.id) || fade?.kind !== 'crossfade') return null;
    const { durationSec } = fade;
    return { clipId: still.id, durationSec, sides: crossfadeSides(fade, durationSec) };
  };
  const reaches = new Map<string, CrossfadeReach>();
  for (const id of moving) {
    const clip = index.clip(id);
    if (!clip) continue;
    const next = index.touchingAfter(clip);
    const before = heldFade(index.touchingBefore(clip), clip);
    const after = heldFade(next, next);
    if (before || after) reaches.set(id, { before, after });
  }
  return reaches;
}

/** Lets one clip end and the next one start at the join; false, changing nothing, when a file ends before it. */
function meetAt(project: Project, earlier: Clip, later: Clip, joinSec: number): boolean {
  const asset = assetOf(project, earlier);
  const fileSec = asset && asset.kind !== 'image' ? asset.durationSec : Number.POSITIVE_INFINITY;
  const isLaterStill = isStill(project, later);
  if (sourceTimeAt(earlier, joinSec) > fileSec + TIME_EPS) return false;
  if (!isLaterStill && inPointFor(later, joinSec) < -TIME_EPS) return false;
  moveClipEnd(earlier, joinSec);
  if (earlier.transitionOut) earlier.transitionOut = null;
  moveClipStart(later, joinSec, isLaterStill);
  return true;
}

function leavesBoth(earlier: Clip, later: Clip, joinSec: number): boolean {
  return joinSec > earlier.timelineStartSec + TIME_EPS && joinSec < clipEndSec(later) - TIME_EPS;
}

/** Joins the clips in the middle of their overlap; false when there is no room for a fade. */
function joinWithCrossfade(
  project: Project,
  earlier: Clip,
  later: Clip,
  overlapSec: number,
  fps: number,
): boolean {
  const middleSec = (clipEndSec(earlier) + later.timelineStartSec) / 2;
  const joinSec = snapToFrame(middleSec, fps);
  if (!leavesBoth(earlier, later, joinSec)) return false;
  const lengthSec = Math.min(
    overlapSec - 2 * Math.abs(joinSec - middleSec),
    MAX_TRANSITION_SEC,
    joinSec - earlier.timelineStartSec - edgeInUse(project, earlier, 'in'),
    clipEndSec(later) - joinSec - edgeInUse(project, later, 'out'),
  );
  const durationSec = floorToFrame(lengthSec, fps);
  if (durationSec < MIN_TRANSITION_SEC - TIME_EPS || !meetAt(project, earlier, later, joinSec)) return false;
  setClipField(later, 'transitionIn', { kind: 'crossfade', durationSec });
  return true;
}

/**
 * Joins the clips on the earlier one's end anchor. The fade takes the whole overlap, from where the later clip
 * begins to where the earlier one ends, as far as both have room; a shorter one than a fade can be is a cut.
 */
function joinAtAnchors(
  project: Project,
  earlier: Clip,
  later: Clip,
  fps: number,
  had: CrossfadeSides = NO_SIDES,
): boolean {
  const anchorSec = anchorTimelineSec(earlier, 'out');
  if (anchorSec === null) return false;
  const joinSec = snapToFrame(anchorSec, fps);
  if (!leavesBoth(earlier, later, joinSec)) return false;
  const startSec = later.timelineStartSec;
  const endSec = clipEndSec(earlier);
  const wantedBefore = joinSec - (startSec - had.before);
  const wantedAfter = endSec + had.after - joinSec;
  if (wantedBefore < -TIME_EPS || wantedAfter < -TIME_EPS) return false;
  const before = Math.min(
    wantedBefore,
    joinSec - earlier.timelineStartSec - edgeInUse(project, earlier, 'in'),
    joinSec - startSec + fileReach(project, later, 'before'),
  );
  const after = Math.min(
    wantedAfter,
    clipEndSec(later) - joinSec - edgeInUse(project, later, 'out'),
    endSec - joinSec + fileReach(project, earlier, 'after'),
  );
  const sides = wholeFrames({ before: Math.max(0, before), after: Math.max(0, after) }, fps);
  if (!meetAt(project, earlier, later, joinSec)) return false;
  setAnchor(earlier, 'out', earlier.sourceOutSec);
  setAnchor(later, 'in', later.sourceInSec);
  const fades = sides.before + sides.after >= MIN_TRANSITION_SEC - TIME_EPS;
  setClipField(later, 'transitionIn', fades ? crossfadeOf(sides) : null);
  return true;
}

/** The sides in whole frames, shortened alike when the fade would be too long. */
function wholeFrames({ before, after }: CrossfadeSides, fps: number): CrossfadeSides {
  const factor = Math.min(1, MAX_TRANSITION_SEC / (before + after));
  return { before: floorToFrame(before * factor, fps), after: floorToFrame(after * factor, fps) };
}

/** A moved clip and one that stayed. */
export type Joined = readonly [moved: Clip, still: Clip];

/** Joins every moved clip to the clips that stayed and that it now overlaps at an end, where that is allowed. */
export function crossfadeOverlaps(
  project: Project,
  movedIds: readonly string[],
  reaches: CrossfadeReaches,
  fps: number,
  mayJoin: (moved: Clip, still: Clip, joined: readonly Joined[]) => boolean = () => true,
): readonly Joined[] {
  const moved = new Set(movedIds);
  const still = project.clips.filter(({ id }) => !moved.has(id));
  const stillNear = joinableClips({ ...project, clips: still }, reaches);
  let allNear: typeof stillNear | undefined;
  const joined: Joined[] = [];
  const joinOn = (side: 'before' | 'after', clip: Clip, near: readonly Clip[]): void => {
    const held = reaches.get(clip.id)?.[side];
    const mover = placed(clip);
    for (const other of near) {
      const [earlier, later] = side === 'before' ? [placed(other), mover] : [mover, placed(other)];
      if (!playsBefore(earlier, later)) continue;
      const had = held?.clipId === other.id ? held : null;
      const overlapSec = earlier.endSec - later.startSec + (had?.durationSec ?? 0);
      if (overlapSec <= TIME_EPS) continue;
      allNear ??= joinableClips(project, reaches);
      const around = { ...project, clips: allNear(clip.trackId, earlier.startSec, later.endSec) };
      if (!clearBetween(around, earlier.clip, later.clip)) continue;
      const isJoined =
        mayJoin(clip, other, joined) &&
        joinClips(around, earlier.clip, later.clip, overlapSec, fps, had?.sides);
      if (isJoined) joined.push([clip, other]);
      return;
    }
  };
  for (const clip of findClips(project, [...moved])) {
    const near = stillNear(clip.trackId, clip.timelineStartSec, clipEndSec(clip));
    joinOn('before', clip, near);
    joinOn('after', clip, near);
  }
  return joined;
}

/**
 * Answers the clips of a track that lie in a stretch of time, touch it or are held to it by a cross fade, in the
 * project's order. That stays true while clips are joined.
 */
function joinableClips(project: Project, reaches: CrossfadeReaches) {
  const index = new ClipIndex(project);
  const held = [...reaches.values()].flatMap(({ before, after }) => [before, after]);
  const longestSec = held.reduce((longest, fade) => Math.max(longest, fade?.durationSec ?? 0), 0);
  // A held clip lies up to its fade away, and a join may have carried it as far out again.
  const aroundSec = 2 * longestSec + JOIN_EPS;
  return (trackId: string, fromSec: number, toSec: number): Clip[] =>
    clipsNear(index, [trackId], fromSec - aroundSec, toSec + aroundSec);
}

/** A clip with its edges, which are asked for often. */
interface Placed {
  clip: Clip;
  startSec: number;
  endSec: number;
}

function placed(clip: Clip): Placed {
  return { clip, startSec: clip.timelineStartSec, endSec: clipEndSec(clip) };
}

/** Starts and ends earlier, so that neither clip lies inside the other. */
function playsBefore(earlier: Placed, later: Placed): boolean {
  return earlier.startSec < later.startSec - TIME_EPS && earlier.endSec < later.endSec - TIME_EPS;
}

function joinClips(
  project: Project,
  earlier: Clip,
  later: Clip,
  overlapSec: number,
  fps: number,
  had?: CrossfadeSides,
): boolean {
  return (
    (anchorsMeet(earlier, later, fps) && joinAtAnchors(project, earlier, later, fps, had)) ||
    joinWithCrossfade(project, earlier, later, overlapSec, fps)
  );
}
