/** The one track whose pictures show what counts as skin in place of its grade. */
let shownTrackId: string | null = null;
const listeners: (() => void)[] = [];

/** Null for none. */
export function showSkinFor(trackId: string | null): void {
  if (trackId === shownTrackId) return;
  shownTrackId = trackId;
  for (const listener of listeners) listener();
}

export function skinMaskTrack(): string | null {
  return shownTrackId;
}

export function onSkinMaskChanged(listener: () => void): void {
  listeners.push(listener);
}
