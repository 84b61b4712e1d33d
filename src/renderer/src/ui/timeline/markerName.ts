/*
 * Places a text field in the ruler beside a marker's flag and writes the kept text back to the
 * store by the marker's id. What closes the field is held for the whole module, so a new call
 * deals with the former field first.
 */
import { sentences } from '#shared/words';
import { complete, status } from '../../faywick/fw';
import { isOffered } from '../../input/dispatcher';
import { openInlineField } from '../../parts/inlineField';
import { renameMarkerById } from '../../state/ops/marks/markers';
import { TimelineLayout, timeToX } from './layout';
import type { TimelineView } from './timelineView';

const { headerWidth, rulerHeight } = TimelineLayout;
const WIDTH = 180;
const HEIGHT = rulerHeight - 4;
const FROM_MARKER = 7;
const FROM_RIGHT = 4;

const CHAPTER_NOTE = "It is a chapter in the video's YouTube description.";

let dropOpenField: (() => void) | undefined;

/** Edits the marker's name beside its flag. */
export function openMarkerNameEditor(view: TimelineView, markerId: string): void {
  // Comes before the lookup, so it also runs when the marker is gone.
  dropOpenField?.();
  const { element, store, viewport, width } = view;
  const marker = store.project.markers.find(({ id }) => id === markerId);
  if (!marker) return;
  const besideFlag = Math.max(headerWidth, timeToX(marker.atSec, viewport) + FROM_MARKER);
  // In a view 1000 wide the field starts at 816 at most, so a flag near the right end has it over
  // or before it. In a very narrow view the header's edge wins.
  const left = Math.max(headerWidth, Math.min(besideFlag, width - FROM_RIGHT - WIDTH));
  const isChapter = isOffered('project.publish');
  dropOpenField = openInlineField(element, {
    name: 'Marker name',
    placeholder: isChapter ? 'Chapter name' : 'Marker name',
    maxLength: 100,
    text: marker.name ?? '',
    box: { left, top: 2, width: WIDTH, height: HEIGHT },
    onKeep(text) {
      if (!renameMarkerById(store, markerId, text)) return;
      complete(null, null, 'settle');
      const name = text.trim();
      status(
        name ? sentences(`Marker named "${name}".`, isChapter ? CHAPTER_NOTE : '') : 'Marker name cleared.',
      );
    },
  });
}
