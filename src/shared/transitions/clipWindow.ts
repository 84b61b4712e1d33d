// The stretch of timeline in which a clip is drawn or heard, and how its transitions shape it: a cross fade
// makes both clips reach into their join, a fade through black gives each of them half of its length.

import { clamp01 } from '../easing';
import type { ClipIndex } from '../project/clipIndex';
import { assetOf } from '../project/clips';
import { findTrack } from '../project/tracks';
import { clipEndSec } from '../speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '../types/project';
import type { ClipWindow, Fade } from '../types/timing';
import { crossfadeSides, endTransition, joinSec, touchingBefore } from './transitions';

/** With an index, neighbours are not searched for. */
export function clipWindow(project: Project, clip: Clip, index?: ClipIndex): ClipWindow {
  const startSec = clip.timelineStartSec;
  const endSec = index ? index.endSec(clip) : clipEndSec(clip);
  const window: ClipWindow = { startSec, endSec, fades: [] };
  shapeStart(window, project, clip, index);
  shapeEnd(window, project, clip, index);
  return window;
}

function shapeStart(window: ClipWindow, project: Project, clip: Clip, index?: ClipIndex): void {
  const transition = clip.transitionIn;
  if (!transition) return;
  const before = touchingBefore(project, clip, index);
  const lengthSec = joinSec(transition, clip, before);
  if (lengthSec <= 0) return;
  const { startSec, fades } = window;
  if (transition.kind === 'fadeBlack') {
    const ownSec = before ? lengthSec / 2 : lengthSec;
    const kind = dimming(project, clip, index);
    fades.push({ kind, dir: 'in', fromSec: startSec, toSec: startSec + ownSec });
    return;
  }
  const sides = before ? crossfadeSides(transition, lengthSec) : { before: 0, after: lengthSec };
  window.startSec = startSec - sides.before;
  fades.push({ kind: 'alpha', dir: 'in', fromSec: window.startSec, toSec: startSec + sides.after });
}

function shapeEnd(window: ClipWindow, project: Project, clip: Clip, index?: ClipIndex): void {
  const end = endTransition(project, clip, index);
  if (!end) return;
  const { transition, next } = end;
  const lengthSec = joinSec(transition, clip, next);
  if (lengthSec <= 0) return;
  const { endSec, fades } = window;
  if (transition.kind === 'fadeBlack') {
    const ownSec = next ? lengthSec / 2 : lengthSec;
    const kind = dimming(project, clip, index);
    fades.push({ kind, dir: 'out', fromSec: endSec - ownSec, toSec: endSec });
    return;
  }
  const sides = next ? crossfadeSides(transition, lengthSec) : { before: lengthSec, after: 0 };
  window.endSec = endSec + sides.after;
  // A moving picture stays: the later one fades in over it.
  if (next && isMovingPicture(project, clip, index)) return;
  fades.push({ kind: 'alpha', dir: 'out', fromSec: endSec - sides.before, toSec: window.endSec });
}

/** Sound and stills cannot be dimmed to black: they fade to nothing. */
function dimming(project: Project, clip: Clip, index?: ClipIndex): Fade['kind'] {
  return isMovingPicture(project, clip, index) ? 'black' : 'alpha';
}

function isMovingPicture(project: Project, clip: Clip, index?: ClipIndex): boolean {
  const track = index ? index.track(clip.trackId) : findTrack(project, clip.trackId);
  if (track?.kind === 'audio') return false;
  const asset = index ? index.asset(clip.assetId) : assetOf(project, clip);
  return asset?.kind !== 'image';
}

export interface FadeLevel {
  /** 0 to 1, a factor on the clip's opacity or gain. */
  alpha: number;
  /** 0 to 1, how far the picture is dimmed to black. */
  black: number;
}

export function fadeAt(window: ClipWindow, sec: number): FadeLevel {
  const level: FadeLevel = { alpha: 1, black: 0 };
  for (const { kind, dir, fromSec, toSec } of window.fades) {
    const done = toSec > fromSec ? clamp01((sec - fromSec) / (toSec - fromSec)) : 1;
    const shown = dir === 'in' ? done : 1 - done;
    if (kind === 'alpha') level.alpha *= shown;
    else level.black = Math.max(level.black, 1 - shown);
  }
  return level;
}

export function windowContains(window: ClipWindow, sec: number): boolean {
  return window.startSec - TIME_EPS <= sec && sec < window.endSec - TIME_EPS;
}

/** Whether what starts then comes within the next `aheadSec`. */
export function comesWithin(startSec: number, sec: number, aheadSec: number): boolean {
  return startSec > sec + TIME_EPS && startSec <= sec + aheadSec;
}

/** Where a clip and its neighbour play at once, in timeline seconds. */
export interface CrossfadeZone {
  fromSec: number;
  toSec: number;
  joinSec: number;
}

/** At the clip's start and at its end. */
export function crossfadeZones(project: Project, clip: Clip, index?: ClipIndex): CrossfadeZone[] {
  const zones: CrossfadeZone[] = [];
  const add = (transition: Clip['transitionIn'], neighbour: Clip | null | undefined, joinAtSec: number) => {
    if (transition?.kind !== 'crossfade' || !neighbour) return;
    const lengthSec = joinSec(transition, clip, neighbour);
    if (lengthSec <= 0) return;
    const { before, after } = crossfadeSides(transition, lengthSec);
    zones.push({ fromSec: joinAtSec - before, toSec: joinAtSec + after, joinSec: joinAtSec });
  };
  if (clip.transitionIn) add(clip.transitionIn, touchingBefore(project, clip, index), clip.timelineStartSec);
  const end = endTransition(project, clip, index);
  if (end) add(end.transition, end.next, clipEndSec(clip));
  return zones;
}
