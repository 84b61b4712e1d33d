// What follows from a change of the view or of the edit: views only draw it.

import { storedCaptions } from '#shared/captions/storedCaptions';
import { canHearRemoved } from '#shared/denoise/denoiseFilters';
import { liveDenoise } from '#shared/denoise/liveDenoise';
import { activeKey } from '#shared/key/activeKey';
import type { ClipIndex } from '#shared/project/clipIndex';
import { noiseClips } from './ops/sound/noiseOps';
import { FIRST_VIEW, type Picked, type View } from './view';

/** Each project starts afresh, but for how guides are treated and the shot to match, which may be from another one. */
export function viewOfNextProject({ showsGuides, editsGuides, matchReference }: View): View {
  return { ...FIRST_VIEW, showsGuides, editsGuides, matchReference };
}

/** The same view when nothing changes. */
export function changedView(view: View, changes: Partial<View>): View {
  const next = { ...view, ...changes };
  // Clips, anything else that is picked, and a panel take each other's place. An event is picked along with its clip.
  const isElsewhere = changes.panel || (changes.picked && changes.picked.kind !== 'event');
  const selectedClipIds = isElsewhere ? [] : next.selectedClipIds;
  const hasClips = selectedClipIds.length > 0;
  const { picked, skinTrackId } = next;
  const staysPicked = picked?.kind === 'event' ? selectedClipIds.includes(picked.clipId) : !hasClips;
  const panel = hasClips ? null : next.panel;
  const showsSkin = panel?.kind === 'grade' && panel.trackId === skinTrackId;
  return sameOrNew(view, {
    ...next,
    selectedClipIds,
    picked: staysPicked ? picked : null,
    panel,
    skinTrackId: showsSkin ? skinTrackId : null,
    // Only what shows can be edited.
    showsGuides: next.showsGuides || changes.editsGuides === true,
  });
}

/** Lets go of what the project no longer has, or no longer has a use for. */
export function viewAfterEdit(view: View, index: ClipIndex): View {
  const selectedClipIds = index.clips(view.selectedClipIds).map(({ id }) => id);
  const { picked, matteClipId, noiseClipId } = view;
  return changedView(view, {
    selectedClipIds,
    ...(picked && !isThere(index, picked) && { picked: null }),
    ...(matteClipId !== null && !hasMatte(index, selectedClipIds, matteClipId) && { matteClipId: null }),
    ...(noiseClipId !== null && !hasNoise(index, selectedClipIds, noiseClipId) && { noiseClipId: null }),
  });
}

function isThere(index: ClipIndex, picked: Picked): boolean {
  const isIt = ({ id }: { readonly id: string }) => picked.kind !== 'caption' && id === picked.eventId;
  switch (picked.kind) {
    case 'event':
      return index.clip(picked.clipId)?.events.some(isIt) ?? false;
    case 'tintEvent':
      return index.project.tint?.events.some(isIt) ?? false;
    case 'caption':
      return storedCaptions(index.project).some((captions) => captions.includes(picked.line));
  }
}

/** The inspector has the keys for both, and shows the first clip. */
function hasMatte(index: ClipIndex, [firstId = '']: readonly string[], clipId: string): boolean {
  return firstId === clipId && activeKey(index.clip(clipId)?.key) !== null;
}

function hasNoise({ project }: ClipIndex, selectedClipIds: readonly string[], clipId: string): boolean {
  const [clip] = noiseClips(project, selectedClipIds);
  const denoise = liveDenoise(clip?.denoise);
  return clip?.id === clipId && denoise !== null && canHearRemoved(denoise);
}

function sameOrNew(view: View, next: View): View {
  const fields = Object.keys(next) as (keyof View)[];
  return fields.every((field) => isSame(view[field], next[field])) ? view : next;
}

function isSame(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other)) return one === other;
  return one.length === other.length && one.every((item, at) => item === other[at]);
}
