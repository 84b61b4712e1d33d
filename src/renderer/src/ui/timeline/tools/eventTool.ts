/*
 * Turns a press on a clip's event into a drag. The press itself picks the event and puts its
 * description into the status; the returned tool then passes each move on to slideEvent or
 * stretchEvent. Clip and event are held by id and looked up anew in the store for every move and
 * description.
 */
import { eventEndSec, findClip } from '#shared/project/clips';
import { formatTimecode, shortNumber } from '#shared/words';
import { status } from '../../../faywick/fw';
import { slideEvent, stretchEvent } from '../../../state/ops/events/commands';
import { findEvent } from '../../../state/ops/events/edits';
import type { ProjectStore } from '../../../state/projectStore';
import { expandLinked } from '../../../state/selection';
import { timeUnder } from '../layout';
import type { TimelineTool, ToolStarter } from './tool';

/** On the band of a clip's event: picks the event. A drag slides it by its body or moves one of its ends. */
export const startEventDrag: ToolStarter = ({ timeline, hit, sec: pressSec }) => {
  if (hit.zone !== 'clipEvent') return null;
  const { store, viewport } = timeline;
  const { event, part } = hit;
  const clipId = hit.clip.id;
  // Seconds within the clip, not on the timeline. A drag by the body moves the event's start.
  const fromSec = part === 'end' ? eventEndSec(event) : event.atSec;
  const { project, selectedClipIds } = store;
  // A clip that is already selected keeps the whole selection; any other replaces it, along with
  // its partners.
  store.changeView({
    selectedClipIds: selectedClipIds.includes(clipId) ? selectedClipIds : expandLinked(project, [clipId]),
    picked: { kind: 'event', clipId, eventId: event.id },
  });
  status(describeEvent(store, clipId, event.id));
  return {
    edits: true,
    cursor: part === 'body' ? 'grabbing' : 'ew-resize',
    threshold: 'x',
    onMove(x) {
      const clip = findClip(store.project, clipId);
      if (!clip) return;
      const startSec = clip.timelineStartSec;
      // Keeps the pointer as far from the moved point as at the press. Clip at 10 s, event at 2 s,
      // pressed at 12.5 s, now at 13 s: 10 + 2 + 13 - 12.5 = 12.5. Snapping works in timeline
      // time, so the clip's start comes off only afterwards, leaving 2.5.
      const pointerSec = startSec + fromSec + timeUnder(x, viewport) - pressSec;
      const toSec = store.snapToFrame(pointerSec) - startSec;
      if (part === 'body') slideEvent(store, clipId, event.id, toSec);
      else stretchEvent(store, clipId, event.id, part, toSec);
    },
    onUp() {
      const description = describeEvent(store, clipId, event.id);
      if (description) status(description);
    },
  } satisfies TimelineTool;
};

/** Nothing once the event is gone. */
function describeEvent(store: ProjectStore, clipId: string, eventId: string): string {
  const clip = findClip(store.project, clipId);
  const event = clip && findEvent(clip, eventId);
  if (!event) return '';
  const at = formatTimecode(clip.timelineStartSec + event.atSec, store.project.canvas.fps);
  const placement = `scale ${Math.round(event.scale * 100)}%, position ${Math.round(event.x)}, ${Math.round(event.y)}`;
  return (
    `Event at ${at}, ${shortNumber(event.durSec)} s: ${placement}. ` +
    'Drag to slide it, drag an end to change its length, Delete to remove it.'
  );
}
