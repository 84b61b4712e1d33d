/*
 * Words the facts about one clip or several as strings under the names in `FACTS`. What does not
 * apply is left out of the record, which is why `ClipFacts` is partial. For one clip, its track
 * and asset decide which facts the helpers add; for several, only the track, the count and the
 * span are told.
 */
import { type Clip, HIGH_CUT_OFF, LOW_CUT_OFF, type MediaAsset } from '#shared/types/project';
import { formatTimecode, shortNumber } from '#shared/words';
import { formatHz, formatVolume } from '../../state/ops/sound/levels';
import type { ProjectStore } from '../../state/projectStore';

/**
 * The types below are drawn from this list, so a name added here becomes a valid `Fact` without
 * further change.
 */
export const FACTS = [
  'Track',
  'Type',
  'Start',
  'End',
  'Length',
  'Source In',
  'Source Out',
  'Volume',
  'Low cut',
  'High cut',
  'Linked',
  'Media',
  'File',
] as const;

export type Fact = (typeof FACTS)[number];
export type ClipFacts = Partial<Record<Fact, string>>;

/** What there is to say about one clip. Its sound is what an edit at the playhead would change. */
export function clipFacts(store: ProjectStore, clip: Clip): ClipFacts {
  const index = store.index();
  const track = index.track(clip.trackId);
  const asset = index.asset(clip.assetId);
  // The track decides, not the media: a clip of a video file on an audio track is sound, gets the
  // volume and cut facts and reads as Audio.
  const isSound = track?.kind === 'audio';
  const endSec = index.endSec(clip);
  const timecode = (sec: number) => formatTimecode(sec, store.project.canvas.fps);
  return {
    Track: track?.name ?? '-',
    Type: typeWord(asset, isSound),
    Start: timecode(clip.timelineStartSec),
    End: timecode(endSec),
    Length: seconds(endSec - clip.timelineStartSec),
    ...(asset?.kind !== 'image' && {
      'Source In': timecode(clip.sourceInSec),
      'Source Out': timecode(clip.sourceOutSec),
    }),
    ...(isSound && soundFacts(store, clip)),
    Linked: linkedWords(store, clip),
    ...(asset && { Media: mediaWords(asset), File: asset.name }),
  };
}

/** What several clips have in common: where they lie. */
export function sharedFacts(store: ProjectStore, clips: readonly Clip[], itemCount: number): ClipFacts {
  const index = store.index();
  const trackIds = new Set(clips.map(({ trackId }) => trackId));
  // Takes the first id, which is used only if the set holds no other.
  const [trackId = ''] = trackIds;
  // Infinity lets the first clip set the start. With no clips it would remain, so callers need to
  // pass at least one.
  let startSec = Number.POSITIVE_INFINITY;
  let endSec = 0;
  // The span runs from the earliest start to the latest end, gaps included: clips at 2 to 5 s and
  // 8 to 10 s give a length of 8.00 s.
  for (const clip of clips) {
    startSec = Math.min(startSec, clip.timelineStartSec);
    endSec = Math.max(endSec, index.endSec(clip));
  }
  const { fps } = store.project.canvas;
  return {
    Track: trackIds.size === 1 ? (index.track(trackId)?.name ?? '-') : `${trackIds.size} tracks`,
    Type: `${itemCount} clips`,
    Start: formatTimecode(startSec, fps),
    End: formatTimecode(endSec, fps),
    Length: seconds(endSec - startSec),
  };
}

/**
 * The order counts: a missing asset is told first whatever the track, and an image is an image on
 * any track.
 */
function typeWord(asset: MediaAsset | undefined, isSound: boolean): string {
  if (!asset) return 'Missing media';
  if (asset.kind === 'image') return 'Image';
  return isSound || asset.kind === 'audio' ? 'Audio' : 'Video';
}

function soundFacts(store: ProjectStore, clip: Clip): ClipFacts {
  const lowCutHz = store.editSoundFor(clip, 'lowCutHz');
  const highCutHz = store.editSoundFor(clip, 'highCutHz');
  // Muted hides the volume figure. A cut at its off limit, or past it, filters nothing worth
  // telling and reads as off.
  return {
    Volume: clip.muted ? 'Muted' : formatVolume(store.editSoundFor(clip, 'volume')),
    'Low cut': lowCutHz > LOW_CUT_OFF ? `below ${formatHz(lowCutHz)}` : 'off',
    'High cut': highCutHz < HIGH_CUT_OFF ? `above ${formatHz(highCutHz)}` : 'off',
  };
}

function linkedWords(store: ProjectStore, clip: Clip): string {
  if (clip.linkGroupId === null) return 'No';
  const isPartner = (other: Clip) => other.id !== clip.id && other.linkGroupId === clip.linkGroupId;
  // A partner that is selected too is named before others of the group. If no other clip has the
  // group id, the clip counts as not linked.
  const partner = store.selectedClips().find(isPartner) ?? store.project.clips.find(isPartner);
  return partner ? `Yes, ${store.index().track(partner.trackId)?.name ?? 'another track'}` : 'No';
}

function mediaWords({ kind, width, height, fps, durationSec }: MediaAsset): string {
  // Parts that are unknown or do not apply come out falsy and are dropped. A 1920 by 1080 image
  // gives just `1920 x 1080`; one without a size falls back to its kind.
  const parts = [
    width && height && `${width} x ${height}`,
    kind === 'video' && fps && `${shortNumber(fps)} fps`,
    kind !== 'image' && seconds(durationSec),
  ];
  return parts.filter(Boolean).join(', ') || kind;
}

function seconds(sec: number): string {
  return `${sec.toFixed(2)} s`;
}
