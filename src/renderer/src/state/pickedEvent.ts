import { findClip } from '#shared/project/clips';
import type { Project } from '#shared/types/project';

// The one clip event that is picked on the timeline: drawn lit there, and what Delete removes. It belongs to the
// window, not to the project.

export interface PickedEvent {
  clipId: string;
  eventId: string;
}

let picked: PickedEvent | null = null;

export function pickEvent(next: PickedEvent | null): void {
  picked = next;
}

/** Null once its clip or the event itself is gone. */
export function pickedEvent(project: Project): PickedEvent | null {
  if (!picked) return null;
  const { clipId, eventId } = picked;
  return findClip(project, clipId)?.events.some(({ id }) => id === eventId) ? picked : null;
}
