import type { ExportSettings } from '../types/exportJob';

/** What is written of an edit. */
export interface ExportKind {
  readonly hasPicture: boolean;
  readonly hasSound: boolean;
  /** A file of its own for each picture. */
  readonly isFolder: boolean;
  /** Captions and other texts lie beside it, under its name. */
  readonly hasTexts: boolean;
}

const VIDEO: ExportKind = { hasPicture: true, hasSound: true, isFolder: false, hasTexts: true };
const SOUND: ExportKind = { hasPicture: false, hasSound: true, isFolder: false, hasTexts: false };
const FRAMES: ExportKind = { hasPicture: true, hasSound: false, isFolder: true, hasTexts: false };

export function exportKind({ audioOnly, pngFrames }: Pick<ExportSettings, 'audioOnly' | 'pngFrames'>) {
  if (pngFrames) return FRAMES;
  return audioOnly ? SOUND : VIDEO;
}
