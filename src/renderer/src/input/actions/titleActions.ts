/*
 * Both actions call `newTitle` on the store and differ only in its flag.
 */
import { newTitle } from '../../state/titleCommands';
import type { Actions } from './dispatcher';

export const titleActions: Actions = {
  'title.new': ({ store }) => newTitle(store, false),
  'title.newCard': ({ store }) => newTitle(store, true),
};
