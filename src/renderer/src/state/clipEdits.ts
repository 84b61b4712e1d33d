// Setting something of clips at the playhead, by a ruler, by their edges or by a press.

import { findClips } from '#shared/project/clips';
import type { Project } from '#shared/types/project';
import { copyOf } from './copyOf';
import type { ProjectStore } from './projectStore';

/** Sets these clips as they are at a time; true when that is a change. */
export type ClipEdit = (
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
) => boolean;

/**
 * A move of a drag; `what` names what it sets. It begins with the clips as the drag found them, so that a drag that
 * ends where it began leaves nothing behind.
 */
export function previewClipEdit(
  store: ProjectStore,
  clipIds: readonly string[],
  what: string,
  edit: ClipEdit,
): void {
  store.gesture.edit(`${what} of ${clipIds.join()}`, () => {
    const { project, playheadSec } = store;
    const before = findClips(project, clipIds);
    const found = copyOf(store.gesture.found(() => copyOf(before)));
    const fresh = new Map(found.map((clip) => [clip.id, clip]));
    project.clips = project.clips.map((clip) => fresh.get(clip.id) ?? clip);
    edit(project, clipIds, playheadSec, store.markEps());
    const after = findClips(project, clipIds);
    return JSON.stringify(after) !== JSON.stringify(before) && new Set(after.map(({ trackId }) => trackId));
  });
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
