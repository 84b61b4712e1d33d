// The edits of a track's plug-ins as undo steps. Each answers whether it changed anything.

import { newId } from '#shared/ids';
import type { FxPlugin } from '#shared/types/fx';
import type { ProjectStore } from '../../projectStore';
import { addFxSlot, moveFxSlot, removeFxSlot, setFxChainOn, setFxSlotOn, setFxSlotState } from './fxOps';

/** Answers the new slot's id, or null when the track takes no more. */
export function addTrackFx(store: ProjectStore, trackId: string, plugin: FxPlugin): string | null {
  const slotId = newId('fx');
  return store.editLook((project) => addFxSlot(project, trackId, plugin, slotId)) ? slotId : null;
}

export function removeTrackFx(store: ProjectStore, trackId: string, slotId: string): boolean {
  return store.editLook((project) => removeFxSlot(project, trackId, slotId));
}

export function moveTrackFx(
  store: ProjectStore,
  trackId: string,
  slotId: string,
  direction: -1 | 1,
): boolean {
  return store.editLook((project) => moveFxSlot(project, trackId, slotId, direction));
}

export function setTrackFxOn(store: ProjectStore, trackId: string, slotId: string, on: boolean): boolean {
  return store.editLook((project) => setFxSlotOn(project, trackId, slotId, on));
}

export function setTrackFxChainOn(store: ProjectStore, trackId: string, on: boolean): boolean {
  return store.editLook((project) => setFxChainOn(project, trackId, on));
}

export function setTrackFxState(
  store: ProjectStore,
  trackId: string,
  slotId: string,
  component: string,
  controller: string,
): boolean {
  return store.editLook((project) => setFxSlotState(project, trackId, slotId, component, controller));
}

/** Back to the plug-in's own defaults. */
export function resetTrackFx(store: ProjectStore, trackId: string, slotId: string): boolean {
  return setTrackFxState(store, trackId, slotId, '', '');
}
