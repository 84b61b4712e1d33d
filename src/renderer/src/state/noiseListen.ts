// The clip of which the preview plays only what noise reduction takes out. It belongs to the window: never saved,
// never undone. Whoever changes it has the clean audio worked out anew and notifies the store.

let heardClipId: string | null = null;

export function hearRemovedClip(): string | null {
  return heardClipId;
}

export function hearRemovedFor(clipId: string | null): void {
  heardClipId = clipId;
}
