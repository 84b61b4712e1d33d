/*
 * Maps project and media command ids to the functions that carry them out, passing on the store
 * from the action's context. Both save commands share one helper, which speaks up only on success.
 */
import type { ActionContext, Actions } from '../input/dispatcher';
import { toggleMediaBinNarrow } from '../state/mediaBinNarrow';
import { ports } from '../state/ports';
import { importMedia } from './importFiles';
import { newProject, openProject, saveProject } from './projectLife';

export const projectActions: Actions = {
  'project.new': ({ store, clock }) => {
    // Playback stops before newProject asks about unsaved changes, so it stays paused even when
    // the user cancels.
    clock.pause();
    return newProject(store);
  },
  'project.open': ({ store }) => openProject(store),
  'project.save': (context) => save(context, false),
  'project.saveAs': (context) => save(context, true),
  'media.import': ({ store }) => importMedia(store),
  'media.toggleNarrow': ({ store }) => toggleMediaBinNarrow(store),
};

async function save({ store }: ActionContext, saveAs: boolean): Promise<void> {
  if (!(await saveProject(store, saveAs))) return;
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('save'), 'fw-pop', 'confirm');
  // saveProject has set the path by now, so after Save As this names the new file.
  feedback.status(`Saved to ${store.projectPath}`);
}
