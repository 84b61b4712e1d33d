// The look of a shape clip: a box with fill, stroke and shadow. Its overall opacity is the clip's own.

import type { AmountLimit } from './grade';

/** Lengths are canvas pixels at clip scale 1, opacities percent, colours #rrggbb in lower case. */
export interface ShapeDoc {
  kind: ShapeKind;
  boxW: number;
  boxH: number;
  /** Corner radius. */
  corner: number;
  fillColor: string;
  fillOpacity: number;
  strokeColor: string;
  /** Drawn inside the box. */
  strokeWidth: number;
  strokeOpacity: number;
  shadowColor: string;
  /** 0 is no shadow. */
  shadowOpacity: number;
  shadowBlur: number;
  shadowDistance: number;
  /** Degrees: 0 points right, 90 straight down. */
  shadowAngle: number;
}

export const SHAPE_KINDS = ['rect'] as const;
export type ShapeKind = (typeof SHAPE_KINDS)[number];

export const SHAPE_AMOUNTS = [
  'boxW',
  'boxH',
  'corner',
  'fillOpacity',
  'strokeWidth',
  'strokeOpacity',
  'shadowOpacity',
  'shadowBlur',
  'shadowDistance',
  'shadowAngle',
] as const satisfies readonly (keyof ShapeDoc)[];
export type ShapeAmount = (typeof SHAPE_AMOUNTS)[number];

export const SHAPE_COLORS = [
  'fillColor',
  'strokeColor',
  'shadowColor',
] as const satisfies readonly (keyof ShapeDoc)[];

export const SHAPE_LIMITS: Readonly<Record<ShapeAmount, AmountLimit>> = {
  boxW: { min: 4, max: 8000, step: 2 },
  boxH: { min: 4, max: 8000, step: 2 },
  corner: { min: 0, max: 1000, step: 1 },
  fillOpacity: { min: 0, max: 100, step: 1 },
  strokeWidth: { min: 0, max: 200, step: 1 },
  strokeOpacity: { min: 0, max: 100, step: 1 },
  shadowOpacity: { min: 0, max: 100, step: 1 },
  shadowBlur: { min: 0, max: 200, step: 1 },
  shadowDistance: { min: 0, max: 300, step: 1 },
  shadowAngle: { min: 0, max: 359, step: 1 },
};

/** What a clip's events may change: everything but the kind. */
export const SHAPE_EVENT_KEYS = [...SHAPE_AMOUNTS, ...SHAPE_COLORS] as const;

/** The colours offered for every part of a shape. */
export const SHAPE_SWATCHES = [
  '#000000',
  '#ffffff',
  '#1d1f24',
  '#7f7f7f',
  '#e8463c',
  '#ffd84a',
  '#3c8be8',
  '#7cff6b',
] as const;

/** The length of a new shape clip. */
export const SHAPE_SEC = 4;

export function defaultShape(canvasW = 1080, canvasH = 1920): ShapeDoc {
  return {
    kind: 'rect',
    boxW: Math.round(Math.max(40, 0.5 * canvasW) / 2) * 2,
    boxH: Math.round(Math.max(20, 0.18 * Math.min(canvasW, canvasH)) / 2) * 2,
    corner: 0,
    fillColor: '#000000',
    fillOpacity: 100,
    strokeColor: '#ffffff',
    strokeWidth: 0,
    strokeOpacity: 100,
    shadowColor: '#000000',
    shadowOpacity: 0,
    shadowBlur: 24,
    shadowDistance: 10,
    shadowAngle: 90,
  };
}
