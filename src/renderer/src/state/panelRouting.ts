import { findTrack } from '#shared/project/tracks';
import type { FxSlot } from '#shared/types/fx';
import type { Project, Track } from '#shared/types/project';
import type { TintEvent } from '#shared/types/tint';

// Which of the edit's own panels is open beside the clip's: a video track's grade, an audio track's effects or
// the tint track. Everything is held by id, so what has been deleted is simply no longer found.

let gradeTrackId: string | null = null;
let fxTrackId: string | null = null;
let fxSlotId: string | null = null;
let isTintOpen = false;
let tintEventId: string | null = null;

export function openGradeFor(trackId: string | null): void {
  gradeTrackId = trackId;
}

export function gradeTrackOpen(project: Project): Track | null {
  return trackOfKind(project, gradeTrackId, 'video');
}

/** Another track's chain starts at its first slot. */
export function openFxFor(trackId: string | null): void {
  if (trackId !== fxTrackId) fxSlotId = null;
  fxTrackId = trackId;
}

export function fxTrackOpen(project: Project): Track | null {
  return trackOfKind(project, fxTrackId, 'audio');
}

export function pickFxSlot(slotId: string | null): void {
  fxSlotId = slotId;
}

export function pickedFxSlot({ fx }: Track): FxSlot | null {
  const slots = fx?.slots ?? [];
  return slots.find(({ id }) => id === fxSlotId) ?? slots[0] ?? null;
}

/** Opening it closes the panels of single tracks. */
export function openTintPanel(open: boolean): void {
  isTintOpen = open;
  if (!open) return;
  openGradeFor(null);
  openFxFor(null);
}

export function tintPanelOpen({ tint }: Project): boolean {
  return isTintOpen && tint !== undefined;
}

/** Whether the tint track is what the user is working on, so that new events go to it. */
export function tintTrackSelected(project: Project, selectedClipCount: number): boolean {
  return (
    tintPanelOpen(project) && selectedClipCount === 0 && !gradeTrackOpen(project) && !fxTrackOpen(project)
  );
}

export function pickTintEvent(eventId: string | null): void {
  tintEventId = eventId;
}

export function pickedTintEvent({ tint }: Project): TintEvent | null {
  return tint?.events.find(({ id }) => id === tintEventId) ?? null;
}

function trackOfKind(project: Project, trackId: string | null, kind: Track['kind']): Track | null {
  const track = trackId === null ? undefined : findTrack(project, trackId);
  return track?.kind === kind ? track : null;
}
