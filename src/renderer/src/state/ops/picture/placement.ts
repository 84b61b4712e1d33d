// Where a picture stands on the canvas, and the rules that keep it in bounds there.

import { placeClipPicture } from '#shared/compose/clipPicture';
import { assetOf, findClips } from '#shared/project/clips';
import { outerLineOffset } from '#shared/titles/titleLayout';
import { type Clip, type FitMode, MAX_SCALE, MIN_SCALE, type Project } from '#shared/types/project';
import { currentEvent, type Placement } from '../clips/eventValues';

/** How far a picture's centre may lie from the canvas's centre, in canvas pixels each way. */
export interface OffsetLimit {
  x: number;
  y: number;
}

export type PlacementChange = Partial<Placement>;

function largestScale(clip: Clip): number {
  return clip.events.reduce((largest, { scale }) => Math.max(largest, scale), clip.transform.scale);
}

/**
 * A small picture can go until its centre reaches the canvas's edge, a large one until its edge reaches the
 * canvas's centre. Taken at the largest scale, so that a place stays allowed while an event zooms in.
 */
export function offsetLimit(project: Project, clip: Clip): OffsetLimit {
  const { width, height } = project.canvas;
  const transform = { ...clip.transform, scale: largestScale(clip) };
  const asset = assetOf(project, clip);
  const placed = placeClipPicture(clip, asset, width, height, transform);
  const limit = { x: Math.max(width, placed.width) / 2, y: Math.max(height, placed.height) / 2 };
  // What is seen of a title are its words, and those may stand far from its centre.
  if (asset?.title) limit.y += outerLineOffset(asset.title, width, height) * transform.scale;
  return limit;
}

export function pictureClips(project: Project, clipIds: readonly string[]): Clip[] {
  const tracks = new Set(project.tracks.filter(({ kind }) => kind === 'video').map(({ id }) => id));
  return findClips(project, clipIds).filter(({ trackId }) => tracks.has(trackId));
}

function clampScale(scale: number): number {
  return Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale));
}

function clampOffset(value: number, limit: number): number {
  return Math.min(limit, Math.max(-limit, value));
}

export function editValuesAt(clip: Clip, timelineSec: number, eps: number): Placement {
  const { scale, x, y } = currentEvent(clip, timelineSec - clip.timelineStartSec, eps) ?? clip.transform;
  return { scale, x, y };
}

export function setValuesAt(
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
  change: PlacementChange,
): boolean {
  let changed = false;
  for (const clip of pictureClips(project, clipIds)) {
    const target = currentEvent(clip, timelineSec - clip.timelineStartSec, eps) ?? clip.transform;
    const limit = offsetLimit(project, clip);
    const wanted: PlacementChange = {};
    if (change.scale !== undefined) wanted.scale = clampScale(change.scale);
    if (change.x !== undefined) wanted.x = clampOffset(change.x, limit.x);
    if (change.y !== undefined) wanted.y = clampOffset(change.y, limit.y);
    for (const key of ['scale', 'x', 'y'] as const) {
      const value = wanted[key];
      if (value === undefined || Math.abs(target[key] - value) <= 1e-9) continue;
      target[key] = value;
      changed = true;
    }
  }
  return changed;
}

/** "fill" and "fit" also centre the picture at its natural size. */
export function setClipFitMode(project: Project, clipIds: readonly string[], mode: FitMode): void {
  for (const { transform } of pictureClips(project, clipIds)) {
    transform.fitMode = mode;
    if (mode !== 'custom') Object.assign(transform, { x: 0, y: 0, scale: 1 });
  }
}
