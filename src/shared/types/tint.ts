// The tint track: one look over the whole finished picture, changed over time by events.

import type { AmountLimit } from './grade';

export interface TintTrack {
  /** Off shows the picture untinted and keeps every setting. */
  enabled: boolean;
  /** The look before the first event. */
  base: TintLook;
  /** Sorted by start. They may touch but never overlap. */
  events: TintEvent[];
}

/** Changes the look to its own over its length; that look then holds until the next event. */
export interface TintEvent {
  id: string;
  /** Timeline seconds, at least 0. */
  atSec: number;
  /** At least 0.001. */
  durSec: number;
  ease: TintEase;
  /** The look reached at the event's end. */
  look: TintLook;
}

export type TintEase = 'linear' | 'smooth';

/** Every amount is 0 when neutral and stays within TINT_LIMITS. */
export interface TintLook {
  /** Degrees. */
  hue: number;
  /** At its lowest the picture is grey. */
  saturation: number;
  /** Toward black below 0, toward white above. */
  brightness: number;
  contrast: number;
  /** How much of the picture's light is seen through a gel of washColor. */
  wash: number;
  /** #rrggbb in lower case, as is fillColor. */
  washColor: string;
  /** How much of the picture is replaced by the flat fillColor. */
  fill: number;
  fillColor: string;
}

export const TINT_AMOUNTS = [
  'hue',
  'saturation',
  'brightness',
  'contrast',
  'wash',
  'fill',
] as const satisfies readonly (keyof TintLook)[];
export type TintAmount = (typeof TINT_AMOUNTS)[number];

export const TINT_LIMITS: Readonly<Record<TintAmount, AmountLimit>> = {
  hue: { min: -180, max: 180, step: 1 },
  saturation: { min: -100, max: 100, step: 1 },
  brightness: { min: -100, max: 100, step: 1 },
  contrast: { min: -100, max: 100, step: 1 },
  wash: { min: 0, max: 100, step: 1 },
  fill: { min: 0, max: 100, step: 1 },
};

const DEFAULT_WASH_COLOR = '#d9a066';
export const DEFAULT_FILL_COLOR = '#000000';

export function neutralLook(): TintLook {
  return {
    hue: 0,
    saturation: 0,
    brightness: 0,
    contrast: 0,
    wash: 0,
    washColor: DEFAULT_WASH_COLOR,
    fill: 0,
    fillColor: DEFAULT_FILL_COLOR,
  };
}

export function newTintTrack(): TintTrack {
  return { enabled: true, base: neutralLook(), events: [] };
}
