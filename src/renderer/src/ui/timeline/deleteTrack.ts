/*
 * Deletes a track at once if it is empty, and otherwise only after a red flash and a question.
 * Because the project can change during both waits, the track is looked up again after each one,
 * and a track that has gone ends the request quietly.
 */
import { plural } from '#shared/words';
import { complete, status } from '../../faywick/fw';
import { ask } from '../../project/ask';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { DANGER_FLASH_MS } from './drawing/danger';
import type { TimelineView } from './timelineView';

/**
 * Shared by all calls, so a request for another track is also ignored while one is waiting.
 */
let isPending = false;

/** Deletes a track. When it has clips they pulse red first, and the user is asked; a further press waits for that. */
export async function requestDeleteTrack(
  store: ProjectStore,
  timeline: Pick<TimelineView, 'danger' | 'revealTrackContent'>,
  trackId: string,
): Promise<void> {
  if (isPending || !store.getTrack(trackId)) return;
  // Taken before the first wait, so that it still stands for the project in which the key was
  // pressed.
  const { opened } = store;
  // Another project may have a track with this id.
  const track = () => (!opened.isClosed ? store.getTrack(trackId) : undefined);
  if (store.clipsOnTrack(trackId).length > 0) {
    isPending = true;
    timeline.revealTrackContent(trackId);
    timeline.danger.start(trackId);
    try {
      await ports.wait(DANGER_FLASH_MS);
      const name = track()?.name;
      // Clips are counted after the flash, so the question names the number there is by then.
      if (name === undefined || !(await confirmed(name, store.clipsOnTrack(trackId).length))) return;
    } finally {
      // Runs on refusal and on errors too; otherwise no later request would get past the first
      // check.
      isPending = false;
      timeline.danger.stop();
    }
  }
  const name = track()?.name;
  if (name === undefined) return;
  store.deleteTrack(trackId);
  complete(null, null, 'settle');
  status(`Deleted ${name}. Undo brings it back.`);
}

async function confirmed(name: string, clipCount: number): Promise<boolean> {
  const answer = await ask({
    icon: 'track-delete',
    question: `Delete ${name}\nand its ${plural(clipCount, 'clip')}?`,
    info: 'The track and everything on it, marked in red, leave the timeline. Undo brings them back.',
    destructiveLabel: 'Delete Track',
  });
  return answer === 'destructive';
}
