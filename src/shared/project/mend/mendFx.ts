/*
 * Mends a track's stored plug-in chain from the inside out: plain fields fall back to defaults,
 * while a slot whose plugin is no record is lost and drops out of the list.
 */
import type { FxPlugin, FxSlot, TrackFx } from '../../types/fx';
import { flag, id, LOST, listOf, type Mend, record, text } from './mends';

const plugin = record<FxPlugin>({
  modulePath: text(''),
  classId: text(''),
  name: text('Unknown plug-in'),
  vendor: text(''),
  version: text(''),
  category: text(''),
});
const slot = record<FxSlot>({
  id: id('fx'),
  plugin,
  component: text(''),
  controller: text(''),
  on: flag(true),
});
const chain = record<TrackFx>({ on: flag(true), slots: listOf(slot) });

/** There is none without plug-ins. */
export const trackFx: Mend<TrackFx> = (stored) => {
  const fx = chain(stored);
  return fx !== LOST && fx.slots.length > 0 ? fx : LOST;
};
