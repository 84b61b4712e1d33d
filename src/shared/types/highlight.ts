// The look of a highlight clip: an animated light that points at part of the frame.

import type { AmountLimit } from './grade';

/** Numbers stay within HIGHLIGHT_LIMITS. */
export interface HighlightDoc {
  /** How the light moves. */
  look: HighlightLook;
  /** The outline of the target. */
  shape: HighlightShape;
  /** #rrggbb in lower case. */
  color: string;
  /** Opacity of the light, in percent. */
  strength: number;
  /** Canvas pixels, whatever the clip's scale. */
  thickness: number;
  /** Laps, pulses or sweeps a second. */
  speed: number;
  /** The target box at clip scale 1, in canvas pixels. */
  boxW: number;
  boxH: number;
}

export const HIGHLIGHT_LOOKS = ['ring', 'glow', 'sweep'] as const;
export type HighlightLook = (typeof HIGHLIGHT_LOOKS)[number];

export const HIGHLIGHT_SHAPES = ['oval', 'box'] as const;
export type HighlightShape = (typeof HIGHLIGHT_SHAPES)[number];

export const HIGHLIGHT_AMOUNTS = [
  'strength',
  'thickness',
  'speed',
] as const satisfies readonly (keyof HighlightDoc)[];
export const HIGHLIGHT_BOX_AMOUNTS = ['boxW', 'boxH'] as const satisfies readonly (keyof HighlightDoc)[];
export type HighlightAmount = (typeof HIGHLIGHT_AMOUNTS)[number] | (typeof HIGHLIGHT_BOX_AMOUNTS)[number];

export const HIGHLIGHT_LIMITS: Readonly<Record<HighlightAmount, AmountLimit>> = {
  strength: { min: 0, max: 100, step: 1 },
  thickness: { min: 2, max: 80, step: 1 },
  speed: { min: 0.1, max: 4, step: 0.05 },
  boxW: { min: 20, max: 4000, step: 2 },
  boxH: { min: 20, max: 4000, step: 2 },
};

/** What a clip's events may change; everything else belongs to the whole clip. */
export const HIGHLIGHT_EVENT_KEYS = [
  'strength',
  'thickness',
  'boxW',
  'boxH',
  'color',
] as const satisfies readonly (keyof HighlightDoc)[];

/** The colours offered for the light. */
export const HIGHLIGHT_COLORS = ['#ffd84a', '#ffffff', '#4ad8ff', '#7cff6b', '#ff5aa8', '#ff8a3d'] as const;

/** The length of a new highlight clip. */
export const HIGHLIGHT_SEC = 4;

/** The longest that the light takes to appear and to leave. */
export const APPEAR_SEC = 0.7;
export const LEAVE_SEC = 0.45;

export function defaultHighlight(canvasW = 1080, canvasH = 1920): HighlightDoc {
  const side = Math.round(0.4 * Math.min(canvasW, canvasH));
  return {
    look: 'ring',
    shape: 'oval',
    color: '#ffd84a',
    strength: 85,
    thickness: 10,
    speed: 0.6,
    boxW: side,
    boxH: side,
  };
}
