import type { Actions } from '../input/dispatcher';
import { newTitle } from '../state/titleCommands';

export const titleActions: Actions = {
  'title.new': ({ store }) => newTitle(store, false),
  'title.newCard': ({ store }) => newTitle(store, true),
};
