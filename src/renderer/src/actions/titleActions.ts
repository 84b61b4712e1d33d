import { findClips } from '#shared/project/clips';
import { uiEl } from '../faywick/uiRegistry';
import type { ActionContext, Actions } from '../input/dispatcher';
import { newTitle } from '../state/ops/drawn/titles';

export const titleActions: Actions = {
  'title.new': (context) => makeTitle(context, false),
  'title.newCard': (context) => makeTitle(context, true),
};

/** Whoever makes a title types its words next: they would otherwise run hotkeys, and are to be seen. */
async function makeTitle({ store, timeline }: ActionContext, isCard: boolean): Promise<void> {
  if (!(await newTitle(store, isCard))) return;
  const [card] = isCard ? findClips(store.project, store.selectedClipIds) : [];
  if (card) store.setPlayhead(card.timelineStartSec);
  timeline.revealSelection();
  const words = uiEl('inspectorTitle')?.querySelector('textarea');
  words?.focus();
  words?.select();
}
