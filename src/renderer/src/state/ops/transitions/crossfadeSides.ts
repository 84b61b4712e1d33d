import { findClip, findClips } from '#shared/project/clips';
import { snapToFrame } from '#shared/project/time';
import { clipDurationSec } from '#shared/speed/clipTime';
import {
  clampTransitionSec,
  crossfadeSides,
  endTransition,
  joinSec,
  touchingBefore,
} from '#shared/transitions/transitions';
import {
  type Clip,
  MAX_TRANSITION_SEC,
  MIN_TRANSITION_SEC,
  type Project,
  type Transition,
} from '#shared/types/project';
import { expandLinked } from '../../selection';
import { fileReach } from '../time/clipEdges';
import { edgeInUse, putTransition } from './edges';

// Pulling one end of a cross fade: the join and the other end stay where they are.

/** The lengths of a cross fade before and after its join, in timeline seconds. */
export interface CrossfadeSides {
  before: number;
  after: number;
}

/** "left" is the part before the join. */
export type CrossfadeSide = 'left' | 'right';

/** The clips of a cross fade, in the order they play. */
export interface CrossfadeJoin {
  a: Clip;
  b: Clip;
}

export interface SideLimit {
  /** The longest the side may become. */
  maxSec: number;
  maxWhy: string;
}

export function crossfadeOf({ before, after }: CrossfadeSides): Transition {
  // The sum of two sides may be a hair shorter than the shortest fade.
  const durationSec = clampTransitionSec(before + after);
  const lead = before / durationSec;
  const even = Math.abs(lead - 0.5) <= 1e-6;
  return { kind: 'crossfade', durationSec, ...(even ? {} : { lead }) };
}

/** The cross fade at the clip's start, if it has one with a clip before it. */
function crossfadeJoin(project: Project, laterId: string): CrossfadeJoin | null {
  const b = findClip(project, laterId);
  if (b?.transitionIn?.kind !== 'crossfade') return null;
  const a = touchingBefore(project, b);
  return a ? { a, b } : null;
}

/** As the fade shows: never longer than the clips it joins. */
export function crossfadeSidesAt(project: Project, laterId: string): CrossfadeSides | null {
  const join = crossfadeJoin(project, laterId);
  const transition = join?.b.transitionIn;
  return join && transition ? crossfadeSides(transition, joinSec(transition, join.a, join.b)) : null;
}

export function crossfadeSideLimit(project: Project, laterId: string, side: CrossfadeSide): SideLimit | null {
  const join = crossfadeJoin(project, laterId);
  const sides = crossfadeSidesAt(project, laterId);
  if (!join || !sides) return null;
  const [currentSec, otherSec] = side === 'left' ? [sides.before, sides.after] : [sides.after, sides.before];
  const longestSec = MAX_TRANSITION_SEC - otherSec;
  const limits = [
    { maxSec: longestSec, maxWhy: `Cross fade: ${MAX_TRANSITION_SEC} s is the longest a cross fade can be.` },
    ...(side === 'left' ? leftLimits(project, join) : rightLimits(project, join)),
  ];
  const limit = limits.reduce((tightest, next) => (next.maxSec < tightest.maxSec ? next : tightest));
  // A side that is past a limit already may stay as long as it is.
  const maxSec = Math.max(0, limit.maxSec, Math.min(currentSec, longestSec));
  return { maxSec, maxWhy: limit.maxWhy };
}

function leftLimits(project: Project, { a, b }: CrossfadeJoin): SideLimit[] {
  return [
    {
      maxSec: clipDurationSec(a) - edgeInUse(project, a, 'in'),
      maxWhy: 'Cross fade: the clip before the join is too short to start the fade earlier.',
    },
    {
      maxSec: fileReach(project, b, 'before'),
      maxWhy: 'Cross fade: the clip after the join has no earlier part of its file to fade in with.',
    },
  ];
}

function rightLimits(project: Project, { a, b }: CrossfadeJoin): SideLimit[] {
  const end = endTransition(project, b);
  const endInUseSec = end && !end.next ? end.transition.durationSec : edgeInUse(project, b, 'out');
  return [
    {
      maxSec: clipDurationSec(b) - endInUseSec,
      maxWhy: 'Cross fade: the clip after the join is too short to end the fade later.',
    },
    {
      maxSec: fileReach(project, a, 'after'),
      maxWhy: 'Cross fade: the clip before the join has no more of its file to fade out with.',
    },
  ];
}

/** Sets the length of one side, in whole frames and within its limits; true when the fade changed. */
export function resizeCrossfadeSide(
  project: Project,
  laterId: string,
  side: CrossfadeSide,
  lengthSec: number,
  fps: number,
): boolean {
  const sides = crossfadeSidesAt(project, laterId);
  const limit = crossfadeSideLimit(project, laterId, side);
  if (!sides || !limit) return false;
  const otherSec = side === 'left' ? sides.after : sides.before;
  const minSec = Math.max(0, MIN_TRANSITION_SEC - otherSec);
  const sideSec = Math.min(limit.maxSec, Math.max(minSec, snapToFrame(lengthSec, fps)));
  if (sideSec + otherSec < MIN_TRANSITION_SEC - 1e-9) return false;
  const resized =
    side === 'left' ? { before: sideSec, after: otherSec } : { before: otherSec, after: sideSec };
  const fade = crossfadeOf(resized);
  // A partner that joins nothing would fade in from silence.
  const joined = expandLinked(project, [laterId]).filter((id) => crossfadeJoin(project, id));
  const changed = findClips(project, joined).map((clip) => putTransition(clip, 'transitionIn', fade));
  return changed.includes(true);
}
