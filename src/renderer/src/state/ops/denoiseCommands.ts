// The edits of noise reduction as undo steps. Each answers whether it changed anything.

import type { DenoiseMode, NoisePrint } from '#shared/types/denoise';
import type { ProjectStore } from '../projectStore';
import {
  noiseClips,
  removeNoise,
  setNoiseAmount,
  setNoiseDeclick,
  setNoiseHum,
  setNoiseMode,
  setNoiseOn,
  setNoisePrints,
} from './denoiseOps';

type Ids = readonly string[];

/** The clips that noise reduction applies to among the selected ones. */
export function noiseTargets({ project, selectedClipIds }: ProjectStore): string[] {
  // Answers ids rather than clips, in the form that the edits below take as `ids`.
  return noiseClips(project, selectedClipIds).map(({ id }) => id);
}

/**
 * `on` is the state wanted, not a flip: for one clip that is on and one that is off, true asks for
 * on in both. The project is read from the store inside the callback, so it is the one held when
 * the edit runs.
 */
export function switchNoise(store: ProjectStore, ids: Ids, on: boolean): boolean {
  return store.edit(() => setNoiseOn(store.project, ids, on));
}

/**
 * The amount is handed on as given, with no range checked here.
 */
export function commitNoiseAmount(store: ProjectStore, ids: Ids, amount: number): boolean {
  return store.edit(() => setNoiseAmount(store.project, ids, amount));
}

export function switchNoiseMode(store: ProjectStore, ids: Ids, mode: DenoiseMode): boolean {
  return store.edit(() => setNoiseMode(store.project, ids, mode));
}

export function switchDeclick(store: ProjectStore, ids: Ids, on: boolean): boolean {
  return store.edit(() => setNoiseDeclick(store.project, ids, on));
}

export function switchHum(store: ProjectStore, ids: Ids, on: boolean): boolean {
  return store.edit(() => setNoiseHum(store.project, ids, on));
}

/**
 * Takes no ids: the map's keys come with the prints, and all of them go into a single edit.
 */
export function learnNoisePrints(store: ProjectStore, prints: ReadonlyMap<string, NoisePrint>): boolean {
  return store.edit(() => setNoisePrints(store.project, prints));
}

export function deleteNoise(store: ProjectStore, ids: Ids): boolean {
  return store.edit(() => removeNoise(store.project, ids));
}
