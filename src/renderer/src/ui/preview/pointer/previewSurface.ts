/** What the pointer edits need of the preview. */
export interface PreviewSurface {
  /** The area around the frame. */
  readonly stage: HTMLElement;
  /** The canvas on screen. */
  readonly frame: HTMLElement;
  /** Layout pixels for each canvas pixel. */
  readonly displayScale: number;
}
