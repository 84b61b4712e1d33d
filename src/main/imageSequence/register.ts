/*
 * Connects the page's calls about picture sequences to the folder dialog, the scan and the render,
 * whose progress goes back through the caller's own push. Cancelling names no job, since one
 * render at most is under way.
 */
import { finishBeforeEnd } from '../closing';
import type { Program } from '../program';
import { cancelSequence, renderSequence } from './renderSequence';
import { scanSequenceFolder } from './scanFolder';

export function registerImageSequenceIpc({ bridge, desktop }: Program): void {
  bridge.install({
    sequencePickFolder: ({ window }, startFolder) =>
      desktop.dialogs.pickFolder(
        { title: 'Folder of Pictures', ...(startFolder && { startPath: startFolder }) },
        window,
      ),
    sequenceScan: (_caller, folder) => scanSequenceFolder(folder),
    sequenceRender: ({ push }, job) =>
      finishBeforeEnd(renderSequence(job, (progress) => push('onSequenceProgress', progress))),
    sequenceCancel: () => cancelSequence(),
  });
}
