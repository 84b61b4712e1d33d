// What the preview shows, for those who read pictures from it.

/** An element that plays or shows a file: always the picture as shot. */
export type PreviewMedia = HTMLVideoElement | HTMLImageElement | HTMLCanvasElement;

const media = new Map<string, PreviewMedia>();
let frame: HTMLElement | null = null;

/** With null the clip has no element any more. */
export function setPreviewMedia(clipId: string, element: PreviewMedia | null): void {
  if (element) media.set(clipId, element);
  else media.delete(clipId);
}

/** The element of a clip that is on screen. */
export function previewMedia(clipId: string): PreviewMedia | null {
  return media.get(clipId) ?? null;
}

export function setPreviewFrame(element: HTMLElement): void {
  frame = element;
}

/** The canvas on screen. */
export function previewFrame(): HTMLElement | null {
  return frame;
}
