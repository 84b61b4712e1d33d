// Which pictures are on screen at a time, in which order, and how each of them looks then. Everything that
// shows the edit asks here, so that all of them agree.

import { docAtOffset } from '#shared/drawnParams';
import { clamp01 } from '#shared/easing';
import { activeKey } from '#shared/key/activeKey';
import { eventTransform } from '#shared/lines/placementLines';
import { ClipIndex } from '#shared/project/clipIndex';
import { clipDurationSec } from '#shared/speed/clipTime';
import { playedSourceAt } from '#shared/speed/sampledSpeed';
import { isMovingTitle, titleMotionRect } from '#shared/titles/titleMotion';
import { comesWithin, fadeAt, windowContains } from '#shared/transitions/clipWindow';
import type { ColorGrade } from '#shared/types/grade';
import { HIGHLIGHT_EVENT_KEYS, type HighlightDoc } from '#shared/types/highlight';
import type { ChromaKey } from '#shared/types/key';
import type { MotionDoc } from '#shared/types/motion';
import type { Clip, MediaAsset, Project } from '#shared/types/project';
import { SHAPE_EVENT_KEYS, type ShapeDoc } from '#shared/types/shape';
import type { ClipWindow } from '#shared/types/timing';
import type { TitleDoc } from '#shared/types/title';
import { highlightOf, motionOf, placeClipPicture, shapeOf } from './clipPicture';
import type { PlacedRect } from './placeSource';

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
  /** Set for what the program draws itself, with its events glided to this time. */
  highlight: HighlightDoc | null;
  shape: ShapeDoc | null;
  motion: MotionDoc | null;
}

export interface UpcomingPicture {
  clip: Clip;
  asset: MediaAsset;
  window: ClipWindow;
  /** Its track's, where that changes anything. */
  grade: ColorGrade | null;
}

/** Shorter clips show nothing. */
const MIN_CLIP_SEC = 0.001;
/** A player asked for the very end of a file shows nothing. */
const LAST_PICTURE_SEC = 0.04;

/** What shows at some time of this stretch, the bottom track's first and on each track by start. */
function picturesBetween(index: ClipIndex, fromSec: number, toSec: number): UpcomingPicture[] {
  return index.project.tracks.toReversed().flatMap((track) => {
    if (track.kind !== 'video' || track.hidden) return [];
    return index.openBetween(track.id, fromSec, toSec).flatMap(({ clip }) => {
      const asset = index.asset(clip.assetId);
      if (!asset?.hasVideo || clipDurationSec(clip) <= MIN_CLIP_SEC) return [];
      return { clip, asset, window: index.window(clip), grade: index.grade(track) };
    });
  });
}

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
  return picturesBetween(index, sec, sec + MIN_CLIP_SEC)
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
): UpcomingPicture[] {
  return picturesBetween(index, sec, sec + aheadSec).filter(({ window }) =>
    comesWithin(window.startSec, sec, aheadSec),
  );
}

/** The second of the file that shows: its first or its last picture stays where a transition reaches past it. */
export function heldSourceSec(clip: Clip, asset: MediaAsset, sec: number): number {
  if (asset.kind === 'image') return 0;
  const lastSec = Math.max(0, asset.durationSec - LAST_PICTURE_SEC);
  return Math.min(lastSec, Math.max(0, playedSourceAt(clip, sec)));
}

/** Where a clip's picture is at a time, before its transitions. */
export function pictureRectAt(
  project: Project,
  clip: Clip,
  asset: MediaAsset,
  sec: number,
): Pick<PictureAt, 'rect' | 'rotationDeg' | 'opacity'> {
  const { width, height } = project.canvas;
  const offsetSec = sec - clip.timelineStartSec;
  const title = movingTitle(asset);
  if (title) {
    const progress = offsetSec / Math.max(1e-6, clipDurationSec(clip));
    const pictureW = asset.width ?? width;
    const pictureH = asset.height ?? height;
    const rect = titleMotionRect(title, pictureW, pictureH, width, height, clip.transform, progress);
    return { rect, rotationDeg: 0, opacity: clip.transform.opacity };
  }
  const transform = eventTransform(clip, sec);
  const rect = placeClipPicture(clip, asset, width, height, transform, offsetSec);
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
  const drawn = drawnDocs(project, clip, asset, lookSec - clip.timelineStartSec);
  const isDrawn = Boolean(drawn.highlight || drawn.shape || drawn.motion);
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
    grade: isDrawn ? null : grade,
    key: isDrawn ? null : activeKey(clip.key),
    ...drawn,
  };
}

function drawnDocs(
  { canvas }: Project,
  clip: Clip,
  asset: MediaAsset,
  offsetSec: number,
): Pick<PictureAt, 'highlight' | 'shape' | 'motion'> {
  const highlight = highlightOf(clip, asset, canvas.width, canvas.height);
  const shape = shapeOf(clip, asset, canvas.width, canvas.height);
  return {
    highlight: highlight && docAtOffset(highlight, clip, HIGHLIGHT_EVENT_KEYS, offsetSec),
    shape: shape && docAtOffset(shape, clip, SHAPE_EVENT_KEYS, offsetSec),
    motion: motionOf(clip, asset),
  };
}

/** A title that rolls or crawls; its clip's events do not move it. */
function movingTitle({ title }: MediaAsset): TitleDoc | null {
  return isMovingTitle(title) ? title : null;
}
