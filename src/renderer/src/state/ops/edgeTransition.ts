import { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import { endTransition } from '#shared/transitions/transitions';
import type { Clip, Project, Transition } from '#shared/types/project';
import { expandLinked } from '../selection';
import { setClipField } from './clipFields';

/** The transition that shows on an edge of the clip; null is a cut. */
export function edgeTransition(
  project: Project,
  clip: Clip,
  edge: 'in' | 'out',
  index?: ClipIndex,
): Transition | null {
  return (edge === 'in' ? clip.transitionIn : endTransition(project, clip, index)?.transition) ?? null;
}

/** Sets an edge of the clips and their linked partners; false when it was so already. */
export function setEdgeTransition(
  project: Project,
  clipIds: readonly string[],
  edge: 'in' | 'out',
  transition: Transition | null,
  index?: ClipIndex,
): boolean {
  const clips = findClips(project, expandLinked(project, clipIds));
  // Nothing moves here, so one index serves all of them.
  const neighbours = edge === 'out' ? (index ?? new ClipIndex(project)) : undefined;
  let changed = false;
  const put = (clip: Clip, field: EdgeField, value: Transition | null) => {
    if (putTransition(clip, field, value)) changed = true;
  };
  for (const clip of clips) {
    const next = neighbours?.touchingAfter(clip);
    if (edge === 'in') {
      put(clip, 'transitionIn', transition);
    } else if (next) {
      put(next, 'transitionIn', transition);
      put(clip, 'transitionOut', null);
    } else {
      put(clip, 'transitionOut', transition);
    }
  }
  return changed;
}

type EdgeField = 'transitionIn' | 'transitionOut';

/** True when that is a change. */
export function putTransition(clip: Clip, field: EdgeField, value: Transition | null): boolean {
  if (sameTransition(clip[field] ?? null, value)) return false;
  setClipField(clip, field, value && { ...value });
  return true;
}

function sameTransition(a: Transition | null, b: Transition | null): boolean {
  if (!a || !b) return a === b;
  const near = (x: number, y: number) => Math.abs(x - y) <= 1e-6;
  return a.kind === b.kind && near(a.durationSec, b.durationSec) && near(a.lead ?? 0.5, b.lead ?? 0.5);
}
