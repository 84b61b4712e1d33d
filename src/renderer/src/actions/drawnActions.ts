/*
 * Builds one action for each drawn kind from the shared tables, so a kind listed there needs no
 * code here. The action makes sure that the kind has its picture file, then adds the clip at the
 * playhead and shows it.
 */
import { DRAWN_KINDS, DRAWN_RULES, type DrawnAction } from '#shared/drawn/drawnKinds';
import type { DrawnKind } from '#shared/types/drawn';
import { entryPicture } from '../drawn/entryPictures';
import type { ActionContext, ActionHandler } from '../input/dispatcher';
import { logError } from '../state/log';
import { addDrawn, drawnEntry } from '../state/ops/drawn/add';
import { ports } from '../state/ports';
import { DRAWN_VIEWS } from '../ui/drawn/drawnViews';

/** Each kind's own action makes a clip of it. */
export const drawnActions = Object.fromEntries(
  DRAWN_KINDS.map((kind) => [
    DRAWN_RULES[kind].entry.action,
    (context: ActionContext) => makeDrawn(context, kind),
  ]),
) as Readonly<Record<DrawnAction, ActionHandler>>;

async function makeDrawn({ store, timeline }: ActionContext, kind: DrawnKind): Promise<void> {
  const { feedback, main } = ports;
  const { keyName, panelName, made } = DRAWN_VIEWS[kind];
  const control = feedback.uiEl(keyName) ?? feedback.uiEl('mediaBin');
  const { opened } = store;
  let path: string | null = null;
  try {
    // Only the first clip of a kind writes a picture; with an entry in the project already, the
    // path stays null.
    if (!drawnEntry(store.project, kind)) path = await main.writeTitle(await entryPicture(kind));
  } catch (error) {
    const { name } = DRAWN_RULES[kind].entry;
    logError(`${name}: could not write its bin picture`, error);
    feedback.refuse(control, `${name}: could not write its picture file.`);
    return;
  }
  // The project may have been closed while the picture was drawn and written, so this is asked
  // after the wait and before any change.
  if (opened.isClosed) return;
  addDrawn(store, kind, path, store.playheadSec);
  timeline.revealSelection();
  feedback.complete(feedback.uiEl(panelName) ?? control, 'fw-drop');
  feedback.status(made);
}
