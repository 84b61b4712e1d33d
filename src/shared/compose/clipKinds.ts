// What a clip can be, by its media. Whatever treats kinds of clips apart asks this table.

import { DRAWN_KINDS, drawnKindOf } from '../drawn/drawnKinds';
import type { DrawnKind } from '../types/drawn';
import type { MediaAsset } from '../types/project';

interface ClipTraits {
  /** The clip can be played faster or slower. */
  readonly hasSpeed: boolean;
  /** Its picture has a size of its own, which is fitted into the frame. */
  readonly fitsFrame: boolean;
  /** A colour of the picture can be keyed out. */
  readonly canKey: boolean;
  /** The picture takes motion effects. */
  readonly canMove: boolean;
  /** The program makes the picture file from a document of the medium: a copied medium gets a file of its own. */
  readonly isRemade: boolean;
  /** The kind of document in the clip from which the program draws the picture at every moment; null for all others. */
  readonly drawnFrom: DrawnKind | null;
}

const TRAITS: ClipTraits = {
  hasSpeed: true,
  fitsFrame: true,
  canKey: true,
  canMove: false,
  isRemade: false,
  drawnFrom: null,
};
const UNFITTED: ClipTraits = { ...TRAITS, hasSpeed: false, fitsFrame: false, canKey: false };

const DRAWN_TRAITS = Object.fromEntries(
  DRAWN_KINDS.map((kind) => [kind, { ...UNFITTED, drawnFrom: kind }]),
) as Readonly<Record<DrawnKind, ClipTraits>>;

const CLIP_KINDS = {
  movie: TRAITS,
  photo: { ...TRAITS, canMove: true },
  /** A picture that moves by itself. */
  animation: TRAITS,
  sound: { ...TRAITS, fitsFrame: false },
  title: { ...UNFITTED, isRemade: true },
  storyboard: { ...TRAITS, canMove: true, isRemade: true },
  ...DRAWN_TRAITS,
} satisfies Record<string, ClipTraits>;

/** Of a clip whose media is gone nothing is known. */
export function traitsOf(asset: MediaAsset | null | undefined): ClipTraits {
  return asset ? CLIP_KINDS[kindOf(asset)] : TRAITS;
}

function kindOf(asset: MediaAsset): keyof typeof CLIP_KINDS {
  if (asset.title) return 'title';
  if (asset.storyboard) return 'storyboard';
  const drawn = drawnKindOf(asset);
  if (drawn) return drawn;
  if (asset.kind !== 'image') return asset.kind === 'video' ? 'movie' : 'sound';
  return /\.gif$/i.test(asset.path) ? 'animation' : 'photo';
}
