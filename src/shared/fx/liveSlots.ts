import type { FxSlot, TrackFx } from '../types/fx';

/** The plug-ins that are heard, in their order. */
export function liveSlots(fx: TrackFx | undefined): FxSlot[] {
  return fx?.on ? fx.slots.filter(({ on }) => on) : [];
}
