import { existsSync } from 'node:fs';
import { nextFreePath } from '#shared/export/numberedPath';
import { nextFreeVideoPath } from '#shared/export/videoFiles';
import type { ExportSettings } from '#shared/types/exportJob';

export function freeVideoPath(path: string): string {
  return nextFreeVideoPath(path, existsSync);
}

export function freeFilePath(path: string): string {
  return nextFreePath(path, existsSync);
}

/** Where an export goes: a video must not share its name with the texts of another one. */
export function freeTarget({ outputPath, audioOnly, pngFrames }: ExportSettings): string {
  return audioOnly || pngFrames ? freeFilePath(outputPath) : freeVideoPath(outputPath);
}
