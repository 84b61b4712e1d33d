import type { CaptionsProgress } from '#shared/types/captions';

/** Captions that are being made at present: for one file at a time. */
export interface CaptionJobState extends CaptionsProgress {
  readonly assetId: string;
}

let running: CaptionJobState | null = null;

export function captionJob(): CaptionJobState | null {
  return running;
}

/** Whoever sets it notifies the store, which is how the media bin hears of it. */
export function setCaptionJob(job: CaptionJobState | null): void {
  running = job;
}
