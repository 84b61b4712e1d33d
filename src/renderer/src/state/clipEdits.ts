// Setting something of clips at the playhead, by a ruler, by their edges or by a press.

import { findClips } from '#shared/project/clips';
import type { Clip, Project } from '#shared/types/project';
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
    const clips = findClips(project, clipIds);
    const before = JSON.stringify(clips);
    const found = new Map(store.gesture.found(() => copyOf(clips)).map((clip) => [clip.id, clip]));
    for (const clip of clips) putBack(clip, found.get(clip.id) as Clip);
    edit(project, clipIds, playheadSec, store.markEps());
    return JSON.stringify(clips) !== before && new Set(clips.map(({ trackId }) => trackId));
  });
}

/** The record itself stays: the store's index holds it. */
function putBack(clip: Clip, was: Clip): void {
  for (const field of Object.keys(clip)) delete clip[field as keyof Clip];
  Object.assign(clip, copyOf(was));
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
