// The plug-ins of an audio track. Each edit answers whether it changed anything.

import { findTrack } from '#shared/project/tracks';
import { type FxPlugin, type FxSlot, MAX_FX_SLOTS } from '#shared/types/fx';
import type { Project, Track } from '#shared/types/project';

/** A chain that was switched off is heard again. */
export function addFxSlot(project: Project, trackId: string, plugin: FxPlugin, slotId: string): boolean {
  const track = audioTrack(project, trackId);
  const slots = track?.fx?.slots ?? [];
  // A missing track, a track that is not audio and a full chain all end here, before anything is
  // written.
  if (!track || slots.length >= MAX_FX_SLOTS) return false;
  // The plug-in record is copied, so the slot does not share its top-level fields with the
  // caller's object.
  const slot: FxSlot = { id: slotId, plugin: { ...plugin }, component: '', controller: '', on: true };
  track.fx = { on: true, slots: [...slots, slot] };
  return true;
}

export function removeFxSlot(project: Project, trackId: string, slotId: string): boolean {
  const track = audioTrack(project, trackId);
  const slots = track?.fx?.slots ?? [];
  const at = slots.findIndex(({ id }) => id === slotId);
  if (!track || at < 0) return false;
  // A slot was found, so this is the track's own array and not the empty fallback; the splice
  // changes the project directly.
  slots.splice(at, 1);
  // The last slot takes the whole chain record with it, including its on switch, so no empty chain
  // is left behind.
  if (slots.length === 0) delete track.fx;
  return true;
}

export function moveFxSlot(project: Project, trackId: string, slotId: string, direction: -1 | 1): boolean {
  const slots = audioTrack(project, trackId)?.fx?.slots ?? [];
  const at = slots.findIndex(({ id }) => id === slotId);
  // Places outside the array read as undefined. Moving slot 0 by -1 finds no neighbour, and an
  // unknown id gives -1 and so no slot; both are refused below.
  const [slot, neighbour] = [slots[at], slots[at + direction]];
  if (!slot || !neighbour) return false;
  slots[at] = neighbour;
  slots[at + direction] = slot;
  return true;
}

export function setFxSlotOn(project: Project, trackId: string, slotId: string, on: boolean): boolean {
  const slot = findFxSlot(project, trackId, slotId);
  if (!slot || slot.on === on) return false;
  slot.on = on;
  return true;
}

export function setFxChainOn(project: Project, trackId: string, on: boolean): boolean {
  const fx = audioTrack(project, trackId)?.fx;
  if (!fx || fx.on === on) return false;
  // The slots keep their own on flags, so switching the chain back on restores the earlier mix of
  // on and off.
  fx.on = on;
  return true;
}

/** Empty states are the plug-in's own defaults. */
export function setFxSlotState(
  project: Project,
  trackId: string,
  slotId: string,
  component: string,
  controller: string,
): boolean {
  const slot = findFxSlot(project, trackId, slotId);
  // Both states must match to count as unchanged; a difference in one writes the pair.
  if (!slot || (slot.component === component && slot.controller === controller)) return false;
  Object.assign(slot, { component, controller });
  return true;
}

/**
 * Answers the slot held in the project, not a copy: the setters above write straight into it.
 */
export function findFxSlot(project: Project, trackId: string, slotId: string): FxSlot | undefined {
  return audioTrack(project, trackId)?.fx?.slots.find(({ id }) => id === slotId);
}

function audioTrack(project: Project, trackId: string): Track | undefined {
  const track = findTrack(project, trackId);
  return track?.kind === 'audio' ? track : undefined;
}
