// Turning a folder of pictures into a video.

export const SEQUENCE_FPS_MIN = 1;
export const SEQUENCE_FPS_MAX = 120;
export const SEQUENCE_FPS_DEFAULT = 24;

/** Endings, in lower case, of pictures that can be frames. */
export const SEQUENCE_EXTS = [
  'png',
  'jpg',
  'jpeg',
  'bmp',
  'tif',
  'tiff',
  'webp',
  'tga',
  'exr',
  'dpx',
] as const;

export interface SequenceJob {
  folder: string;
  fps: number;
  /** The video's name without its ending. */
  name: string;
}

interface ScannedFolder {
  /** As asked. */
  folder: string;
  /** The full paths of the frames, in name order. */
  files: string[];
  /** The one picture type that the frames have; empty when there are none. */
  ext: string;
  /** How many pictures of other types were left out. */
  skipped: number;
}

export type SequenceScan = ({ ok: true } & ScannedFolder) | ({ ok: false; why: string } & ScannedFolder);

export interface SequenceProgress {
  /** Frames written so far. */
  frame: number;
  /** Frames in all. */
  frames: number;
}

export type SequenceResult =
  { ok: true; path: string; frames: number } | { ok: false; why: string; cancelled?: true };
