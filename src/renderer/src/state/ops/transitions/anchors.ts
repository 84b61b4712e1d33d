import { clipContains, findClip, findClips } from '#shared/project/clips';
import { markEps } from '#shared/project/time';
import { clipDurationSec, sourceTimeAt, timelineTimeAt } from '#shared/speed/clipTime';
import type { Clip, Project } from '#shared/types/project';
import { expandLinked } from '../../selection';
import { setClipField } from '../clips/fields';

// An anchor marks a frame of a clip's file near its start or its end. Two clips dragged over each other pull
// their anchored frames together, and the drop joins them there.

export type AnchorSide = 'in' | 'out';

export type AnchorToggle = { done: 'set' | 'moved' | 'removed'; side: AnchorSide } | { refused: string };

export interface AnchorPull {
  /** To be added to the start of every moving clip. */
  offset: number;
  /** Where the anchors then meet on the timeline. */
  atSec: number;
}

/** How near to each other anchors pull, on screen. */
export const ANCHOR_PULL_PX = 30;

export const NO_CLIP_TO_ANCHOR = 'no clip under the playhead. Move the playhead onto a clip first.';

const ANCHOR_EPS = 0.0001;

const FIELDS = { in: 'anchorIn', out: 'anchorOut' } as const;

/** The anchor's source time; null without one, and while it lies in a part that was trimmed away. */
function anchorSource(clip: Clip, side: AnchorSide): number | null {
  const sec = clip[FIELDS[side]] ?? null;
  if (sec === null) return null;
  const inside = sec >= clip.sourceInSec - ANCHOR_EPS && sec <= clip.sourceOutSec + ANCHOR_EPS;
  return inside ? sec : null;
}

export function anchorTimelineSec(clip: Clip, side: AnchorSide): number | null {
  const sec = anchorSource(clip, side);
  return sec === null ? null : timelineTimeAt(clip, sec);
}

function anchorSideAt(clip: Clip, sec: number): AnchorSide {
  return sec - clip.timelineStartSec < clipDurationSec(clip) / 2 ? 'in' : 'out';
}

export function setAnchor(clip: Clip, side: AnchorSide, sourceSec: number | null): void {
  if (sourceSec === null) delete clip[FIELDS[side]];
  else setClipField(clip, FIELDS[side], sourceSec);
}

/** Anchors the frame at this time, or removes the anchor that already stands there, on linked partners too. */
export function toggleAnchor(project: Project, clipId: string, sec: number, epsSec: number): AnchorToggle {
  const clip = findClip(project, clipId);
  if (!clip || !clipContains(clip, sec)) return { refused: NO_CLIP_TO_ANCHOR };
  const side = anchorSideAt(clip, sec);
  const nowSec = anchorTimelineSec(clip, side);
  const removing = nowSec !== null && Math.abs(nowSec - sec) <= epsSec;
  const hadOne = (clip[FIELDS[side]] ?? null) !== null;
  for (const id of expandLinked(project, [clipId])) {
    const linked = findClip(project, id);
    if (!linked) continue;
    if (removing) setAnchor(linked, side, null);
    else if (clipContains(linked, sec)) setAnchor(linked, side, sourceTimeAt(linked, sec));
  }
  return { done: removing ? 'removed' : hadOne ? 'moved' : 'set', side };
}

/** The smallest move that puts an anchor of a moving clip onto one of a clip that stays, within the reach. */
export function anchorPull(
  project: Project,
  movingIds: readonly string[],
  reachSec: number,
): AnchorPull | null {
  const moving = new Set(movingIds);
  const isAnchored = (clip: Clip) => anchorSource(clip, 'in') !== null || anchorSource(clip, 'out') !== null;
  if (!findClips(project, movingIds).some(isAnchored)) return null;
  const anchored = project.clips
    .filter(isAnchored)
    .map((clip) => ({ clip, inSec: anchorTimelineSec(clip, 'in'), outSec: anchorTimelineSec(clip, 'out') }));
  const staying = anchored.filter(({ clip }) => !moving.has(clip.id));
  let best: AnchorPull | null = null;
  let limitSec = reachSec;
  const offer = (fromSec: number | null, toSec: number | null, inOrder: (offset: number) => boolean) => {
    if (fromSec === null || toSec === null) return;
    const offset = toSec - fromSec;
    if (Math.abs(offset) > limitSec || !inOrder(offset)) return;
    best = { offset, atSec: toSec };
    limitSec = Math.abs(offset);
  };
  for (const mover of anchored) {
    if (!moving.has(mover.clip.id)) continue;
    const startSec = mover.clip.timelineStartSec;
    for (const still of staying) {
      if (still.clip.trackId !== mover.clip.trackId) continue;
      const stillSec = still.clip.timelineStartSec;
      offer(mover.inSec, still.outSec, (offset) => stillSec < startSec + offset);
      offer(mover.outSec, still.inSec, (offset) => startSec + offset < stillSec);
    }
  }
  return best;
}

/** Whether the earlier clip's end anchor and the later clip's start anchor play on the same frame. */
export function anchorsMeet(earlier: Clip, later: Clip, fps: number): boolean {
  const outSec = anchorTimelineSec(earlier, 'out');
  const inSec = anchorTimelineSec(later, 'in');
  return outSec !== null && inSec !== null && Math.abs(outSec - inSec) <= markEps(fps);
}
