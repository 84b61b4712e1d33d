import { formatTimecode, shortNumber } from '#shared/words';
import { currentEvent } from '../../state/ops/clips/eventValues';
import type { ProjectStore } from '../../state/projectStore';

/** What an edit at the playhead would change, in one sentence; nothing without a clip to edit. */
export function eventStateLine(store: ProjectStore): string {
  const clip = store.eventTargetClip();
  if (!clip) return '';
  if (clip.events.length === 0) return 'No events: edits change the whole clip.';
  const event = currentEvent(clip, store.playheadSec - clip.timelineStartSec, store.markEps());
  if (!event) return "Before the first event: edits change the clip's start.";
  const at = formatTimecode(clip.timelineStartSec + event.atSec, store.project.canvas.fps);
  const speed = event.speed === undefined ? '' : ` (speed to ${shortNumber(event.speed)}x)`;
  return `Edits change the event at ${at}${speed}.`;
}
