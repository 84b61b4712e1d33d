/*
 * Puts caption files into the project's bin and takes them out by id, each within a store edit.
 */
import { newId } from '#shared/ids';
import { fileNameOf } from '#shared/paths';
import type { CaptionCue, CaptionFile } from '#shared/types/captions';
import type { ProjectStore } from '../../projectStore';

/** The same file may be added again: it then stands in the bin twice. */
export function addCaptionFile(
  store: ProjectStore,
  path: string,
  cues: CaptionCue[],
  newUndoStep = true,
): CaptionFile {
  // Holds the caller's cue array itself, not a copy.
  const file: CaptionFile = { id: newId('srt'), path, name: fileNameOf(path), cues };
  store.edit(() => {
    store.project.captionFiles.push(file);
    return true;
  }, newUndoStep);
  return file;
}

export function removeCaptionFile(store: ProjectStore, fileId: string): boolean {
  return store.edit(() => {
    const { captionFiles } = store.project;
    const at = captionFiles.findIndex(({ id }) => id === fileId);
    // An unknown id gives -1, and `splice(-1, 1)` would take out the last file instead.
    if (at >= 0) captionFiles.splice(at, 1);
    return at >= 0;
  });
}
