import { resetOnLoad } from '../state/loadResets';

/** The one clip that shows what its key leaves of it, as white on black. */
let shownClipId: string | null = null;

resetOnLoad(() => showMatteFor(null));

/** Null for none. The caller has the preview drawn anew. */
export function showMatteFor(clipId: string | null): void {
  shownClipId = clipId;
}

export function matteClip(): string | null {
  return shownClipId;
}
