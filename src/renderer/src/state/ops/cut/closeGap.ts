// Sliding clips left, all by the same amount, until the first of them touches what lies before it.

import { ClipIndex } from '#shared/project/clipIndex';
import { clipsOnTrack, findClips } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Project, TIME_EPS } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { loseJoin } from '../clips/remove';
import { deletableClipIds } from './deleteClips';

/**
 * Slides the selected clips left by one shared distance, so the spacing among them stays as it
 * was. The selection becomes a list of deletable clip ids, and the smallest distance found on any
 * track decides for all. Only a distance above TIME_EPS leads to a checkpoint, the move and a
 * notification, in that order.
 */
export interface CloseGapResult {
  /** How many clips took part. */
  moved: number;
  /** 0 when the clips could not move. */
  amountSec: number;
}

/** How far the clips can move left together. */
function closeGapAmount(project: Project, clipIds: readonly string[]): number {
  // Moving clips are no walls to each other: behind a staying clip that ends at 4 s, moving ones
  // at 6 s and 9 s give 2 and 5, so both move by 2.
  const moving = new Set(clipIds);
  let amountSec = Number.POSITIVE_INFINITY;
  for (const { id } of project.tracks) {
    let wallSec = 0;
    for (const clip of clipsOnTrack(project, id)) {
      if (moving.has(clip.id)) amountSec = Math.min(amountSec, clip.timelineStartSec - wallSec);
      else wallSec = clipEndSec(clip);
    }
  }
  return Number.isFinite(amountSec) && amountSec > TIME_EPS ? amountSec : 0;
}

export function closeGapLeft(project: Project, clipIds: readonly string[]): number {
  const amountSec = closeGapAmount(project, clipIds);
  if (amountSec === 0) return 0;
  const index = new ClipIndex(project);
  const moving = new Set(findClips(project, clipIds));
  for (const clip of moving) {
    // Asked before any start changes: a staying clip that touched a moving one loses its
    // transition, because the two are about to part.
    const next = index.touchingAfter(clip);
    if (next && !moving.has(next)) loseJoin(next);
  }
  for (const clip of moving) clip.timelineStartSec = Math.max(0, clip.timelineStartSec - amountSec);
  return amountSec;
}

export function closeGapLeftOfSelection(store: ProjectStore): CloseGapResult {
  const clipIds = deletableClipIds(store.project, store.selectedClipIds);
  if (closeGapAmount(store.project, clipIds) === 0) return { moved: clipIds.length, amountSec: 0 };
  store.checkpoint();
  const amountSec = closeGapLeft(store.project, clipIds);
  store.notify();
  return { moved: clipIds.length, amountSec };
}
