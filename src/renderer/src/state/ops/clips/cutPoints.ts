// The starts and ends of clips: places to jump to, and what a command at a frame beside one of them means.

import { frameFrom } from '#shared/project/frameSpan';
import { frameSec, halfFrame } from '#shared/project/time';
import { countBelow } from '#shared/sorted';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS, type TrackKind } from '#shared/types/project';

/** Hardly a file is whole frames long, so most cuts lie between two frames. This is the first one that shows a cut. */
export function frameOfCut(sec: number, fps: number): number {
  return frameFrom(sec, fps) / fps;
}

/** The frames of all cuts, in order. */
export function cutPoints({ clips, canvas }: Project): number[] {
  const points = new Set(edgesOf(clips).map((sec) => frameOfCut(sec, canvas.fps)));
  return [...points].sort((a, b) => a - b);
}

export function nextCutAfter(project: Project, sec: number): number | null {
  const eps = halfFrame(project.canvas.fps);
  return cutPoints(project).find((point) => point > sec + eps) ?? null;
}

export function prevCutBefore(project: Project, sec: number): number | null {
  const eps = halfFrame(project.canvas.fps);
  return cutPoints(project).findLast((point) => point < sec - eps) ?? null;
}

/** The frame of the nearest cut within reach, or the time itself. */
export function cutWithin(project: Project, sec: number, reachSec: number): number {
  const nearest = nearestTo(sec, edgesOf(project.clips));
  const isNear = nearest !== undefined && Math.abs(nearest - sec) <= reachSec;
  return isNear ? frameOfCut(nearest, project.canvas.fps) : sec;
}

/**
 * Answers which cut a time means: the edge of a clip that lies less than a frame away, a picture's before a sound's,
 * or the time itself. Without this a command beside a cut would leave slivers.
 */
export function cutFinder(project: Project, trackIds?: ReadonlySet<string>): (sec: number) => number {
  const reachSec = frameSec(project.canvas.fps) - TIME_EPS;
  const edgesByKind = (['video', 'audio'] as const).map((kind) => sortedEdges(project, kind, trackIds));
  return (sec) => {
    for (const edges of edgesByKind) {
      const at = countBelow(edges, sec);
      const nearest = nearestTo(sec, edges.slice(Math.max(0, at - 1), at + 1));
      if (nearest !== undefined && Math.abs(nearest - sec) < reachSec) return nearest;
    }
    return sec;
  };
}

/** The earliest cut less than a frame away on any track, or the time itself. */
export function firstCutBeside({ clips, canvas }: Project, sec: number): number {
  const reachSec = frameSec(canvas.fps) - TIME_EPS;
  const near = edgesOf(clips).filter((edge) => Math.abs(edge - sec) < reachSec);
  return near.length > 0 ? Math.min(...near) : sec;
}

export function nearestTo(sec: number, edges: readonly number[]): number | undefined {
  let nearest: number | undefined;
  for (const edge of edges) {
    if (nearest === undefined || Math.abs(edge - sec) < Math.abs(nearest - sec)) nearest = edge;
  }
  return nearest;
}

function sortedEdges({ tracks, clips }: Project, kind: TrackKind, trackIds?: ReadonlySet<string>): number[] {
  const ids = new Set(tracks.filter((track) => track.kind === kind).map(({ id }) => id));
  const onTracks = clips.filter(({ trackId }) => ids.has(trackId) && (trackIds?.has(trackId) ?? true));
  return edgesOf(onTracks).sort((a, b) => a - b);
}

function edgesOf(clips: readonly Clip[]): number[] {
  return clips.flatMap((clip) => [clip.timelineStartSec, clipEndSec(clip)]);
}
