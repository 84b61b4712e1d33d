import { storage } from '../bridge';
import { feedback } from '../faywick/feedback';
import { installPorts } from '../state/ports';
import { titleToPng } from '../titles/drawTitle';
import { titleLayoutFor } from '../titles/titleFont';
import { renderStoryboard } from '../ui/storyboard/drawStoryboard';

/** Joins the editing state to this window: its feedback, its main process, its storage and its time. */
export function installWindowPorts(): void {
  installPorts({
    feedback,
    main: velloc,
    pictures: { title: titleToPng, titleSize: titleLayoutFor, storyboard: renderStoryboard },
    storage,
    wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
    nextFrame: () => new Promise((resolve) => requestAnimationFrame(resolve)),
  });
}
