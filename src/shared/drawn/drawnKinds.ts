// The rules of each kind of drawn clip. What they look like stands in the window's `DRAWINGS`.

import { envelope } from '../highlight/highlightMotion';
import type { DrawnDocs, DrawnKind, DrawnMark } from '../types/drawn';
import type { AmountLimit } from '../types/grade';
import { HIGHLIGHT_EVENT_KEYS, HIGHLIGHT_LIMITS, HIGHLIGHT_SEC } from '../types/highlight';
import { SHAPE_EVENT_KEYS, SHAPE_LIMITS, SHAPE_SEC } from '../types/shape';
import { cleanHighlight } from './cleanHighlight';
import { cleanShape } from './cleanShape';

interface DrawnRules<Doc, Action> {
  /** A sane document for a canvas size, from any stored one or from none. */
  readonly clean: (stored: Doc | undefined, canvasW: number, canvasH: number) => Doc;
  /** What a clip's events may change of it: amounts and colours. */
  readonly eventKeys: readonly (keyof Doc & string)[];
  readonly limits: { readonly [Key in keyof Doc]?: AmountLimit };
  /** How long a clip of some length takes to come on screen. */
  readonly entranceSec: (clipSec: number) => number;
  /** Whether a locked track keeps its clips from being set. */
  readonly isLockedWithTrack: boolean;
  readonly entry: DrawnEntry<Action>;
}

/** Its entry in the media bin, of which new clips are made. */
interface DrawnEntry<Action> {
  readonly name: string;
  readonly mark: DrawnMark;
  /** The length of a new clip. */
  readonly durationSec: number;
  /** New clips go on tracks of this name; without one on the lowest track that is over the picture. */
  readonly trackName: string | null;
  /** Makes a new clip at the playhead. */
  readonly action: Action;
}

type AllRules<Action> = { readonly [Kind in DrawnKind]: DrawnRules<DrawnDocs[Kind], Action> };

const RULES = {
  highlight: {
    clean: cleanHighlight,
    eventKeys: HIGHLIGHT_EVENT_KEYS,
    limits: HIGHLIGHT_LIMITS,
    entranceSec: (clipSec) => envelope(0, clipSec).appearSec,
    isLockedWithTrack: false,
    entry: {
      name: 'Highlight',
      mark: true,
      durationSec: HIGHLIGHT_SEC,
      trackName: null,
      action: 'highlight.new',
    },
  },
  shape: {
    clean: cleanShape,
    eventKeys: SHAPE_EVENT_KEYS,
    limits: SHAPE_LIMITS,
    entranceSec: () => 0,
    isLockedWithTrack: true,
    entry: {
      name: 'Rectangle',
      mark: 'rect',
      durationSec: SHAPE_SEC,
      trackName: 'Shapes',
      action: 'shape.newRect',
    },
  },
} as const satisfies AllRules<string>;

export type DrawnAction = (typeof RULES)[DrawnKind]['entry']['action'];

export const DRAWN_RULES: AllRules<DrawnAction> = RULES;

export const DRAWN_KINDS = Object.keys(RULES) as readonly DrawnKind[];

/** The kind by which an entry of the media bin is marked. */
export function drawnKindOf(named: { readonly [Kind in DrawnKind]?: unknown }): DrawnKind | null {
  return DRAWN_KINDS.find((kind) => named[kind]) ?? null;
}
