// Setting something of clips at the playhead, by a ruler, by their edges or by a press.

import { findClips } from '#shared/project/clips';
import type { Project } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';

/** Sets these clips as they are at a time; true when that is a change. */
export type ClipEdit = (
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
) => boolean;

/** A move of a drag; `what` names what it sets. */
export function previewClipEdit(
  store: ProjectStore,
  clipIds: readonly string[],
  what: string,
  edit: ClipEdit,
): void {
  store.gesture.drag(
    `${what} of ${clipIds.join()}`,
    () => ({ records: findClips(store.project, clipIds) }),
    ({ records }) => {
      edit(store.project, clipIds, store.playheadSec, store.markEps());
      return new Set(records.map(({ trackId }) => trackId));
    },
  );
}

/** Ends the drag, or makes an edit that needed none. True when an undo step is left of it. */
export function commitClipEdit(
  store: ProjectStore,
  clipIds: readonly string[],
  what: string,
  edit: ClipEdit,
): boolean {
  previewClipEdit(store, clipIds, what, edit);
  return store.gesture.end();
}
