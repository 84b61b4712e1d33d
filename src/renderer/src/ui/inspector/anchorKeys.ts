/*
 * Makes a row of keys from a table of anchors, each of which places the pictures of the selected
 * clips. A press goes to `putPictures`, which reads the selection and the playhead at that moment,
 * refuses if nothing can be placed, and otherwise makes the change within `store.edit`.
 */
import { complete, refuse } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { uiEl } from '../../faywick/uiRegistry';
import { make } from '../../parts/make';
import { type Corner, placeableClips, putInCorner } from '../../state/ops/picture/corner';
import type { ProjectStore } from '../../state/projectStore';

/**
 * -1 is left or top, 0 the middle, 1 right or bottom, so y grows downward: top right is x 1, y -1.
 */
const ANCHORS = [
  { icon: 'anchor-center', name: 'Center', x: 0, y: 0 },
  { icon: 'anchor-top-left', name: 'Top left', x: -1, y: -1 },
  { icon: 'anchor-top-right', name: 'Top right', x: 1, y: -1 },
  { icon: 'anchor-bottom-right', name: 'Bottom right', x: 1, y: 1 },
  { icon: 'anchor-bottom-left', name: 'Bottom left', x: -1, y: 1 },
] as const;

/** Keys that put the picture in the middle or flush into a corner, whether it is smaller or larger than the frame. */
export class AnchorKeys {
  readonly el: HTMLElement;

  constructor(store: ProjectStore) {
    const keys = ANCHORS.map((anchor) => {
      const { icon, name } = anchor;
      const place = name === 'Center' ? 'middle' : `${name.toLowerCase()} corner`;
      const desc = `Put the picture in the ${place} of the frame.`;
      return smallKey(icon, name, desc, (key) => putPictures(store, anchor, key));
    });
    this.el = make('div', 'fw-irow', ...keys);
  }
}

function putPictures(store: ProjectStore, corner: Corner, key: HTMLElement): void {
  const { project, selectedClipIds, playheadSec } = store;
  if (selectedClipIds.length === 0) {
    refuse(key, 'Nothing is selected.');
    return;
  }
  // A selection may hold no clip that can be placed. This is asked before `store.edit`, so a
  // refused press begins no edit.
  if (placeableClips(project, selectedClipIds).length === 0) {
    refuse(key, 'The picture has no size to place.');
    return;
  }
  store.edit(() => putInCorner(project, selectedClipIds, playheadSec, store.markEps(), corner));
  complete(uiEl('positionWell'), 'fw-drop');
}
