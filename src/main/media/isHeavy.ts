import type { FileFacts } from './facts';
import { readKeyFrameGap } from './measure';

/** As wide as the pictures of preview copies. */
const COPY_SIDE = 1920;
/** Cameras and phones write a key frame each second, preview copies two. */
const USUAL_GAP_SEC = 2;

/** Whether a preview copy would be easier to play than the film itself. */
export async function isHeavy({ movie, readPath, durationSec }: FileFacts): Promise<boolean> {
  if (!movie) return false;
  if (Math.max(movie.width ?? 0, movie.height ?? 0) > COPY_SIDE) return true;
  const places = [0, 0.3, 0.6].map((share) => share * durationSec);
  return (await readKeyFrameGap(readPath, places, 2 * USUAL_GAP_SEC)) > USUAL_GAP_SEC;
}
