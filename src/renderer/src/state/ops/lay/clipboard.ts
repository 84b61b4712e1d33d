// Copying clips out of a project and into one. What is held is a snapshot: neither later edits nor pasting
// change it.

import { newId } from '#shared/ids';
import { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import { type Clip, type MediaAsset, type Project, TIME_EPS, type TrackKind } from '#shared/types/project';
import { copyOf } from '../../copyOf';
import { expandLinked } from '../../selection';
import { cutFinder } from '../clips/cutPoints';
import { loseJoin } from '../clips/remove';
import { freshIds } from '../clips/split';
import { addTrack } from '../clips/tracks';
import { layClips } from './overwrite';
import { makeRoomForPartners, partnersAmong } from './partners';

export interface ClipboardContent {
  readonly clips: readonly Clip[];
  readonly assets: readonly MediaAsset[];
  /** By the track ids of the project it was copied from. */
  readonly trackKinds: ReadonlyMap<string, TrackKind>;
}

/** The clips with their linked partners and their media; null when there is no such clip. */
export function copyClips(project: Project, clipIds: readonly string[]): ClipboardContent | null {
  const clips = findClips(project, expandLinked(project, clipIds));
  if (clips.length === 0) return null;
  const used = new Set(clips.map(({ assetId }) => assetId));
  return {
    clips: copiesOf(project, clips),
    assets: copyOf(project.assets.filter(({ id }) => used.has(id))),
    trackKinds: new Map(project.tracks.map(({ id, kind }) => [id, kind])),
  };
}

/** The transition of a join only goes along with both of its clips. */
function copiesOf(project: Project, clips: readonly Clip[]): Clip[] {
  const index = new ClipIndex(project);
  const copied = new Set(clips);
  return clips.map((clip) => {
    const copy = copyOf(clip);
    const before = index.touchingBefore(clip);
    if (before && !copied.has(before)) loseJoin(copy);
    return copy;
  });
}

function startOf({ clips }: ClipboardContent): number {
  return Math.min(...clips.map(({ timelineStartSec }) => timelineStartSec));
}

/**
 * Lays the clips over whatever is there, on the tracks they came from; a sound that comes with its picture covers
 * nothing, and goes where there is room. `assets` says which asset stands for each copied one; clips whose asset it
 * lacks are left out. Answers the ids of the new clips.
 */
export function pasteClips(
  project: Project,
  content: ClipboardContent,
  atSec: number,
  assets: ReadonlyMap<string, MediaAsset>,
): string[] {
  const known = new Set(project.assets.map(({ id }) => id));
  project.assets.push(...[...assets.values()].filter(({ id }) => !known.has(id)));
  for (const copied of content.assets) bringCaptions(copied, assets.get(copied.id));

  const firstSec = startOf(content);
  const trackFor = targetTracks(project, content);
  const groupFor = freshIds('link');
  const pasted: Clip[] = [];
  for (const clip of content.clips) {
    const asset = assets.get(clip.assetId);
    if (!asset) continue;
    pasted.push({
      ...copyOf(clip),
      id: newId('clip'),
      assetId: asset.id,
      trackId: trackFor(clip.trackId, asset),
      linkGroupId: clip.linkGroupId === null ? null : groupFor(clip.linkGroupId),
    });
  }
  const first = pasted.filter(({ timelineStartSec }) => timelineStartSec <= firstSec + TIME_EPS);
  const trackIds = first.map(({ trackId }) => trackId);
  const shiftSec = cutFinder(project, new Set(trackIds))(atSec) - firstSec;
  for (const clip of pasted) clip.timelineStartSec += shiftSec;
  project.clips.push(...pasted);
  makeRoomForPartners(project, pasted, partnersAmong(project, pasted, 'video'));
  layClips(project, pasted);
  return pasted.map(({ id }) => id);
}

/** The same file may have its captions in the project that it was copied from, and none here. */
function bringCaptions(copied: MediaAsset, own: MediaAsset | undefined): void {
  if (!own || own.id === copied.id || own.captions || !copied.captions) return;
  const { captions, captionsLanguage, fillers } = copyOf(copied);
  Object.assign(own, {
    captions,
    ...(captionsLanguage && { captionsLanguage }),
    ...(fillers && { fillers }),
  });
}

/** The track of the same id, or one new track in place of each that is locked or missing. */
function targetTracks(project: Project, { trackKinds }: ClipboardContent) {
  const targets = new Map<string, string>();
  return (sourceId: string, asset: MediaAsset): string => {
    const kind = trackKinds.get(sourceId) ?? (asset.kind === 'audio' ? 'audio' : 'video');
    const target =
      targets.get(sourceId) ??
      project.tracks.find(({ id, locked }) => id === sourceId && !locked)?.id ??
      addTrack(project, kind).id;
    targets.set(sourceId, target);
    return target;
  };
}
