import { existsSync } from 'node:fs';
import { nextFreeVideoPath } from '#shared/export/videoFiles';
import { nextFreePath } from '#shared/numberedPath';

export function freeVideoPath(path: string): string {
  return nextFreeVideoPath(path, existsSync);
}

export function freeFilePath(path: string): string {
  return nextFreePath(path, existsSync);
}
