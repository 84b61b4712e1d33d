// How solid a shape is as a whole, which is its clip's own opacity.

import { clampOpacity, opacityAtOffset } from '#shared/lines/placementLines';
import type { Clip } from '#shared/types/project';
import { currentEvent, pinNextEvent } from '../clips/eventValues';
import type { ClipEdit } from './clipEdits';
import { drawnClips } from './docs';

/** The opacity that an edit at this time changes, 0 to 1. */
export function editOpacityAt(clip: Clip, timelineSec: number, eps: number): number {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  if (!event) return clampOpacity(clip.transform.opacity);
  return event.opacity ?? opacityAtOffset(clip, event.atSec);
}

export function opacityEdit(value: number): ClipEdit {
  const opacity = clampOpacity(value);
  return (project, clipIds, timelineSec, eps) => {
    const clips = drawnClips(project, clipIds, 'shape').filter(
      (clip) => Math.abs(opacity - editOpacityAt(clip, timelineSec, eps)) > 1e-9,
    );
    for (const clip of clips) {
      const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
      pinNextEvent(clip, event, 'opacity', (offsetSec) => opacityAtOffset(clip, offsetSec));
      (event ?? clip.transform).opacity = opacity;
    }
    return clips.length > 0;
  };
}
