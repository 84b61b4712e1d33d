import { findClips } from '#shared/project/clips';
import { uiEl } from '../faywick/uiRegistry';
import type { Actions } from '../input/dispatcher';
import type { ProjectStore } from '../state/projectStore';
import { newTitle } from '../state/titleCommands';

export const titleActions: Actions = {
  'title.new': ({ store }) => makeTitle(store, false),
  'title.newCard': ({ store }) => makeTitle(store, true),
};

/** Whoever makes a title types its words next: they would otherwise run hotkeys, and are to be seen. */
async function makeTitle(store: ProjectStore, isCard: boolean): Promise<void> {
  if (!(await newTitle(store, isCard))) return;
  const [card] = isCard ? findClips(store.project, store.selectedClipIds) : [];
  if (card) store.setPlayhead(card.timelineStartSec);
  const words = uiEl('inspectorTitle')?.querySelector('textarea');
  words?.focus();
  words?.select();
}
