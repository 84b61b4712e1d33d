// Markers: named times of the edit, always in time order. They become the chapters of a published video.

import { newId } from '#shared/ids';
import type { Marker, Project } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';

export type MarkerToggle = 'added' | 'removed';

/**
 * Takes the earliest marker within `eps`, both ends included, even if a later one is nearer.
 */
function markerNear({ markers }: Project, sec: number, eps: number): Marker | null {
  return markers.find(({ atSec }) => Math.abs(atSec - sec) <= eps) ?? null;
}

/**
 * Relies on the time order. A marker within `eps` counts as the current one and is passed over:
 * with markers at 2 and 5 and an `eps` of 0.02, asking from 2.01 gives 5.
 */
export function nextMarkerAfter({ markers }: Project, sec: number, eps: number): number | null {
  return markers.find(({ atSec }) => atSec > sec + eps)?.atSec ?? null;
}

export function prevMarkerBefore({ markers }: Project, sec: number, eps: number): number | null {
  return markers.findLast(({ atSec }) => atSec < sec - eps)?.atSec ?? null;
}

/** Adds a marker, or removes the one that is already there. */
export function toggleMarker(project: Project, sec: number, eps: number, id: string): MarkerToggle {
  const present = markerNear(project, sec, eps);
  if (present) {
    removeMarker(project, present.id);
    return 'removed';
  }
  // A time before the start becomes 0. Sorting right after the push keeps the order that the
  // searches for the next and previous marker need.
  project.markers.push({ id, atSec: Math.max(0, sec) });
  project.markers.sort((a, b) => a.atSec - b.atSec);
  return 'added';
}

function removeMarker({ markers }: Project, id: string): boolean {
  const at = markers.findIndex((marker) => marker.id === id);
  if (at < 0) return false;
  markers.splice(at, 1);
  return true;
}

/** An empty name takes the marker's name away. */
export function renameMarker({ markers }: Project, id: string, name: string): boolean {
  const marker = markers.find((one) => one.id === id);
  const cleanName = name.trim().replace(/\s+/g, ' ');
  // Spaces are evened out before comparing, so "  Part   one " equals "Part one" and counts as no
  // change; a missing name equals an empty one.
  if (!marker || cleanName === (marker.name ?? '')) return false;
  if (cleanName) marker.name = cleanName;
  else delete marker.name;
  return true;
}

export function toggleMarkerAtPlayhead(store: ProjectStore, atSec = store.playheadSec): MarkerToggle {
  let result: MarkerToggle = 'added';
  store.edit(() => {
    // Toggling either adds or removes, so the edit reports a change both ways, and `result`
    // carries out which it was.
    result = toggleMarker(store.project, store.snapToFrame(atSec), store.markEps(), newId('mk'));
    return true;
  });
  return result;
}

export function removeMarkerById(store: ProjectStore, id: string): boolean {
  return store.edit(() => removeMarker(store.project, id));
}

/** Answers how many there were. */
export function clearMarkers(store: ProjectStore): number {
  // The count is taken first, since `splice(0)` empties this same array.
  const { length } = store.project.markers;
  if (length > 0) store.edit(() => store.project.markers.splice(0).length > 0);
  return length;
}

export function renameMarkerById(store: ProjectStore, id: string, name: string): boolean {
  return store.edit(() => renameMarker(store.project, id, name));
}
