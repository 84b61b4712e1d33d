// Publishing a video to YouTube: the account, what is sent, and how it goes.

export interface YouTubeState {
  clientLoaded: boolean;
  signedIn: boolean;
  /** Google has ended the sign-in to the channel; only a new one helps. */
  isEnded: boolean;
  /** Empty when not signed in, unless the sign-in has ended. */
  channelTitle: string;
  /** False when the secrets are not sealed on disk, or are held for this run only. */
  encrypted: boolean;
}

/** What lies beside a video for publishing it. */
export interface PublishFiles {
  description: string;
  /** Title ideas. */
  hooks: string[];
  tags: string[];
  captionsPath: string | null;
}

export interface PublishJob {
  videoPath: string;
  /** At most TITLE_MAX characters. */
  title: string;
  /** At most DESCRIPTION_MAX_BYTES. */
  description: string;
  tags: string[];
  categoryId: string;
  madeForKids: boolean;
  /** Null lets YouTube pick a frame. */
  thumbnailPath: string | null;
  /** An SRT file; null for no captions. */
  captionsPath: string | null;
  /** A language code; empty without captions. */
  captionsLanguage: string;
}

/** Unicode code points. */
export const TITLE_MAX = 100;

/** Counted in UTF-8. */
export const DESCRIPTION_MAX_BYTES = 5000;

/** Counted as `countTags` does. */
export const TAGS_MAX = 500;

/** The category of every upload: People & Blogs. */
export const YOUTUBE_CATEGORY_PEOPLE_BLOGS = '22';

export type PublishPhase = 'video' | 'captions' | 'processing' | 'thumbnail';

export interface PublishProgress {
  phase: PublishPhase;
  /** How much of the whole job is done, 0 to 1. */
  fraction: number;
  /** What YouTube has of the video file; 0, as is `totalBytes`, until the first part has arrived. */
  sentBytes: number;
  totalBytes: number;
  elapsedSec: number;
}

export interface PublishOutcome {
  status: 'done' | 'canceled' | 'failed';
  /** Set once the video is up, also when the job was cancelled after that. */
  videoId: string | null;
  /** The video's edit page. */
  studioUrl: string | null;
  /** Sentences on what was skipped or failed after the upload. */
  notes: string[];
  /** The reason, only when failed. */
  message?: string;
}

export function notUploaded(status: 'canceled' | 'failed', message?: string): PublishOutcome {
  return { status, videoId: null, studioUrl: null, notes: [], ...(message !== undefined && { message }) };
}
