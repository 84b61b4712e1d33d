import { renderFrameCanvas } from '../frames/frameSnapshot';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import type { GhostMask } from '../state/view';
import { findOutline } from './findOutline';
import { frameZoomAt } from './frameZoom';

let isMaking = false;

/** Holds the frame under the playhead as an outline over the preview, or lets go of the one that is held. */
export async function toggleGhost(store: ProjectStore): Promise<void> {
  if (isMaking) {
    // The key that was pressed has lit up or gone out already.
    store.notifyWindow();
    return;
  }
  if (store.view.ghost) {
    store.changeView({ ghost: null });
    answer('Ghost removed.');
    return;
  }
  isMaking = true;
  const { opened } = store;
  try {
    const { playheadSec: atSec } = store;
    const mask = await outlineAt(store, atSec);
    if (opened.isClosed) return;
    store.changeView({ ghost: { atSec, mask } });
    answer(
      mask.data.includes(1)
        ? 'Ghost down: its outline stays on the preview. The playhead snaps to it; Shift+F flags from it; G again ' +
            'removes it.'
        : 'Ghost down, but this frame has no hard shapes to outline. G again removes it.',
    );
  } catch (error) {
    if (!opened.isClosed) ports.feedback.refuse(null, `Ghost: ${(error as Error).message}`);
  } finally {
    isMaking = false;
    store.notifyWindow();
  }
}

async function outlineAt(store: ProjectStore, sec: number): Promise<GhostMask> {
  const zoom = frameZoomAt(store.index(), sec);
  const frame = await renderFrameCanvas(store, sec);
  if (!frame.ok) throw new Error(frame.why);
  return await findOutline(frame.canvas.transferToImageBitmap(), zoom);
}

function answer(words: string): void {
  ports.feedback.complete();
  ports.feedback.status(words);
}
