/*
 * Copies the frame under the playhead to the clipboard and reports the outcome on the control
 * registered as copyFrame.
 */
import type { PlaybackControls } from '../state/editContext';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { snapshotFrame } from './frameSnapshot';

let isCopying = false;

export async function copyFrameToClipboard(store: ProjectStore, clock: PlaybackControls): Promise<void> {
  const { feedback } = ports;
  const key = feedback.uiEl('copyFrame');
  const refuse = (why: string) => feedback.refuse(key, `Copy Frame: ${why}`);
  if (isCopying) {
    refuse('still copying the last one.');
    return;
  }
  // Set before the first await, so a second press cannot get past the check above.
  isCopying = true;
  try {
    // Pausing comes first because snapshotFrame reads the playhead when it is called.
    clock.pause();
    const { width, height } = store.project.canvas;
    const shot = await snapshotFrame(store);
    if (!shot.ok) {
      refuse(shot.why);
    } else if (!(await ports.main.copyPictureToClipboard(shot.pngBase64))) {
      refuse('the picture could not be read back.');
    } else {
      feedback.complete(key, 'fw-pop', 'confirm');
      feedback.status(`Frame copied to the clipboard (${width} x ${height}). Paste it into any app.`);
    }
  } catch (error) {
    refuse(`the clipboard would not take it (${error}).`);
  } finally {
    // Runs after a refusal or an error too; otherwise every later copy would be refused.
    isCopying = false;
  }
}
