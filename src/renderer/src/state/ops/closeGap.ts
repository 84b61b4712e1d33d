// Sliding clips left, all by the same amount, until the first of them touches what lies before it.

import { clipEndSec } from '#shared/speed/clipTime';
import { type Project, TIME_EPS } from '#shared/types/project';
import type { ProjectStore } from '../projectStore';
import { deletableClipIds } from './deleteOps';

export interface CloseGapResult {
  /** How many clips took part. */
  moved: number;
  /** 0 when they could not move. */
  amountSec: number;
}

/** The clips with their linked partners, without those on locked tracks. */
export function closeGapClipIds(project: Project, selectedIds: readonly string[]): string[] {
  return deletableClipIds(project, selectedIds);
}

/** How far the clips can move left together. */
export function closeGapAmount(project: Project, clipIds: readonly string[]): number {
  const moving = new Set(clipIds);
  const starts = new Map<string, number[]>();
  const walls = new Map<string, number[]>();
  for (const clip of project.clips) {
    const isMoving = moving.has(clip.id);
    const edges = isMoving ? starts : walls;
    const onTrack = edges.get(clip.trackId) ?? [];
    onTrack.push(isMoving ? clip.timelineStartSec : clipEndSec(clip));
    edges.set(clip.trackId, onTrack);
  }
  let amountSec = Number.POSITIVE_INFINITY;
  for (const [trackId, startsSec] of starts) {
    // From the latest to the earliest, so that the next wall is the last one.
    const ahead = (walls.get(trackId) ?? []).sort((a, b) => b - a);
    let wallSec = 0;
    for (const startSec of startsSec.sort((a, b) => a - b)) {
      while ((ahead.at(-1) ?? Number.POSITIVE_INFINITY) <= startSec + TIME_EPS) {
        wallSec = Math.max(0, ahead.pop() as number);
      }
      amountSec = Math.min(amountSec, startSec - wallSec);
    }
  }
  return Number.isFinite(amountSec) && amountSec > TIME_EPS ? amountSec : 0;
}

export function closeGapLeft(project: Project, clipIds: readonly string[]): number {
  const amountSec = closeGapAmount(project, clipIds);
  if (amountSec === 0) return 0;
  const moving = new Set(clipIds);
  for (const clip of project.clips) {
    if (moving.has(clip.id)) clip.timelineStartSec = Math.max(0, clip.timelineStartSec - amountSec);
  }
  return amountSec;
}

export function closeGapLeftOfSelection(store: ProjectStore): CloseGapResult {
  const clipIds = closeGapClipIds(store.project, store.selectedClipIds);
  if (closeGapAmount(store.project, clipIds) === 0) return { moved: clipIds.length, amountSec: 0 };
  store.checkpoint();
  const amountSec = closeGapLeft(store.project, clipIds);
  store.notify();
  return { moved: clipIds.length, amountSec };
}
