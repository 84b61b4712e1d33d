import type { Clip } from '#shared/types/project';

/** What the pointer edits need of the preview. */
export interface PreviewSurface {
  /** The area around the frame. */
  readonly stage: HTMLElement;
  /** The canvas on screen. */
  readonly frame: HTMLElement;
  /** Layout pixels for each canvas pixel. */
  readonly displayScale: number;
  /** The time whose place and look a clip has at the playhead. */
  readonly lookSecOf: (clip: Clip) => number;
}
