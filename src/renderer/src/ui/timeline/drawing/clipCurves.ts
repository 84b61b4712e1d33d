import { type SoundKey, soundOnLine, soundPoints } from '#shared/sound/soundLines';
import { offsetOnPieces, speedPieces, speedPoints } from '#shared/speed/speedRamp';
import type { Clip } from '#shared/types/project';

// What a clip does over its time, prepared for many questions about one clip. All take an offset from its start.

/** The source second that plays. */
export function sourceTimes(clip: Clip): (offsetSec: number) => number {
  const { sourceInSec, speed } = clip;
  const points = clip.events.length > 0 ? speedPoints(clip) : null;
  if (!points) return (offsetSec) => sourceInSec + offsetSec * speed;
  const pieces = speedPieces(points);
  return (offsetSec) => sourceInSec + (offsetSec > 0 ? offsetOnPieces(pieces, offsetSec) : offsetSec * speed);
}

export function soundValues(clip: Clip, key: SoundKey): (offsetSec: number) => number {
  const points = clip.events.length > 0 ? soundPoints(clip, key) : null;
  if (points) return (offsetSec) => soundOnLine(key, points, offsetSec);
  const value = clip[key];
  return () => value;
}
