import { placeClipPicture } from '#shared/compose/clipPicture';
import { complete, fw, refuse } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import type { ProjectStore } from '../../state/projectStore';
import { make } from '../make';

/** Towards which edges of the frame the picture goes: -1 is left or top. */
const ANCHORS = [
  { icon: 'anchor-center', name: 'Center', x: 0, y: 0 },
  { icon: 'anchor-top-left', name: 'Top left', x: -1, y: -1 },
  { icon: 'anchor-top-right', name: 'Top right', x: 1, y: -1 },
  { icon: 'anchor-bottom-right', name: 'Bottom right', x: 1, y: 1 },
  { icon: 'anchor-bottom-left', name: 'Bottom left', x: -1, y: 1 },
] as const;

type Anchor = (typeof ANCHORS)[number];

/** Keys that put the picture in the middle or flush into a corner, whether it is smaller or larger than the frame. */
export class AnchorKeys {
  readonly el: HTMLElement;

  constructor(store: ProjectStore) {
    const keys = ANCHORS.map((anchor) => {
      const { icon, name } = anchor;
      const place = name === 'Center' ? 'middle' : `${name.toLowerCase()} corner`;
      const desc = `Put the picture in the ${place} of the frame.`;
      return (
        fw()?.iconKey({
          ...{ icon, name, desc, size: 'sm' },
          onPress: (key) => putPicture(store, anchor, key),
        }) ?? ''
      );
    });
    this.el = make('div', 'fw-irow', ...keys);
  }
}

function putPicture(store: ProjectStore, anchor: Anchor, key: HTMLElement): void {
  const clip = store.eventTargetClip();
  if (!clip) {
    refuse(key, 'Nothing is selected.');
    return;
  }
  const asset = store.getAsset(clip.assetId);
  if (!asset?.width || !asset.height) {
    refuse(key, 'The picture has no size to place.');
    return;
  }
  const { width, height } = store.project.canvas;
  const transform = { ...clip.transform, ...store.editValuesFor(clip) };
  const placed = placeClipPicture(clip, asset, width, height, transform);
  const x = (anchor.x * (width - placed.width)) / 2;
  const y = (anchor.y * (height - placed.height)) / 2;
  store.setOffsetForSelected(x, y);
  complete(uiEl('positionWell'), 'fw-drop');
}
