// The plan of an edit of which only one frame is made. Of each file only the picture that shows then is read, however
// long its clip has played and however its speed has changed.

import { buildExportPlan } from '#shared/export/exportPlan';
import { frameSpan } from '#shared/project/frameSpan';
import { playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import type { PlannedLayer } from '#shared/types/exportLayer';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { Clip, Project } from '#shared/types/project';
import type { FileStretch } from '#shared/types/timing';

export function planOfFrame(project: Project, frame: number): ExportPlan {
  const plan = buildExportPlan(project);
  const { fps } = plan;
  const clips = new Map(project.clips.map((clip) => [clip.id, clip]));
  const pictures = plan.pictures.flatMap((layer) => {
    const { first, end } = frameSpan(layer, fps);
    const clip = clips.get(layer.clipId);
    return clip && frame >= first && frame < end ? frozen(layer, clip, frame / fps, 1 / fps) : [];
  });
  return { ...plan, pictures, sounds: [] };
}

/** The layer with nothing but what it shows at a moment. It ends with that frame. */
function frozen(layer: PlannedLayer, clip: Clip, atSec: number, frameSec: number): PlannedLayer {
  const untilThen = { ...layer, durSec: atSec + frameSec - layer.startSec };
  const freeze = (stretch: FileStretch): FileStretch => ({
    ...stretch,
    startSec: atSec,
    durSec: frameSec,
    sourceInSec: Math.max(0, playedSourceAt(clip, atSec)),
    speed: playRateAt(clip, atSec),
    leadSec: 0,
    ramp: null,
  });
  switch (untilThen.kind) {
    case 'film':
      return { ...untilThen, stretch: freeze(untilThen.stretch) };
    case 'still':
      return { ...untilThen, ifMoving: untilThen.ifMoving && freeze(untilThen.ifMoving) };
    case 'strip':
      return { ...untilThen, startSec: atSec, durSec: frameSec };
    case 'movingTitle':
      return untilThen;
  }
}
