// Placing media on the timeline: a movie with sound becomes a linked pair of clips.

import { newId } from '#shared/ids';
import { frameSec } from '#shared/project/time';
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
import { cutFinder } from '../clips/cutPoints';
import { addTrack, freeTrackOfKind } from '../clips/tracks';
import { layClips } from './overwrite';

function assetWantsKind(asset: MediaAsset, kind: TrackKind): boolean {
  return kind === 'video' ? asset.kind !== 'audio' : asset.hasAudio && asset.kind !== 'image';
}

interface Beginning {
  /** Where the clip begins in its file. */
  readonly sourceInSec?: number;
  /** Where the clip begins on the timeline, in place of the cut that the time means on its track. */
  readonly cutSec?: number;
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
  { sourceInSec = 0, cutSec }: Beginning = {},
): string[] {
  if (!hasLength(asset)) return [];
  const wantedSec = Math.max(0, startSec);
  const preferred = project.tracks.find(({ id, locked }) => id === preferredTrackId && !locked);
  const kinds = (['video', 'audio'] as const).filter((kind) => assetWantsKind(asset, kind));
  const linkGroupId = kinds.length === 2 ? newId('link') : null;
  // It will meet cuts that are less than a frame away.
  const slackSec = frameSec(project.canvas.fps);
  const endSec = wantedSec + asset.durationSec - sourceInSec;
  const place = { startSec: wantedSec + slackSec, endSec: endSec - slackSec };
  const trackIds = kinds.map((kind) =>
    preferred?.kind === kind ? preferred.id : freeTrackOfKind(project, kind, [place]),
  );
  const start = cutSec ?? cutFinder(project, new Set(trackIds))(wantedSec);
  const clips = trackIds.map((trackId, at) => {
    const clip = newClip(asset, trackId, start);
    return { ...clip, sourceInSec, linkGroupId, muted: kinds[at] === 'video' && linkGroupId !== null };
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
