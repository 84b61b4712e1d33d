// The texts written beside a video for publishing it.

export interface PublishTextRequest {
  videoPath: string;
  /** The edit's captions with their times; empty when it has none. */
  transcript: string;
  durationSec: number;
  /** The chapter list; missing when the markers do not make a valid one. */
  chapters?: string;
}

export interface PublishTextResult {
  /** "chapters" wrote the chapter list alone; "nokey" has no API key to ask with. */
  status: 'done' | 'chapters' | 'nokey' | 'failed';
  /** The files written: description, post, title ideas, tags. */
  paths: string[];
  /** The reason, for every status but "done". */
  message?: string;
  /** Added by the window: why the markers made no chapters. */
  chapterNote?: string;
}
