import { fileNameOf, folderOf, joinPath, splitExt } from '#shared/paths';
import { resetOnLoad } from '../../state/loadResets';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';

// Which video the next export writes, and where everything else that is made from the edit goes: beside its
// video. Another project starts without either.

const FOLDER_KEY = 'velloc.exportFolder';

/** Always a free name: it moves on after each export. */
let current: string | null = null;
let lastWritten: string | null = null;

resetOnLoad(() => {
  current = null;
  lastWritten = null;
});

export function currentDestination(): string | null {
  return current;
}

/** The video that other files of the edit go beside. */
export function relatedVideo(): string | null {
  return lastWritten ?? current;
}

export function noteWritten(path: string, nextPath: string): void {
  lastWritten = path;
  current = nextPath;
}

/** Asks for the video file; null when that was cancelled or another project was opened meanwhile. */
export async function pickDestination(store: ProjectStore): Promise<string | null> {
  const { opened } = store;
  const stem = projectStem(store);
  const folder = folderOf(current ?? '') || ports.storage.getItem(FOLDER_KEY) || folderOf(stem);
  const name = fileNameOf(current ?? `${stem}.mp4`);
  const picked = await ports.main.pickExportPath(joinPath(folder, name));
  const free = picked && (await ports.main.nextExportPath(picked));
  if (!free || opened.isClosed) return null;
  current = free;
  lastWritten = null;
  ports.storage.setItem(FOLDER_KEY, folderOf(free));
  return free;
}

/** A path without an ending: the edit's video, else its project file, else a bare name. */
export function outputStem(store: ProjectStore): string {
  const video = relatedVideo();
  return video === null ? projectStem(store) : splitExt(video).base;
}

function projectStem({ project, projectPath }: ProjectStore): string {
  return (
    projectPath?.replace(/(\.velloc)?\.json$/i, '') ??
    (project.name || 'Untitled').replace(/[<>:"/\\|?*]/g, '_')
  );
}
