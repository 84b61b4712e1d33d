// Thumbnails made by the image model, the log of its requests, and the state of its API key.

export interface ThumbnailRequest {
  /** The edit's captions as SRT text. */
  srtText: string;
  /** Screenshots, the main one first, at most MAX_THUMBNAIL_SHOTS. */
  shotPaths: string[];
  aspect: ThumbnailAspect;
  /** The creator's direction; may be empty. */
  notes: string;
  outputPath: string;
}

export type ThumbnailAspect = '16:9' | '9:16';

export const MAX_THUMBNAIL_SHOTS = 10;

export interface ThumbnailResult {
  status: 'done' | 'canceled' | 'failed';
  /** The path written when done, otherwise the path asked for. */
  outputPath: string;
  elapsedSec: number;
  /** The model's own words when done, the reason when failed. */
  message?: string;
}

export interface ThumbnailLogEntry {
  /** Rises from 1 in each run of the program. */
  id: number;
  /** Milliseconds since 1970. */
  timeMs: number;
  level: 'info' | 'send' | 'reply' | 'ok' | 'error';
  /** One or more lines. */
  text: string;
}

/** What the window learns of the key: never the key itself. */
export interface ApiKeyState {
  saved: boolean;
  /** The key's last four characters; empty without a key. */
  last4: string;
  /** The image model's name. */
  model: string;
  /** False when the key is not sealed on disk, or is held for this run only. */
  encrypted: boolean;
}

export const DEFAULT_NANO_BANANA_MODEL = 'gemini-3.1-flash-image';
