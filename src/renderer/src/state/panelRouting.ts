import { findTrack } from '#shared/project/tracks';
import type { FxSlot } from '#shared/types/fx';
import type { Track, TrackKind } from '#shared/types/project';
import type { DocumentStore } from './documentStore';

// Which of the edit's own panels is open beside the clip's: a video track's grade, an audio track's effects or the
// tint track. They are held by id, so what has been deleted is simply no longer found.

export function gradeTrackOpen(store: DocumentStore): Track | null {
  return openTrack(store, 'grade', 'video');
}

export function fxTrackOpen(store: DocumentStore): Track | null {
  return openTrack(store, 'fx', 'audio');
}

/** While it is open new events go to the tint track. */
export function tintPanelOpen({ view, project }: DocumentStore): boolean {
  return view.panel?.kind === 'tint' && Boolean(project.tint);
}

/** Another track's chain starts at its first slot. */
export function openFxFor(store: DocumentStore, trackId: string): void {
  const { panel } = store.view;
  const slotId = panel?.kind === 'fx' && panel.trackId === trackId ? panel.slotId : null;
  store.changeView({ panel: { kind: 'fx', trackId, slotId } });
}

export function pickFxSlot(store: DocumentStore, slotId: string | null): void {
  const { panel } = store.view;
  if (panel?.kind === 'fx') store.changeView({ panel: { ...panel, slotId } });
}

export function pickedFxSlot({ view: { panel } }: DocumentStore, { fx }: Track): FxSlot | null {
  const slots = fx?.slots ?? [];
  const slotId = panel?.kind === 'fx' ? panel.slotId : null;
  return slots.find(({ id }) => id === slotId) ?? slots[0] ?? null;
}

function openTrack(
  { view, project }: DocumentStore,
  kind: 'grade' | 'fx',
  trackKind: TrackKind,
): Track | null {
  const { panel } = view;
  const track = panel?.kind === kind ? findTrack(project, panel.trackId) : undefined;
  return track?.kind === trackKind ? track : null;
}
