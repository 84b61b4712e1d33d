/*
 * Handles the commands for making, opening and saving projects and for bringing in media. The work
 * is done by the functions that get the store; only saving adds feedback of its own here.
 */
import type { ActionContext, Actions } from '../input/dispatcher';
import { importMedia } from '../project/importFiles';
import { newProject, openProject, saveProject } from '../project/projectLife';
import { ports } from '../state/ports';
import { toggleMediaBinNarrow } from '../state/viewSwitches';
import { openSequenceDialog } from '../ui/imageSequence/sequenceDialog';

export const projectActions: Actions = {
  'project.new': ({ store, clock }) => {
    // Playback stops before newProject begins, and nothing here starts it again afterwards.
    clock.pause();
    return newProject(store);
  },
  'project.open': ({ store }) => openProject(store),
  'project.save': (context) => save(context, false),
  'project.saveAs': (context) => save(context, true),
  'media.import': ({ store }) => importMedia(store),
  'media.importSequence': ({ store }) => openSequenceDialog(store),
  'media.toggleNarrow': ({ store }) => toggleMediaBinNarrow(store),
};

async function save({ store }: ActionContext, saveAs: boolean): Promise<void> {
  // A false answer ends the command without a word from here. The path is read only after the
  // wait, since saving under another name can change it.
  if (!(await saveProject(store, saveAs))) return;
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('save'), 'fw-pop', 'confirm');
  feedback.status(`Saved to ${store.projectPath}`);
}
