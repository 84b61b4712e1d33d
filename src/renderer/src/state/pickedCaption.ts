import type { CaptionCue } from '#shared/types/captions';
import type { Project } from '#shared/types/project';

// The one caption line that is picked on the timeline: outlined there, and what Delete removes. It belongs to the
// window, not to the project.

/** A media file's own cue: its line may stand in several places. */
let picked: CaptionCue | null = null;

export function pickCaption(source: CaptionCue | null): void {
  picked = source;
}

/** Null once no file holds the line any more. */
export function pickedCaption({ assets }: Project): CaptionCue | null {
  const source = picked;
  return source && assets.some(({ captions }) => captions?.includes(source)) ? source : null;
}
