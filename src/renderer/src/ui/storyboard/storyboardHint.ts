import type { StoryboardDoc } from '#shared/types/storyboard';

/** The line that a new page carries until its user changes or erases it. */
export const STORYBOARD_HINT = 'Double click me to edit';

export function hasHint(doc: StoryboardDoc | undefined): boolean {
  return doc?.texts.some(({ text }) => text.trim() === STORYBOARD_HINT) ?? false;
}
