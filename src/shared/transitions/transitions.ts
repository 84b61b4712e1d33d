// Which clips touch, and which transition shapes their edges. The transition of a join lives on the later
// clip; a clip's own end transition only counts where nothing touches its end.

import { clamp01 } from '../easing';
import type { ClipIndex } from '../project/clipIndex';
import { clipDurationSec, clipEndSec } from '../speed/clipTime';
import {
  type Clip,
  MAX_TRANSITION_SEC,
  MIN_TRANSITION_SEC,
  type Project,
  type Transition,
} from '../types/project';
import { JOIN_EPS } from '../types/timing';

export function clampTransitionSec(sec: number): number {
  return Math.min(MAX_TRANSITION_SEC, Math.max(MIN_TRANSITION_SEC, sec));
}

/** How much of a cross fade of this length lies before the join, and how much after it. */
export function crossfadeSides(
  transition: Pick<Transition, 'lead'>,
  lengthSec: number,
): { before: number; after: number } {
  const before = lengthSec * clamp01(transition.lead ?? 0.5);
  return { before, after: lengthSec - before };
}

export function touchingBefore(project: Project, clip: Clip, index?: ClipIndex): Clip | undefined {
  if (index) return index.touchingBefore(clip);
  return project.clips.find(
    (other) =>
      other.trackId === clip.trackId &&
      other.id !== clip.id &&
      Math.abs(clipEndSec(other) - clip.timelineStartSec) < JOIN_EPS,
  );
}

export function touchingAfter(project: Project, clip: Clip, index?: ClipIndex): Clip | undefined {
  if (index) return index.touchingAfter(clip);
  const endSec = clipEndSec(clip);
  return project.clips.find(
    (other) =>
      other.trackId === clip.trackId &&
      other.id !== clip.id &&
      Math.abs(other.timelineStartSec - endSec) < JOIN_EPS,
  );
}

/** What a transition can use of its length: never more than the clips it joins. */
export function joinSec(transition: Pick<Transition, 'durationSec'>, a: Clip, b?: Clip | null): number {
  const shorterSec = Math.min(clipDurationSec(a), b ? clipDurationSec(b) : Number.POSITIVE_INFINITY);
  return Math.max(0, Math.min(transition.durationSec, shorterSec));
}

export interface EndTransition {
  transition: Transition;
  /** The clip that it leads into. */
  next: Clip | null;
}

export function endTransition(project: Project, clip: Clip, index?: ClipIndex): EndTransition | null {
  const next = touchingAfter(project, clip, index);
  if (next?.transitionIn) return { transition: next.transitionIn, next };
  return clip.transitionOut ? { transition: clip.transitionOut, next: null } : null;
}
