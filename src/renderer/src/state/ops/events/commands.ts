// Adding, sliding, resizing and deleting a clip's events by key and by pointer.

import { clipContains, findClip } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import type { Project } from '#shared/types/project';
import { shortNumber } from '#shared/words';
import { appSetting } from '../../appSettingsStore';
import { type Control, ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { keepingEventFrames } from '../clips/eventFrames';
import { withLinked } from '../clips/links';
import { changePace } from '../time/changePace';
import { editTime, holdPlayheadAndMarks } from '../time/editTime';
import type { Retimed } from '../time/timeChange';
import { noteTimes } from '../time/timedThings';
import { type AddedEvent, addEvent, deleteEvent, moveEventTo, resizeEvent } from './edits';

/** When the clip that new events go on is not under the playhead, selects the top one that is. */
export function pickEventClipAtPlayhead(store: ProjectStore): void {
  const sec = store.snapToFrame(store.playheadSec);
  const target = store.eventTargetClip();
  if (target && clipContains(target, sec)) return;
  const top = store.topClipAt(sec);
  if (top) store.selectClip(top.id);
}

export function addEventAtPlayhead(store: ProjectStore): AddedEvent {
  pickEventClipAtPlayhead(store);
  const sec = store.snapToFrame(store.playheadSec);
  const clip = store.eventTargetClip();
  if (!clip || !clipContains(clip, sec)) {
    return { refused: 'no clip under the playhead. Move the playhead onto a clip first.' };
  }
  const { project } = store;
  const minDurSec = frameSec(project.canvas.fps);
  return editTime(
    store,
    () =>
      editEventsLinked(project, clip.id, () =>
        addEvent(project, clip.id, sec, appSetting('keyRampSec'), minDurSec, store.markEps()),
      ),
    (added) => 'event' in added,
  );
}

/**
 * Runs an edit of a clip's events. The events it does not touch stay on their frames, the linked partners follow,
 * and the later clips keep their distance. An edit that changes no event changes nothing else either.
 */
export function editEventsLinked<T>(project: Project, clipId: string, edit: () => T): Retimed<T> {
  const clip = findClip(project, clipId);
  return changePace(project, clip ? [withLinked(project, clip)] : [], () =>
    clip ? keepingEventFrames(clip, edit, 'edited') : edit(),
  );
}

/** One move of a drag, until `store.gesture` ends. What it pushes aside returns when it goes back. */
function dragEvent(store: ProjectStore, clipId: string, move: () => unknown): boolean {
  const { project, gesture } = store;
  const clip = findClip(project, clipId);
  if (!clip) return false;
  return gesture.drag(
    `events of ${clipId}`,
    () => ({
      records: withLinked(project, clip),
      putBack: noteTimes(project),
      follow: holdPlayheadAndMarks(store),
    }),
    ({ follow }) => {
      follow(editEventsLinked(project, clipId, move).time);
      return 'document';
    },
  );
}

export function slideEvent(store: ProjectStore, clipId: string, eventId: string, atSec: number): boolean {
  return dragEvent(store, clipId, () => moveEventTo(store.project, clipId, eventId, atSec));
}

export function stretchEvent(
  store: ProjectStore,
  clipId: string,
  eventId: string,
  edge: 'start' | 'end',
  toSec: number,
): boolean {
  const minDurSec = frameSec(store.project.canvas.fps);
  return dragEvent(store, clipId, () => resizeEvent(store.project, clipId, eventId, edge, toSec, minDurSec));
}

export function removeEvent(store: ProjectStore, clipId: string, eventId: string): boolean {
  const { project } = store;
  return editTime(
    store,
    () => editEventsLinked(project, clipId, () => deleteEvent(project, clipId, eventId)),
    (isRemoved) => isRemoved,
  );
}

export function addEventAction(
  store: ProjectStore,
  control: Control | null = ports.feedback.uiEl('eventAddAny'),
): boolean {
  const { feedback } = ports;
  const added = addEventAtPlayhead(store);
  if ('refused' in added) {
    feedback.refuse(control, `Event: ${added.refused}`);
    return false;
  }
  const clip = store.eventTargetClip();
  if (clip) store.changeView({ picked: { kind: 'event', clipId: clip.id, eventId: added.event.id } });
  feedback.complete(control, 'fw-pop');
  feedback.status(
    `Added an event (${shortNumber(added.event.durSec)} s; the Event Length setting is ` +
      `${appSetting('keyRampSec')} s). Scale or move the picture now and it changes over that time.`,
  );
  return true;
}

/** The toolbar's key. While the tint track is being edited it is handed what adds a tint event instead. */
export function addAnyEventAction(
  store: ProjectStore,
  addTintEvent: ((control: Control | null) => boolean) | null,
): boolean {
  const control = ports.feedback.uiEl('eventAddAny');
  return addTintEvent ? addTintEvent(control) : addEventAction(store, control);
}

/** Answers whether an event was picked, and so whether the Delete press is used up. */
export function deletePickedEvent(store: ProjectStore): boolean {
  const { picked } = store.view;
  if (picked?.kind !== 'event') return false;
  if (removeEvent(store, picked.clipId, picked.eventId)) {
    ports.feedback.complete(null, null, 'settle');
    ports.feedback.status('Removed the event. The settings before it now carry on.');
  }
  return true;
}
