// Which entry of the media bin stands for a file, or for an entry of another project.

import { drawnKindOf } from '#shared/drawn/drawnKinds';
import { pathKey } from '#shared/paths';
import type { MediaAsset } from '#shared/types/project';
import { ports } from './ports';

export function assetAt(assets: readonly MediaAsset[], path: string): MediaAsset | undefined {
  const keyOf = (one: string) => pathKey(one, ports.main.platform);
  const key = keyOf(path);
  return assets.find((asset) => keyOf(asset.path) === key);
}

/** All clips of a drawn kind share one entry, whatever its picture's file is called. */
export function sameMedium(assets: readonly MediaAsset[], other: MediaAsset): MediaAsset | undefined {
  const drawn = drawnKindOf(other);
  return (
    assets.find(({ id }) => id === other.id) ??
    (drawn
      ? assets.find((asset) => asset[drawn] === other[drawn])
      : assetAt(
          assets.filter(({ kind }) => kind === other.kind),
          other.path,
        ))
  );
}
