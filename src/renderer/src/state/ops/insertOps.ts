// Placing media on the timeline: a movie with sound becomes a linked pair of clips.

import { newId } from '#shared/ids';
import { halfFrame } from '#shared/project/time';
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

/**
 * Where clips that are laid on these tracks at a frame start. Hardly a file is whole frames long, so one that ends
 * within half a frame of there is joined: no gap too short to be seen, and nothing cut off its end.
 */
export function joinedStart(project: Project, trackIds: readonly string[], startSec: number): number {
  const reachSec = joinReach(project);
  const near = project.clips
    .filter(({ trackId }) => trackIds.includes(trackId))
    .map(clipEndSec)
    .filter((endSec) => Math.abs(endSec - startSec) <= reachSec);
  return near.length > 0 ? Math.max(...near) : startSec;
}

function joinReach({ canvas }: Project): number {
  return halfFrame(canvas.fps) + TIME_EPS;
}

/** An unlocked track with nothing in that stretch: the lowest video or highest audio track, or a new one. */
export function freeTrackOfKind(project: Project, kind: TrackKind, startSec: number, endSec: number): string {
  const busy = new Set<string>();
  const reachSec = joinReach(project);
  for (const clip of project.clips) {
    const apart = clip.timelineStartSec >= endSec - TIME_EPS || clipEndSec(clip) <= startSec + reachSec;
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
  const wantedSec = Math.max(0, startSec);
  const preferred = project.tracks.find(({ id, locked }) => id === preferredTrackId && !locked);
  const kinds = (['video', 'audio'] as const).filter((kind) => assetWantsKind(asset, kind));
  const linkGroupId = kinds.length === 2 ? newId('link') : null;
  const trackIds = kinds.map((kind) =>
    preferred?.kind === kind
      ? preferred.id
      : freeTrackOfKind(project, kind, wantedSec, wantedSec + asset.durationSec),
  );
  const start = joinedStart(project, trackIds, wantedSec);
  const clips = trackIds.map((trackId, at) => {
    const clip = newClip(asset, trackId, start);
    return { ...clip, linkGroupId, muted: kinds[at] === 'video' && linkGroupId !== null };
  });
  for (const trackId of trackIds) clearRange(project, trackId, start, start + asset.durationSec);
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
