// A single frame of the edit as an edit of its own. Of each file only the picture that shows then is read, however
// long its clip has played and however its speed has changed.

import { buildExportPlan } from '#shared/export/exportPlan';
import { frameSpan } from '#shared/project/frameSpan';
import { playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import type { Clip, Project } from '#shared/types/project';
import { movedBack, tintFrom } from './slices';

export function planOfFrame(project: Project, frame: number): ExportPlan {
  const plan = buildExportPlan(project);
  const { fps } = plan;
  const atSec = frame / fps;
  const clips = new Map(project.clips.map((clip) => [clip.id, clip]));
  const pictures = plan.pictures.flatMap((layer) => {
    const { first, end } = frameSpan(layer, fps);
    const clip = clips.get(layer.clipId);
    if (!clip || frame < first || frame >= end) return [];
    return movedBack(heldLayer(layer, clip, atSec, fps), atSec);
  });
  return { ...plan, durationSec: 1 / fps, pictures, sounds: [], tint: tintFrom(plan, atSec) };
}

/** A fade counts from its beginning, so the picture is held since then; one that is drawn has faded already. */
function heldLayer(layer: PictureLayer, clip: Clip, atSec: number, fps: number): PictureLayer {
  const fades = layer.drawn ? [] : layer.fades;
  const fading = fades.filter(({ fromSec, toSec }) => fromSec < atSec && atSec < toSec);
  const sinceSec = Math.min(atSec, ...fading.map(({ fromSec }) => fromSec));
  const heldSec = Math.ceil((atSec - sinceSec) * fps) / fps;
  const shown = {
    sourceInSec: Math.max(0, playedSourceAt(clip, atSec)),
    speed: playRateAt(clip, atSec),
    leadSec: 0,
    ramp: null,
    padBeforeSec: heldSec,
  };
  return {
    ...layer,
    ...(layer.isImage ? { padBeforeSec: heldSec } : shown),
    ...(layer.ifMoving && { ifMoving: { ...layer.ifMoving, ...shown } }),
    startSec: atSec - heldSec,
    durSec: heldSec + 1 / fps,
    padAfterSec: 0,
  };
}
