import { assetOf } from '#shared/project/clips';
import { fileAfterSec } from '#shared/speed/clipTime';
import { crossfadeSides, endTransition } from '#shared/transitions/transitions';
import type { Clip, Project } from '#shared/types/project';

// How much a clip can give to a cross fade at one of its ends.

/** Timeline seconds of the clip's file that lie before its in point or after its out point. */
export function fileReach(project: Project, clip: Clip, side: 'before' | 'after'): number {
  const asset = assetOf(project, clip);
  if (!asset || asset.kind === 'image') return Number.POSITIVE_INFINITY;
  if (side === 'before') return Math.max(0, clip.sourceInSec / clip.speed);
  return fileAfterSec(clip, asset.durationSec);
}

/** Timeline seconds at an edge of the clip that a transition there already takes. */
export function edgeInUse(project: Project, clip: Clip, edge: 'in' | 'out'): number {
  const transition = edge === 'in' ? clip.transitionIn : endTransition(project, clip)?.transition;
  if (!transition) return 0;
  const sides = crossfadeSides(transition, transition.durationSec);
  return edge === 'in' ? sides.after : sides.before;
}
