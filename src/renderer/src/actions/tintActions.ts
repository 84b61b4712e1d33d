/*
 * Passes the tint commands to the store operations behind them; two also hand over a control,
 * looked up at each call rather than once at load.
 */
import type { Actions } from '../input/dispatcher';
import {
  addTintEventAction,
  insertTintTrackAction,
  toggleTintAction,
} from '../state/ops/picture/tintTrackCommands';
import { ports } from '../state/ports';

export const tintActions: Actions = {
  'tint.addTrack': ({ store }) => insertTintTrackAction(store),
  'tint.addEvent': ({ store }) => addTintEventAction(store, ports.feedback.uiEl('eventAddAny')),
  'tint.toggle': ({ store }) => toggleTintAction(store, ports.feedback.uiEl('tintOn')),
};
