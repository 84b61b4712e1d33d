// Placing media on the timeline: a movie with sound becomes a linked pair of clips.

import { newId } from '#shared/ids';
import { ClipIndex } from '#shared/project/clipIndex';
import { frameSec, type TimeRange } from '#shared/project/time';
import {
  type Clip,
  defaultTransform,
  HIGH_CUT_OFF,
  LOW_CUT_OFF,
  type MediaAsset,
  type Project,
  TIME_EPS,
  type Track,
  type TrackKind,
} from '#shared/types/project';
import { cutFinder } from './cutPoints';
import { layClips } from './overwriteOps';
import { addTrack } from './trackOps';

function assetWantsKind(asset: MediaAsset, kind: TrackKind): boolean {
  return kind === 'video' ? asset.kind !== 'audio' : asset.hasAudio && asset.kind !== 'image';
}

/** Answers which tracks have nothing in these places. */
export function isFreeAt(project: Project, places: readonly TimeRange[]): (track: Track) => boolean {
  const index = new ClipIndex(project);
  return ({ id }) =>
    places.every(
      ({ startSec, endSec }) => index.clipsBetween(id, startSec + TIME_EPS, endSec - TIME_EPS).length === 0,
    );
}

/** An unlocked track with nothing in these places: the lowest video or highest audio track, or a new one. */
export function freeTrackOfKind(project: Project, kind: TrackKind, places: readonly TimeRange[]): string {
  const isFree = isFreeAt(project, places);
  const free = project.tracks.filter((track) => track.kind === kind && !track.locked && isFree(track));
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
  // It will meet cuts that are less than a frame away.
  const slackSec = frameSec(project.canvas.fps);
  const place = { startSec: wantedSec + slackSec, endSec: wantedSec + asset.durationSec - slackSec };
  const trackIds = kinds.map((kind) =>
    preferred?.kind === kind ? preferred.id : freeTrackOfKind(project, kind, [place]),
  );
  const start = cutFinder(project, new Set(trackIds))(wantedSec);
  const clips = trackIds.map((trackId, at) => {
    const clip = newClip(asset, trackId, start);
    return { ...clip, linkGroupId, muted: kinds[at] === 'video' && linkGroupId !== null };
  });
  layClips(project, clips);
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
