import { plural } from '#shared/words';
import type { EditedTimeline } from '../../editContext';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { deletableClipIds } from './deleteClips';

export const GAP_STAYS = 'The gap stays: the sound or picture of what follows has no room to come along.';

/** For how long the doomed clips show red before they go. */
const HOLD_FRAMES = 2;

/** Ends the warning that is being shown, and deletes. */
let deleteNow: (() => void) | null = null;

/** Whatever is asked for next finds the clips gone that still show their red warning. */
export function finishDelete(): void {
  deleteNow?.();
}

/** Deletes the selected clips after a short red warning; a further press meanwhile does nothing. */
export async function requestDeleteClips(
  store: ProjectStore,
  timeline: EditedTimeline,
  ripple: boolean,
): Promise<void> {
  if (deleteNow) return;
  const { feedback } = ports;
  if (ripple && store.selectedClipIds.length === 0) {
    const top = store.topClipAt(store.playheadSec);
    if (top) store.selectClip(top.id);
  }
  const doomed = deletableClipIds(store.project, store.selectedClipIds);
  if (doomed.length === 0) {
    if (ripple) {
      const message = 'Ripple delete: nothing selected and no clip under the playhead.';
      feedback.refuse(feedback.uiEl('rippleDelete'), message);
    } else {
      feedback.refuse(feedback.uiEl('delete'), 'Delete: no clip is selected. Click a clip first.');
    }
    return;
  }

  const { opened } = store;
  const end = () => {
    if (deleteNow !== end) return;
    deleteNow = null;
    timeline.danger.stop();
    if (!opened.isClosed) deleteDoomed(store, timeline, doomed, ripple);
  };
  deleteNow = end;
  timeline.danger.mark(doomed);
  await ports.nextFrame();
  await ports.wait((HOLD_FRAMES * 1000) / store.project.canvas.fps);
  end();
}

function deleteDoomed(
  store: ProjectStore,
  timeline: EditedTimeline,
  doomed: readonly string[],
  ripple: boolean,
): void {
  const { feedback } = ports;
  let closed = '.';
  const isDeleted = store.deleteClipIds(doomed, ripple, (playheadMovedSec, gapStays) => {
    if (playheadMovedSec !== 0) timeline.shiftView(playheadMovedSec);
    closed = gapStays ? `. ${GAP_STAYS}` : ' and closed the gap.';
  });
  if (!isDeleted) return;
  feedback.complete(null, null, 'settle');
  feedback.status(`Deleted ${plural(doomed.length, 'clip')}${closed}`);
}
