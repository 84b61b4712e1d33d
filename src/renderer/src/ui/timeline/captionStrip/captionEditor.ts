/*
 * Opens a text field over a caption's tile and writes the kept words back to the store. A double
 * click is taken only when it hits a caption in the ruler zone; otherwise the answer is false, and
 * the next handler in the list gets its turn. The field hands its words to a callback that either
 * changes the line or removes it.
 */
import type { CaptionCue, TimelineCaptionRef } from '#shared/types/captions';
import { complete, status } from '../../../faywick/fw';
import { openInlineField } from '../../../parts/inlineField';
import { editCaptionText, removeCaption } from '../../../state/ops/captions/lines';
import type { ProjectStore } from '../../../state/projectStore';
import type { Click } from '../clicks';
import { TimelineLayout, timeToX } from '../layout';
import type { TimelineView } from '../timelineView';

const { headerWidth, rulerHeight } = TimelineLayout;
const MIN_EDITOR_W = 260;
const FROM_RIGHT = 4;

let dropOpenEditor: (() => void) | undefined;

export function editCaptionUnder({ view, hit }: Click): boolean {
  const caption = hit.zone === 'ruler' ? hit.caption : undefined;
  if (caption) openCaptionEditor(view, caption);
  return caption !== undefined;
}

/** Edits a line's words on its tile; without words the line goes. */
function openCaptionEditor(view: TimelineView, { cue, source }: TimelineCaptionRef): void {
  dropOpenEditor?.();
  const { element, store, viewport, width } = view;
  // The right-hand limit is applied last and wins. On a surface 1000 wide, a caption at x 900 gets
  // its field at 740, and the width below comes to 256.
  const left = Math.min(Math.max(headerWidth, timeToX(cue.startSec, viewport)), width - MIN_EDITOR_W);
  const cueWidth = (cue.endSec - cue.startSec) * viewport.pixelsPerSecond;
  dropOpenEditor = openInlineField(element, {
    name: 'Caption',
    text: source.text,
    box: {
      left,
      top: rulerHeight + 2,
      width: Math.min(width - left - FROM_RIGHT, Math.max(MIN_EDITOR_W, cueWidth)),
      height: (viewport.captionRow ?? 0) - 5,
    },
    onKeep: (words) => keepWords(store, source, words),
  });
}

function keepWords(store: ProjectStore, source: CaptionCue, words: string): void {
  if (words.trim() === '') {
    // A removal that is turned down ends here, with nothing settled and no status shown.
    if (!removeCaption(store, source)) return;
    complete(null, null, 'settle');
    status('Removed the caption line (its words were emptied).');
  } else if (editCaptionText(store, source, words)) {
    complete(null, null, 'settle');
    status(`Caption changed to "${source.text}".`);
  }
}
