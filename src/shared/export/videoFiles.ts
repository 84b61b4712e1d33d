import { srtNameFor } from '../captions/fileNames';
import { nextFreePath } from '../numberedPath';
import { publishPaths } from '../publish/publishPaths';

/**
 * A video with its captions and its publishing texts: they share a name, so all of them must be free. Captions of any
 * language count as English ones.
 */
function videoRelatedPaths(videoPath: string): string[] {
  return [videoPath, srtNameFor(videoPath), ...Object.values(publishPaths(videoPath))];
}

export function nextFreeVideoPath(videoPath: string, exists: (path: string) => boolean): string {
  return nextFreePath(videoPath, exists, videoRelatedPaths);
}
