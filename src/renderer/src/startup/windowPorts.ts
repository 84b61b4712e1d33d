import { storage } from '../bridge';
import { feedback } from '../faywick/feedback';
import { installPorts } from '../state/ports';

/** Joins the editing state to this window: its feedback, its main process, its storage and its time. */
export function installWindowPorts(): void {
  installPorts({
    feedback,
    main: velloc,
    storage,
    wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
    nextFrame: () => new Promise((resolve) => requestAnimationFrame(resolve)),
  });
}
