import type { Clip } from '#shared/types/project';

/** Plays the clip this many times faster and draws its start towards a time by the same factor: no frame is lost. */
export function squeezeClip(clip: Clip, towardsSec: number, factor: number): void {
  clip.timelineStartSec = towardsSec + (clip.timelineStartSec - towardsSec) / factor;
  clip.speed *= factor;
  for (const event of clip.events) {
    event.atSec /= factor;
    event.durSec /= factor;
    if (event.speed !== undefined) event.speed *= factor;
  }
}
