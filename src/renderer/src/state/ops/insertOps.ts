// Placing media on the timeline: a movie with sound becomes a linked pair of clips.

import { newId } from '#shared/ids';
import { clipEndSec } from '#shared/speed/clipTime';
import {
  type Clip,
  defaultTransform,
  HIGH_CUT_OFF,
  LOW_CUT_OFF,
  type MediaAsset,
  type Project,
  TIME_EPS,
  type TrackKind,
} from '#shared/types/project';
import { clearRange } from './overwriteOps';
import { addTrack } from './trackOps';

export function assetWantsKind(asset: MediaAsset, kind: TrackKind): boolean {
  return kind === 'video' ? asset.kind !== 'audio' : asset.hasAudio && asset.kind !== 'image';
}

/** An unlocked track with nothing in that stretch: the lowest video or highest audio track, or a new one. */
export function freeTrackOfKind(project: Project, kind: TrackKind, startSec: number, endSec: number): string {
  const busy = new Set<string>();
  for (const clip of project.clips) {
    const apart = clip.timelineStartSec >= endSec - TIME_EPS || clipEndSec(clip) <= startSec + TIME_EPS;
    if (!apart) busy.add(clip.trackId);
  }
  const free = project.tracks.filter((track) => track.kind === kind && !track.locked && !busy.has(track.id));
  const nearest = kind === 'video' ? free.at(-1) : free[0];
  return (nearest ?? addTrack(project, kind)).id;
}

/**
 * Lays the asset over whatever is there, on the preferred track where that is unlocked and of the right kind.
 * Answers the picture clip's id, then the sound clip's; none for media without a length.
 */
export function insertAsset(
  project: Project,
  asset: MediaAsset,
  startSec: number,
  preferredTrackId: string | null,
): string[] {
  if (!hasLength(asset)) return [];
  const start = Math.max(0, startSec);
  const end = start + asset.durationSec;
  const preferred = project.tracks.find(({ id, locked }) => id === preferredTrackId && !locked);
  const kinds = (['video', 'audio'] as const).filter((kind) => assetWantsKind(asset, kind));
  const linkGroupId = kinds.length === 2 ? newId('link') : null;
  const clips = kinds.map((kind) => {
    const trackId = preferred?.kind === kind ? preferred.id : freeTrackOfKind(project, kind, start, end);
    const clip = newClip(asset, trackId, start);
    return { ...clip, linkGroupId, muted: kind === 'video' && linkGroupId !== null };
  });
  for (const { trackId } of clips) clearRange(project, trackId, start, end);
  project.clips.push(...clips);
  return clips.map(({ id }) => id);
}

function hasLength({ durationSec }: MediaAsset): boolean {
  return durationSec > TIME_EPS;
}

function newClip(asset: MediaAsset, trackId: string, timelineStartSec: number): Clip {
  return {
    id: newId('clip'),
    assetId: asset.id,
    trackId,
    timelineStartSec,
    sourceInSec: 0,
    sourceOutSec: asset.durationSec,
    speed: 1,
    linkGroupId: null,
    volume: 1,
    muted: false,
    lowCutHz: LOW_CUT_OFF,
    highCutHz: HIGH_CUT_OFF,
    transform: defaultTransform(asset.kind === 'image' ? 'fit' : 'fill'),
    events: [],
  };
}

/** Adds a track for the asset's clip of this kind; without such a clip no track is added. */
export function insertAssetOnNewTrack(
  project: Project,
  asset: MediaAsset,
  startSec: number,
  kind: TrackKind,
): string[] {
  const track = hasLength(asset) && assetWantsKind(asset, kind) ? addTrack(project, kind) : null;
  return insertAsset(project, asset, startSec, track?.id ?? null);
}
