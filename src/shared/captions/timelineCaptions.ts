// Captions belong to media files. Those of an edit are worked out from what is heard on the timeline.

import { buildExportPlan } from '#shared/export/exportPlan';
import { layerTimeAt } from '#shared/export/layerTime';
import { type CaptionCue, MIN_CUE_SEC, type TimelineCaptionRef } from '#shared/types/captions';
import type { SoundItem } from '#shared/types/exportPlan';
import type { MediaAsset, Project } from '#shared/types/project';

export function timelineCaptions(project: Project): CaptionCue[] {
  return timelineCaptionRefs(project).map(({ cue }) => cue);
}

export function timelineCaptionRefs(project: Project): TimelineCaptionRef[] {
  const assets = new Map(project.assets.map((asset) => [asset.id, asset]));
  const assetOfClip = new Map(project.clips.map((clip) => [clip.id, assets.get(clip.assetId)]));
  return captionSounds(project)
    .flatMap((sound) => heardCaptions(sound, assetOfClip.get(sound.clipId)))
    .sort((a, b) => a.cue.startSec - b.cue.startSec);
}

/** Every sound of the edit: silence takes no captions away. */
export function captionSounds(project: Project): SoundItem[] {
  return buildExportPlan({
    ...project,
    tracks: project.tracks.map((track) =>
      track.kind === 'audio' ? { ...track, muted: false, hidden: false } : track,
    ),
    clips: project.clips.map((clip) => ({
      ...clip,
      muted: false,
      volume: clip.volume > 0 ? clip.volume : 1,
    })),
  }).sounds;
}

function heardCaptions(sound: SoundItem, asset: MediaAsset | undefined): TimelineCaptionRef[] {
  const { startSec, sourceInSec, sourceDurSec } = sound;
  return (asset?.captions ?? []).flatMap((source) => {
    const fromSec = Math.max(source.startSec, sourceInSec);
    const toSec = Math.min(source.endSec, sourceInSec + sourceDurSec);
    if (!asset || toSec <= fromSec) return [];
    const cue = {
      startSec: startSec + layerTimeAt(sound, fromSec - sourceInSec),
      endSec: startSec + layerTimeAt(sound, toSec - sourceInSec),
      text: source.text,
    };
    return cue.endSec - cue.startSec < MIN_CUE_SEC ? [] : [{ cue, assetId: asset.id, source }];
  });
}
