import type { CaptureState } from '../types/capture';

/** What the main process asks of the hidden page that records a screen, under this global name. */
export const SCREEN_RECORDER = 'screenRecorder';

export interface ScreenRecorder {
  /** Answers the first frame as a small picture, a data URL; fails when no screen is given. */
  open(limitMs: number): Promise<string>;
  start(startAtMs: number): Promise<void>;
  state(): CaptureState;
  /** Answers when all that was recorded has been written. */
  stop(): Promise<void>;
}

/** The page's one call: the next piece of the recording. */
export const WRITE_CALL = 'write';
