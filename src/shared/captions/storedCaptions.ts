import type { CaptionCue } from '../types/captions';
import type { Project } from '../types/project';

/** The lists in which an edit keeps its lines: its own, and those of the media that speak them. */
export function storedCaptions({ captions = [], assets }: Project): CaptionCue[][] {
  return [captions, ...assets.flatMap((asset) => (asset.captions ? [asset.captions] : []))];
}
