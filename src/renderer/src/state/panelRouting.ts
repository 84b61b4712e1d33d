import { findTrack } from '#shared/project/tracks';
import type { FxSlot } from '#shared/types/fx';
import type { Project, Track, TrackKind } from '#shared/types/project';
import type { TintEvent } from '#shared/types/tint';
import { resetOnLoad } from './loadResets';

// Which of the edit's own panels is open beside the clip's: a video track's grade, an audio track's effects or the
// tint track; one at most. Everything is held by id, so what has been deleted is simply no longer found.

type OpenPanel =
  | { readonly kind: 'grade'; readonly trackId: string }
  | { readonly kind: 'fx'; readonly trackId: string; readonly slotId: string | null }
  | { readonly kind: 'tint' };

let open: OpenPanel | null = null;
let tintEventId: string | null = null;

resetOnLoad(() => {
  open = null;
  tintEventId = null;
});

/** A clip is selected: that is what Delete removes now. */
export function closePanels(): void {
  open = null;
  tintEventId = null;
}

export function openGradeFor(trackId: string | null): void {
  if (trackId !== null) open = { kind: 'grade', trackId };
  else if (open?.kind === 'grade') open = null;
}

export function gradeTrackOpen(project: Project): Track | null {
  return openTrack(project, 'grade', 'video');
}

/** Another track's chain starts at its first slot. */
export function openFxFor(trackId: string | null): void {
  if (trackId === null) {
    if (open?.kind === 'fx') open = null;
  } else if (open?.kind !== 'fx' || open.trackId !== trackId) {
    open = { kind: 'fx', trackId, slotId: null };
  }
}

export function fxTrackOpen(project: Project): Track | null {
  return openTrack(project, 'fx', 'audio');
}

export function pickFxSlot(slotId: string | null): void {
  if (open?.kind === 'fx') open = { ...open, slotId };
}

export function pickedFxSlot({ fx }: Track): FxSlot | null {
  const slots = fx?.slots ?? [];
  const slotId = open?.kind === 'fx' ? open.slotId : null;
  return slots.find(({ id }) => id === slotId) ?? slots[0] ?? null;
}

export function openTintPanel(isOpen: boolean): void {
  if (isOpen) open = { kind: 'tint' };
  else if (open?.kind === 'tint') open = null;
}

export function tintPanelOpen({ tint }: Project): boolean {
  return open?.kind === 'tint' && Boolean(tint);
}

/** Whether the tint track is what the user is working on, so that new events go to it. */
export function tintTrackSelected(project: Project, selectedClipCount: number): boolean {
  return tintPanelOpen(project) && selectedClipCount === 0;
}

export function pickTintEvent(eventId: string | null): void {
  tintEventId = eventId;
}

export function pickedTintEvent({ tint }: Project): TintEvent | null {
  return tint?.events.find(({ id }) => id === tintEventId) ?? null;
}

function openTrack(project: Project, kind: 'grade' | 'fx', trackKind: TrackKind): Track | null {
  const track = open?.kind === kind ? findTrack(project, open.trackId) : undefined;
  return track?.kind === trackKind ? track : null;
}
