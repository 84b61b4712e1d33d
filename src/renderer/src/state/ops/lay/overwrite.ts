// Laying clips over others: whatever lies under them is cut in two, trimmed or removed.

import { ownTimeOf } from '#shared/compose/ownTime';
import { ClipIndex } from '#shared/project/clipIndex';
import { isStill } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { openTrackIds } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { nearestTo } from '../clips/cutPoints';
import { keepPlace } from '../clips/fields';
import { linkGroups, partLinksAt } from '../clips/links';
import { loseJoin } from '../clips/remove';
import { cutClips } from '../clips/split';
import type { TrackRange } from '../clips/tracks';
import { fileReach, moveClipEnd, moveClipStart } from '../time/clipEdges';
import { fillGaps, leftoverSec } from '../time/slivers';

/** Makes room for these clips, new ones or some of the project's own, and puts them into the project. */
export function layClips(project: Project, clips: readonly Clip[]): void {
  const others = indexWithout(project, clips);
  meetCuts(project, clips, others);
  const places = clips.map((clip) => ({
    trackId: clip.trackId,
    startSec: clip.timelineStartSec,
    endSec: clipEndSec(clip),
  }));
  clearPlaces(project, places, clips, others);
}

/** Leaves nothing in these places but the spared clips, which are then in the project. */
export function clearPlaces(
  project: Project,
  places: readonly TrackRange[],
  spared: readonly Clip[],
  index = indexWithout(project, spared),
): void {
  const others = index.project;
  const isCut = cutUnder(others, places, index);
  const gaps = clearUnder(others, places, isCut ? new ClipIndex(others) : index);
  const kept = new Set([...others.clips, ...spared]);
  const own = project.clips.filter((clip) => kept.delete(clip));
  project.clips = [...own, ...kept];
  fillGaps(project, gaps);
}

/** An index of all clips but these. */
export function indexWithout(project: Project, clips: readonly Clip[]): ClipIndex {
  const left = new Set(clips);
  return new ClipIndex({ ...project, clips: project.clips.filter((clip) => !left.has(clip)) });
}

/** A clip that ends less than a frame from a cut ends there: neither it nor the next one loses or leaves a sliver. */
function meetCuts(project: Project, clips: readonly Clip[], index: ClipIndex): void {
  const reachSec = frameSec(project.canvas.fps) - TIME_EPS;
  const laid = new ClipIndex({ ...project, clips: [...clips] });
  for (const clip of clips) {
    const endSec = clipEndSec(clip);
    const near = (from: ClipIndex) => from.clipsBetween(clip.trackId, endSec - reachSec, endSec + reachSec);
    if (near(laid).length > 1) continue;
    const edges = near(index).flatMap((placed) => [placed.startSec, placed.endSec]);
    const cutSec = nearestTo(endSec, edges);
    if (cutSec === undefined || Math.abs(cutSec - endSec) > reachSec) continue;
    const isLongEnough = cutSec - clip.timelineStartSec > reachSec;
    if (isLongEnough && cutSec - endSec <= fileReach(project, clip, 'after')) moveClipEnd(clip, cutSec);
  }
}

/**
 * Cuts what reaches past a place on both sides, where that ends, with its linked partners: they stay beside the
 * piece that they belong to. False when there is no such thing.
 */
function cutUnder(project: Project, places: readonly TrackRange[], index: ClipIndex): boolean {
  const shortestSec = leftoverSec(project);
  /** By link group; a clip without one goes by its own id. */
  const cuts = new Map<string, { readonly clip: Clip; readonly secs: number[] }>();
  for (const { trackId, startSec, endSec } of places) {
    for (const { clip, ...span } of index.clipsBetween(trackId, startSec, endSec)) {
      if (span.startSec >= startSec - shortestSec || span.endSec <= endSec + shortestSec) continue;
      const key = clip.linkGroupId ?? clip.id;
      const known = cuts.get(key);
      if (known) known.secs.push(endSec);
      else cuts.set(key, { clip, secs: [endSec] });
    }
  }
  if (cuts.size === 0) return false;
  const open = openTrackIds(project);
  const groups = linkGroups(project);
  for (const { clip, secs } of cuts.values()) {
    secs.sort((a, b) => a - b);
    const linked = clip.linkGroupId === null ? [clip] : (groups.get(clip.linkGroupId) ?? []);
    const members = linked.filter(({ trackId }) => open.has(trackId));
    partLinksAt([...members, ...cutClips(project, members, secs)], secs);
  }
  return true;
}

/** Answers the places of what was left too short to stay. */
function clearUnder(project: Project, places: readonly TrackRange[], index: ClipIndex): TrackRange[] {
  const shortestSec = leftoverSec(project);
  const gone = new Set<Clip>();
  const gaps: TrackRange[] = [];
  for (const { trackId, startSec, endSec } of places) {
    const noteSliver = (lengthSec: number, gap: Omit<TrackRange, 'trackId'>) => {
      if (lengthSec > TIME_EPS && lengthSec <= shortestSec) gaps.push({ trackId, ...gap });
    };
    for (const { clip } of index.clipsBetween(trackId, startSec, endSec)) {
      const beforeSec = startSec - clip.timelineStartSec;
      const afterSec = clipEndSec(clip) - endSec;
      const isApart = clip.timelineStartSec >= endSec - TIME_EPS || clipEndSec(clip) <= startSec + TIME_EPS;
      if (isApart || gone.has(clip)) continue;
      if (afterSec <= shortestSec) loseJoin(index.touchingAfter(clip));
      const ownTime = ownTimeOf(clip);
      if (beforeSec > shortestSec) {
        moveClipEnd(clip, startSec);
        if (clip.transitionOut) clip.transitionOut = null;
      } else if (afterSec > shortestSec) {
        moveClipStart(clip, endSec);
        loseJoin(clip);
      } else {
        gone.add(clip);
      }
      if (isStill(project, clip)) keepPlace(clip, ownTime);
      noteSliver(beforeSec, { startSec: startSec - beforeSec, endSec: startSec });
      noteSliver(afterSec, { startSec: endSec, endSec: endSec + afterSec });
    }
  }
  project.clips = project.clips.filter((clip) => !gone.has(clip));
  return gaps;
}
