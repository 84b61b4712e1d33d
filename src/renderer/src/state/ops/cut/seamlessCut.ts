import type { ClipIndex } from '#shared/project/clipIndex';
import { clipEndSec } from '#shared/speed/clipTime';
import { clipSampled } from '#shared/speed/sampledSpeed';
import { endTransition, joinSec } from '#shared/transitions/transitions';
import type { Clip, Project } from '#shared/types/project';
import { SAMPLE_SEC } from '#shared/types/timing';
import { linkGroups, withLinked } from '../clips/links';
import { canCut } from '../clips/split';

/** The clips by the time at which each can be cut, with their linked partners. */
export function seamlessCuts(
  project: Project,
  clips: readonly Clip[],
  sec: number,
  index: ClipIndex,
): Map<number, string[]> {
  const groups = linkGroups(project);
  const cuts = new Map<number, string[]>();
  for (const clip of clips) {
    const [cutSec, ...others] = withLinked(project, clip, groups)
      .filter((one) => canCut(one, sec, project.canvas.fps))
      .map((one) => seamlessCut(project, one, sec, index));
    if (cutSec === undefined || cutSec === null || others.includes(null)) continue;
    cuts.set(cutSec, [...(cuts.get(cutSec) ?? []), clip.id]);
  }
  return cuts;
}

/** What to tell of a clip that can't be cut where it was asked for. */
export function whyWhole(clip: Clip): string {
  return clipSampled(clip)
    ? 'so fast a clip is played in samples of a second and cut between them, but this one is too short.'
    : 'a transition needs this part of the clip whole. Cut further from it, or take the transition off first.';
}

/**
 * Where a cut near this time changes nothing that is seen or heard; null when there is no such place. A transition
 * needs a piece that is as long as itself, and a clip that is played in samples can only be cut between them.
 */
function seamlessCut(project: Project, clip: Clip, sec: number, index: ClipIndex): number | null {
  const startSec = clip.timelineStartSec;
  const endSec = clipEndSec(clip);
  const cutSec = clipSampled(clip) ? sampleStartNear(startSec, endSec, sec) : sec;
  const start = clip.transitionIn;
  const end = endTransition(project, clip, index);
  const startNeedsSec = start ? joinSec(start, clip, index.touchingBefore(clip)) : 0;
  const endNeedsSec = end ? joinSec(end.transition, clip, end.next) : 0;
  const isClear = cutSec - startSec >= startNeedsSec && endSec - cutSec >= endNeedsSec;
  return isClear && canCut(clip, cutSec, project.canvas.fps) ? cutSec : null;
}

/** The nearest start of a sample, but for the first one. */
function sampleStartNear(startSec: number, endSec: number, sec: number): number {
  const last = Math.ceil((endSec - startSec) / SAMPLE_SEC) - 1;
  const nearest = Math.round((sec - startSec) / SAMPLE_SEC);
  return startSec + Math.min(last, Math.max(1, nearest)) * SAMPLE_SEC;
}
