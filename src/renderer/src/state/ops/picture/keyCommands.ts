/*
 * Turns key edits on a set of clips into store edits. Picking a colour, switching, changing mode
 * and deleting are each one `store.editLook` call, while an amount goes through `store.gesture`:
 * previews run during the drag and the commit ends it.
 */
import type { KeyAmount, KeyMode } from '#shared/types/key';
import type { ProjectStore } from '../../projectStore';
import { removeKey, setKeyAmount, setKeyColor, setKeyEnabled, setKeyMode } from './keyOps';

type ClipIds = readonly string[];

export function pickKeyColor(store: ProjectStore, clipIds: ClipIds, color: string): boolean {
  return store.editLook((project) => setKeyColor(project, clipIds, color));
}

export function switchKey(store: ProjectStore, clipIds: ClipIds, on: boolean): boolean {
  return store.editLook((project) => setKeyEnabled(project, clipIds, on));
}

export function deleteKey(store: ProjectStore, clipIds: ClipIds): boolean {
  return store.editLook((project) => removeKey(project, clipIds));
}

export function switchKeyMode(store: ProjectStore, clipIds: ClipIds, mode: KeyMode): boolean {
  return store.editLook((project) => setKeyMode(project, clipIds, mode));
}

/** A move of a ruler. */
export function previewKeyAmount(
  store: ProjectStore,
  clipIds: ClipIds,
  amount: KeyAmount,
  value: number,
): void {
  // The key joins the amount with all clip ids, so another amount or selection has another key.
  // The callback answers false when no clip changed, else 'look'.
  store.gesture.edit(`key ${amount} of ${clipIds}`, () => {
    const { project } = store;
    return setKeyAmount(project, clipIds, amount, value) && 'look';
  });
}

/** Ends the ruler's drag, or takes a typed value. True when an undo step is left of it. */
export function commitKeyAmount(
  store: ProjectStore,
  clipIds: ClipIds,
  amount: KeyAmount,
  value: number,
): boolean {
  // The value is applied once more before the end, so a typed value needs no earlier preview.
  previewKeyAmount(store, clipIds, amount, value);
  return store.gesture.end();
}
