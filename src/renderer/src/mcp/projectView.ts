// The edit as an assistant reads it.

import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip, MediaAsset } from '#shared/types/project';
import type { ProjectStore } from '../state/projectStore';

/**
 * Builds a plain object that can go straight into JSON. Clips are listed by their start on the
 * timeline, in a sorted copy that leaves the project's own order alone; the other lists keep
 * theirs. Fields that fall back to null stay visible in the JSON text, where undefined would drop
 * the key.
 */
export function projectView(store: ProjectStore) {
  const { project, projectPath, playheadSec, view } = store;
  const { name, canvas, tracks, assets, clips, markers } = project;
  return {
    name,
    file: projectPath,
    unsavedChanges: store.hasUnsavedChanges(),
    canvas: { width: canvas.width, height: canvas.height, fps: canvas.fps },
    durationSec: rounded(store.timelineDurationSec()),
    playheadSec: rounded(playheadSec),
    tracks: tracks.map(({ id, kind, name, muted, hidden, locked }) => ({
      id,
      kind,
      name,
      muted,
      hidden,
      locked,
    })),
    media: assets.map(mediaView),
    clips: clips
      .toSorted((a, b) => a.timelineStartSec - b.timelineStartSec)
      .map((clip) => clipView(clip, store.getAsset(clip.assetId))),
    markers: markers.map(({ atSec, name = '' }) => ({ atSec: rounded(atSec), name })),
    selectedClipIds: view.selectedClipIds,
    flagsSec: view.flags.map(rounded),
    ghostSec: view.ghost?.atSec ?? null,
  };
}

/**
 * Captions are given as a count, 0 when there are none, which keeps their text out of the answer.
 */
function mediaView({ id, name, kind, path, durationSec, width, height, hasAudio, captions }: MediaAsset) {
  return {
    id,
    name,
    kind,
    path,
    durationSec: rounded(durationSec),
    width,
    height,
    hasAudio,
    captions: captions?.length ?? 0,
  };
}

/**
 * Start and end are timeline times, while the fileIn and fileOut pair comes from the clip's source
 * times. If the asset is not found, only mediaName turns null. Events are just counted.
 */
function clipView(clip: Clip, asset: MediaAsset | undefined) {
  const { speed, volume, muted, transform } = clip;
  return {
    id: clip.id,
    trackId: clip.trackId,
    mediaId: clip.assetId,
    mediaName: asset?.name ?? null,
    startSec: rounded(clip.timelineStartSec),
    endSec: rounded(clipEndSec(clip)),
    fileInSec: rounded(clip.sourceInSec),
    fileOutSec: rounded(clip.sourceOutSec),
    speed,
    volume,
    muted,
    scale: transform.scale,
    x: transform.x,
    y: transform.y,
    fit: transform.fitMode,
    events: clip.events.length,
    transitionIn: clip.transitionIn ?? null,
    transitionOut: clip.transitionOut ?? null,
    anchorInFileSec: clip.anchorIn ?? null,
    anchorOutFileSec: clip.anchorOut ?? null,
    linkGroupId: clip.linkGroupId,
  };
}

/** To the thousandth, halves up. */
function rounded(sec: number): number {
  // 1.23456 becomes 1234.56, then 1235, then 1.235. Residue of floating point sums goes too:
  // 0.30000000000000004 reads 0.3.
  return Math.round(sec * 1000) / 1000;
}
