import { entryPicture } from '../drawn/entryPictures';
import type { ActionContext, Actions } from '../input/dispatcher';
import { logError } from '../state/log';
import { addDrawn, DRAWN_ENTRIES, drawnEntry, type NewDrawn } from '../state/ops/addDrawn';
import { ports, type UiTarget } from '../state/ports';

export const drawnActions: Actions = {
  'highlight.new': (context) => makeDrawn(context, 'highlight'),
  'shape.newRect': (context) => makeDrawn(context, 'rect'),
};

const ANSWERS: Readonly<Record<NewDrawn, { key: UiTarget; panel: UiTarget; text: string }>> = {
  highlight: {
    key: 'highlightNew',
    panel: 'inspectorHighlight',
    text:
      'New highlight at the playhead. Drag it in the preview onto what it points at; drag the dashed edges to ' +
      'fit it. Pick Ring, Glow or Sweep in the Highlight panel.',
  },
  rect: {
    key: 'shapeNew',
    panel: 'inspectorShape',
    text:
      'New rectangle at the playhead, on the Shapes track. Drag it in the preview over what it hides; drag the ' +
      'dashed edges to size it. Add an Event (E) to move, grow or fade it.',
  },
};

async function makeDrawn({ store, timeline }: ActionContext, what: NewDrawn): Promise<void> {
  const { feedback, main } = ports;
  const { key, panel, text } = ANSWERS[what];
  const control = feedback.uiEl(key) ?? feedback.uiEl('mediaBin');
  const { opened } = store;
  let path: string | null = null;
  try {
    if (!drawnEntry(store.project, what)) path = await main.writeTitle(await entryPicture(what));
  } catch (error) {
    const { name } = DRAWN_ENTRIES[what];
    logError(`${name}: could not write its bin picture`, error);
    feedback.refuse(control, `${name}: could not write its picture file.`);
    return;
  }
  if (opened.isClosed) return;
  addDrawn(store, what, path, store.playheadSec);
  timeline.revealSelection();
  feedback.complete(feedback.uiEl(panel) ?? control, 'fw-drop');
  feedback.status(text);
}
