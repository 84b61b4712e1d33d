// Which pictures are on screen at a time, in which order, and how each of them looks then. Everything that
// shows the edit asks here, so that all of them agree.

import { clamp01 } from '../easing';
import { activeKey } from '../key/activeKey';
import { eventTransform } from '../lines/placementLines';
import { ClipIndex } from '../project/clipIndex';
import { playedSourceAt } from '../speed/sampledSpeed';
import { isMovingTitle, titleMotionRect } from '../titles/titleMotion';
import { comesWithin, fadeAt, windowContains } from '../transitions/clipWindow';
import type { Drawn, DrawnMotion } from '../types/drawn';
import type { ColorGrade } from '../types/grade';
import type { ChromaKey } from '../types/key';
import { type Clip, type MediaAsset, type Project, TIME_EPS } from '../types/project';
import type { ClipWindow } from '../types/timing';
import type { TitleDoc } from '../types/title';
import { drawnAt, placeClipPicture } from './clipPicture';
import { ownTimeOf } from './ownTime';
import type { PlacedRect } from './placeSource';
import { type SeenClip, seenClips } from './seenAndHeard';

/** One picture on screen at a timeline time. */
export interface PictureAt {
  clip: Clip;
  asset: MediaAsset;
  /** When the clip is drawn, with what its transitions add. */
  window: ClipWindow;
  /** In canvas pixels, before its rotation. */
  rect: PlacedRect;
  /** About the centre of its place. */
  rotationDeg: number;
  /** 0 to 1, its fades included. */
  opacity: number;
  /** 0 to 1: how far a fade dims it to black. */
  black: number;
  /** The second of its file that shows; 0 for a still. */
  sourceSec: number;
  /** What fills the canvas behind a moving title's words. */
  backdrop: string | null;
  /** Applied before fades and dimming, as is the key. */
  grade: ColorGrade | null;
  key: ChromaKey | null;
  /** What the program draws the picture from, as events make it at this time; null when the clip's file is shown. */
  drawn: Drawn | DrawnMotion | null;
}

/** A player at the very end of a file has ended. This far before the end it shows the last picture, however short. */
const LAST_PICTURE_SEC = 0.002;

/**
 * The lowest picture first: its place in the list is its place in the stack. A clip may take its place and look from
 * another time than the second of its file that shows.
 */
export function pictureLayersAt(
  project: Project,
  sec: number,
  index = new ClipIndex(project),
  lookSecOf: (clip: Clip) => number = () => sec,
): PictureAt[] {
  return seenClips(index, { fromSec: sec, toSec: sec + TIME_EPS })
    .filter(({ window }) => windowContains(window, sec))
    .map(({ clip, asset, window, grade }) =>
      pictureAt(project, clip, asset, window, sec, grade, lookSecOf(clip)),
    );
}

/** The clips that come on screen within the next `aheadSec`. */
export function upcomingPictureClips(
  project: Project,
  sec: number,
  aheadSec: number,
  index = new ClipIndex(project),
): SeenClip[] {
  return seenClips(index, { fromSec: sec, toSec: sec + aheadSec }).filter(({ window }) =>
    comesWithin(window.startSec, sec, aheadSec),
  );
}

/** The second of the file that shows: its first or its last picture stays where a transition reaches past it. */
function heldSourceSec(clip: Clip, asset: MediaAsset, sec: number): number {
  if (asset.kind === 'image') return 0;
  const lastSec = Math.max(0, asset.durationSec - LAST_PICTURE_SEC);
  return Math.min(lastSec, Math.max(0, playedSourceAt(clip, sec)));
}

/** The place of a clip's picture at a time, without its transitions. */
function pictureRectAt(
  project: Project,
  clip: Clip,
  asset: MediaAsset,
  sec: number,
): Pick<PictureAt, 'rect' | 'rotationDeg' | 'opacity'> {
  const { width, height } = project.canvas;
  const title = movingTitle(asset);
  if (title) {
    const { startSec, durSec } = ownTimeOf(clip);
    const progress = (sec - startSec) / Math.max(1e-6, durSec);
    const pictureW = asset.width ?? width;
    const pictureH = asset.height ?? height;
    const rect = titleMotionRect(title, pictureW, pictureH, width, height, clip.transform, progress);
    return { rect, rotationDeg: 0, opacity: clip.transform.opacity };
  }
  const transform = eventTransform(clip, sec);
  const rect = placeClipPicture(clip, asset, width, height, transform, sec - clip.timelineStartSec);
  return { rect, rotationDeg: transform.rotationDeg, opacity: transform.opacity };
}

export function pictureAt(
  project: Project,
  clip: Clip,
  asset: MediaAsset,
  window: ClipWindow,
  sec: number,
  grade: ColorGrade | null = null,
  lookSec = sec,
): PictureAt {
  const { rect, rotationDeg, opacity } = pictureRectAt(project, clip, asset, lookSec);
  const fade = fadeAt(window, sec);
  const { width, height } = project.canvas;
  const drawn = drawnAt(clip, asset, width, height, lookSec - clip.timelineStartSec);
  return {
    clip,
    asset,
    window,
    rect,
    rotationDeg,
    opacity: clamp01(opacity * fade.alpha),
    black: fade.black,
    sourceSec: heldSourceSec(clip, asset, sec),
    backdrop: movingTitle(asset)?.background ?? null,
    grade: drawn ? null : grade,
    key: drawn ? null : activeKey(clip.key),
    drawn,
  };
}

/** A title that rolls or crawls; its clip's events do not move it. */
function movingTitle({ title }: MediaAsset): TitleDoc | null {
  return isMovingTitle(title) ? title : null;
}
