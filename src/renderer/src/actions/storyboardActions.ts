/*
 * Makes a new storyboard page with a centred hint on it, has it drawn as a PNG and written to a
 * file, and then adds it to the project and reveals it. Drawing and writing take time, so the
 * store is changed only once both have succeeded and the project from the start is still open.
 */
import { newId } from '#shared/ids';
import { emptyStoryboard } from '#shared/types/storyboard';
import type { ActionContext, Actions } from '../input/dispatcher';
import { showNewRow } from '../parts/mediaRows';
import { logError } from '../state/log';
import { addStoryboard } from '../state/ops/drawn/storyboards';
import { ports } from '../state/ports';
import { storyboardFont } from '../ui/storyboard/storyboardFont';
import { STORYBOARD_HINT } from '../ui/storyboard/storyboardHint';

const HINT_SIZE = 56;

export const storyboardActions: Actions = {
  'storyboard.new': newStoryboard,
};

async function newStoryboard({ store, timeline }: ActionContext): Promise<void> {
  const { feedback, main, pictures } = ports;
  // Held from before the waiting, so that the check afterwards asks about the project in which the
  // command was given.
  const { opened } = store;
  const { width, height } = store.project.canvas;
  // Centres the hint: on a canvas of 1920 by 1080, a hint 800 px wide starts at x = 560 and y =
  // 512.
  const x = (width - hintWidth()) / 2;
  const y = (height - HINT_SIZE) / 2;
  const hint = { id: newId('text'), x, y, text: STORYBOARD_HINT, color: '#ffffff', size: HINT_SIZE };
  const page = { ...emptyStoryboard(), texts: [hint] };
  let path: string;
  try {
    const { pngBase64 } = await pictures.storyboard(page, width, height);
    path = await main.writeStoryboard(pngBase64);
  } catch (error) {
    logError('Storyboard: could not write the page', error);
    feedback.refuse(feedback.uiEl('storyboardNew'), 'Storyboard: could not write its file.');
    return;
  }
  if (opened.isClosed) return;
  addStoryboard(store, page, { path, width, height });
  timeline.revealSelection();
  // Relies on addStoryboard putting its asset last in the list.
  feedback.complete(showNewRow(store.project.assets.at(-1)?.id), 'fw-pop');
  feedback.status(
    'New storyboard, in the media bin and at the end of the timeline. Double-click its clip to draw.',
  );
}

function hintWidth(): number {
  const ctx = new OffscreenCanvas(1, 1).getContext('2d');
  // Without a drawing context the width counts as 0, so the hint starts at the middle of the
  // canvas instead of being centred.
  if (!ctx) return 0;
  ctx.font = storyboardFont(HINT_SIZE);
  return ctx.measureText(STORYBOARD_HINT).width;
}
