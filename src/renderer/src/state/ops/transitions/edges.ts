import { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import { crossfadeSides, endTransition } from '#shared/transitions/transitions';
import type { Clip, Project, Transition } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { expandLinked } from '../../selection';
import { setClipField } from '../clips/fields';

/** The transition that shows on an edge of the clip; null is a cut. */
export function edgeTransition(
  project: Project,
  clip: Clip,
  edge: 'in' | 'out',
  index?: ClipIndex,
): Transition | null {
  return (edge === 'in' ? clip.transitionIn : endTransition(project, clip, index)?.transition) ?? null;
}

/** Timeline seconds at an edge of the clip that a transition there already takes. */
export function edgeInUse(project: Project, clip: Clip, edge: 'in' | 'out'): number {
  const transition = edgeTransition(project, clip, edge);
  if (!transition) return 0;
  const sides = crossfadeSides(transition, transition.durationSec);
  return edge === 'in' ? sides.after : sides.before;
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

/** Null is a cut. True when that is a change, which is one undo step. */
export function setTransitionForSelected(
  store: ProjectStore,
  edge: 'in' | 'out',
  transition: Transition | null,
): boolean {
  if (store.selectedClipIds.length === 0) return false;
  const { project, selectedClipIds } = store;
  return store.edit(() => setEdgeTransition(project, selectedClipIds, edge, transition, store.index()));
}
