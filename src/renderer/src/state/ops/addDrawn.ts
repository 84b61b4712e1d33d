// New highlights and shapes. All clips of a kind are made from one entry of the media bin.

import { DRAWN_DOCS, traitsOf } from '#shared/compose/clipKinds';
import { newId } from '#shared/ids';
import { findClips } from '#shared/project/clips';
import { HIGHLIGHT_SEC } from '#shared/types/highlight';
import { defaultTransform, type MediaAsset, type Project } from '#shared/types/project';
import { SHAPE_SEC } from '#shared/types/shape';
import type { ProjectStore } from '../projectStore';
import { shapeTrackFor, trackOverPicture } from './drawnTracks';
import { insertAsset } from './insertOps';

type Entry = Pick<MediaAsset, 'name' | 'durationSec' | 'highlight' | 'shape'>;

export const DRAWN_ENTRIES = {
  highlight: { name: 'Highlight', durationSec: HIGHLIGHT_SEC, highlight: true },
  rect: { name: 'Rectangle', durationSec: SHAPE_SEC, shape: 'rect' },
} satisfies Record<string, Entry>;

export type NewDrawn = keyof typeof DRAWN_ENTRIES;

/** The sides of an entry's picture in the bin. */
export const ENTRY_PX = 256;

export function drawnEntry({ assets }: Project, what: NewDrawn): MediaAsset | undefined {
  const { highlight, shape }: Entry = DRAWN_ENTRIES[what];
  return assets.find((asset) => (highlight ? asset.highlight : asset.shape === shape));
}

/**
 * Adds a clip over the picture and selects it: one undo step with its new track and entry. An entry is made of the
 * picture at `picturePath`; without either there is no clip. Answers its id.
 */
export function addDrawn(
  store: ProjectStore,
  what: NewDrawn,
  picturePath: string | null,
  startSec: number,
): string | null {
  const known = drawnEntry(store.project, what);
  const entry = known ?? (picturePath === null ? null : newEntry(store, DRAWN_ENTRIES[what], picturePath));
  const kind = traitsOf(entry).drawnFrom;
  if (!entry || !kind) return null;
  store.edit(() => {
    const { project } = store;
    const { durationSec } = DRAWN_ENTRIES[what];
    const atSec = store.snapToFrame(startSec);
    const trackFor = kind === 'shape' ? shapeTrackFor : trackOverPicture;
    const trackId = trackFor(project, atSec, atSec + durationSec);
    if (!known) project.assets.push(entry);
    store.selectedClipIds = insertAsset(project, { ...entry, durationSec }, atSec, trackId);
    const { width, height } = project.canvas;
    for (const clip of findClips(project, store.selectedClipIds)) {
      const doc = DRAWN_DOCS[kind].clean(undefined, width, height);
      Object.assign(clip, { [kind]: doc, transform: defaultTransform('custom') });
    }
    return true;
  });
  return store.selectedClipIds[0] ?? null;
}

function newEntry(store: ProjectStore, entry: Entry, path: string): MediaAsset {
  return {
    id: newId('asset'),
    path,
    kind: 'image',
    ...entry,
    width: ENTRY_PX,
    height: ENTRY_PX,
    fps: null,
    hasVideo: true,
    hasAudio: false,
    version: store.nowMs(),
  };
}
