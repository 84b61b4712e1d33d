import type { Transition } from '#shared/types/project';
import type { ProjectStore } from '../projectStore';
import { setEdgeTransition } from './edgeTransition';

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
