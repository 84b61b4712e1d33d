/** Read by every operation of the kit at the moment of use, so a change takes effect at once. */
export interface KitSettings {
  /** A press that travels less is a tap, more is a drag. */
  clickDragThreshold: number;
  sounds: boolean;
  /** 0 to 1, multiplied into every sound. */
  volume: number;
  haptics: boolean;
  /** A completion sooner than this after the last completion or refusal is dropped. */
  completionWindowMs: number;
  powerOnMs: number;
}

export const settings: KitSettings = {
  clickDragThreshold: 4,
  sounds: true,
  volume: 0.6,
  haptics: true,
  completionWindowMs: 150,
  powerOnMs: 1700,
};
