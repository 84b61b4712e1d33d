// New drawn clips. All clips of a kind are made from one entry of the media bin.

import { DRAWN_RULES } from '#shared/drawn/drawnKinds';
import { newId } from '#shared/ids';
import { findClips } from '#shared/project/clips';
import type { DrawnKind } from '#shared/types/drawn';
import { defaultTransform, type MediaAsset, type Project } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { namedTrackFor, trackOverPicture } from '../clips/tracks';
import { insertAsset } from '../lay/insert';

/** The sides of an entry's picture in the bin. */
export const ENTRY_PX = 256;

export function drawnEntry({ assets }: Project, kind: DrawnKind): MediaAsset | undefined {
  return assets.find((asset) => asset[kind] === DRAWN_RULES[kind].entry.mark);
}

/**
 * Adds a clip over the picture and selects it: one undo step with its new track and entry. An entry is made of the
 * picture at `picturePath`; without either there is no clip. Answers its id.
 */
export function addDrawn(
  store: ProjectStore,
  kind: DrawnKind,
  picturePath: string | null,
  startSec: number,
): string | null {
  const known = drawnEntry(store.project, kind);
  const entry = known ?? (picturePath === null ? null : newEntry(store, kind, picturePath));
  if (!entry) return null;
  store.edit(() => {
    const { project } = store;
    const { clean, entry: rules } = DRAWN_RULES[kind];
    const { durationSec, trackName } = rules;
    const atSec = store.snapToFrame(startSec);
    const endSec = atSec + durationSec;
    const trackId =
      trackName === null
        ? trackOverPicture(project, atSec, endSec)
        : namedTrackFor(project, trackName, atSec, endSec);
    if (!known) project.assets.push(entry);
    const made = insertAsset(project, { ...entry, durationSec }, atSec, trackId);
    store.changeView({ selectedClipIds: made });
    const { width, height } = project.canvas;
    for (const clip of findClips(project, store.selectedClipIds)) {
      const doc = clean(undefined, width, height);
      Object.assign(clip, { [kind]: doc, transform: defaultTransform('custom') });
    }
    return true;
  });
  return store.selectedClipIds[0] ?? null;
}

function newEntry(store: ProjectStore, kind: DrawnKind, path: string): MediaAsset {
  const { name, durationSec, mark } = DRAWN_RULES[kind].entry;
  return {
    id: newId('asset'),
    path,
    kind: 'image',
    name,
    durationSec,
    [kind]: mark,
    width: ENTRY_PX,
    height: ENTRY_PX,
    fps: null,
    hasVideo: true,
    hasAudio: false,
    version: store.nowMs(),
  };
}
