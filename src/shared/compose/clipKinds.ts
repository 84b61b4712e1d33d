// What a clip can be, by its media. Whatever treats kinds of clips apart asks this table.

import { cleanHighlight } from '../drawn/cleanHighlight';
import { cleanShape } from '../drawn/cleanShape';
import type { AmountLimit } from '../types/grade';
import { HIGHLIGHT_EVENT_KEYS, HIGHLIGHT_LIMITS, type HighlightDoc } from '../types/highlight';
import type { MediaAsset } from '../types/project';
import { SHAPE_EVENT_KEYS, SHAPE_LIMITS, type ShapeDoc } from '../types/shape';

interface ClipTraits {
  /** Can be played faster or slower. */
  readonly hasSpeed: boolean;
  /** Its picture has a size of its own, which is fitted into the frame. */
  readonly fitsFrame: boolean;
  /** A colour of it can be keyed out. */
  readonly canKey: boolean;
  /** Takes motion effects. */
  readonly canMove: boolean;
  /** Its picture file was made from a document of its media: a copy gets one of its own. */
  readonly isRemade: boolean;
  /** The clip's own document from which it is drawn at every moment, in place of a file. */
  readonly drawnFrom: DrawnKind | null;
}

export interface DrawnDocs {
  highlight: HighlightDoc;
  shape: ShapeDoc;
}
export type DrawnKind = keyof DrawnDocs;

const TRAITS: ClipTraits = {
  hasSpeed: true,
  fitsFrame: true,
  canKey: true,
  canMove: false,
  isRemade: false,
  drawnFrom: null,
};
const UNFITTED: ClipTraits = { ...TRAITS, hasSpeed: false, fitsFrame: false, canKey: false };

const CLIP_KINDS = {
  movie: TRAITS,
  photo: { ...TRAITS, canMove: true },
  /** A picture that moves by itself. */
  animation: TRAITS,
  sound: { ...TRAITS, fitsFrame: false },
  title: { ...UNFITTED, isRemade: true },
  storyboard: { ...TRAITS, canMove: true, isRemade: true },
  highlight: { ...UNFITTED, drawnFrom: 'highlight' },
  shape: { ...UNFITTED, drawnFrom: 'shape' },
} satisfies Record<string, ClipTraits>;

interface DocRules<Doc> {
  /** A sane document for a canvas size, from any stored one or from none. */
  readonly clean: (stored: Doc | undefined, canvasW: number, canvasH: number) => Doc;
  /** What a clip's events may change of it: amounts and colours. */
  readonly eventKeys: readonly (keyof Doc & string)[];
  readonly limits: { readonly [Key in keyof Doc]?: AmountLimit };
}

export const DRAWN_DOCS: { readonly [Kind in DrawnKind]: DocRules<DrawnDocs[Kind]> } = {
  highlight: { clean: cleanHighlight, eventKeys: HIGHLIGHT_EVENT_KEYS, limits: HIGHLIGHT_LIMITS },
  shape: { clean: cleanShape, eventKeys: SHAPE_EVENT_KEYS, limits: SHAPE_LIMITS },
};

/** Of a clip whose media is gone nothing is known. */
export function traitsOf(asset: MediaAsset | null | undefined): ClipTraits {
  return asset ? CLIP_KINDS[kindOf(asset)] : TRAITS;
}

function kindOf({ kind, title, storyboard, highlight, shape, path }: MediaAsset): keyof typeof CLIP_KINDS {
  if (title) return 'title';
  if (storyboard) return 'storyboard';
  if (highlight) return 'highlight';
  if (shape) return 'shape';
  if (kind !== 'image') return kind === 'video' ? 'movie' : 'sound';
  return /\.gif$/i.test(path) ? 'animation' : 'photo';
}
