// What an export will contain. The window tells the user from it what the file will hold, and the main process
// writes the file from it, so that the two agree.

import { traitsOf } from '../compose/clipKinds';
import { isDrawnClip } from '../compose/clipPicture';
import type { PlacedRect } from '../compose/placeSource';
import { type HeardChoice, type HeardClip, heardClips, seenClips } from '../compose/seenAndHeard';
import { liveDenoise } from '../denoise/liveDenoise';
import { activeKey } from '../key/activeKey';
import { ClipIndex } from '../project/clipIndex';
import { type SoundKey, soundPoints } from '../sound/soundLines';
import { clipDurationSec, fileAfterSec } from '../speed/clipTime';
import { layerRamp, sourceOffsetAt } from '../speed/speedRamp';
import { activeTint } from '../tint/activeTint';
import { isMovingTitle, titleMotionRect } from '../titles/titleMotion';
import type { Denoise } from '../types/denoise';
import type { ExportPlan, FileStretch, LayerMotion, PictureLayer, SoundItem } from '../types/exportPlan';
import type { ColorGrade } from '../types/grade';
import type { Canvas, Clip, Project } from '../types/project';
import { type Fade, JOIN_EPS, type SoundPoint } from '../types/timing';
import type { TintTrack } from '../types/tint';

export function buildExportPlan(project: Project): ExportPlan {
  const { width, height, fps, backgroundColor } = project.canvas;
  const index = new ClipIndex(project);
  return {
    width,
    height,
    fps,
    backgroundColor,
    durationSec: index.lastEndSec(),
    pictures: seenClips(index).map((seen) => pictureLayer(planned(seen, index), project.canvas, seen.grade)),
    sounds: soundItems(index),
    tint: tintForPlan(project),
  };
}

function tintForPlan(project: Project): TintTrack | null {
  return JSON.parse(JSON.stringify(activeTint(project)));
}

export function soundItems(index: ClipIndex, choice?: HeardChoice): SoundItem[] {
  return heardClips(index, choice).map((heard) => {
    const item = soundItem(planned(heard, index));
    return { ...item, fades: [...item.fades, ...softCuts(item, heard, index)] };
  });
}

/** As long as the preview's voices take to come and to go: a wave that is cut off at its height clicks. */
const SOFT_CUT_SEC = 0.003;

/** Where the sound begins or ends in the middle of its file, unless it fades there or runs on in the next clip. */
function softCuts(
  { startSec, durSec }: SoundItem,
  { clip, asset, window }: HeardClip,
  index: ClipIndex,
): Fade[] {
  const endSec = startSec + durSec;
  const isHard = (dir: Fade['dir']) => window.fades.every((fade) => fade.dir !== dir);
  const cuts: Fade[] = [];
  if (clip.sourceInSec > 0 && isHard('in') && !runsOn(index.touchingBefore(clip), clip)) {
    cuts.push({ kind: 'alpha', dir: 'in', fromSec: startSec, toSec: startSec + SOFT_CUT_SEC });
  }
  if (clip.sourceOutSec < asset.durationSec && isHard('out') && !runsOn(clip, index.touchingAfter(clip))) {
    cuts.push({ kind: 'alpha', dir: 'out', fromSec: endSec - SOFT_CUT_SEC, toSec: endSec });
  }
  return cuts;
}

function runsOn(clip?: Clip, next?: Clip): boolean {
  if (!clip || !next) return false;
  return clip.assetId === next.assetId && Math.abs(next.sourceInSec - clip.sourceOutSec) < JOIN_EPS;
}

interface PlannedClip extends HeardClip {
  /** The clip's length on the timeline. */
  durSec: number;
  /** How far the window reaches past the clip, in timeline seconds. */
  reach: Reach;
}

interface Reach {
  beforeSec: number;
  afterSec: number;
}

function planned(on: HeardClip, index: ClipIndex): PlannedClip {
  const { clip, window } = on;
  const beforeSec = clip.timelineStartSec - window.startSec;
  const afterSec = window.endSec - index.endSec(clip);
  return { ...on, durSec: clipDurationSec(clip), reach: { beforeSec, afterSec } };
}

function pictureLayer(one: PlannedClip, canvas: Canvas, grade: ColorGrade | null): PictureLayer {
  const { clip, asset, window, reach } = one;
  const isImage = asset.kind === 'image';
  const isDrawn = isDrawnClip(clip, asset);
  const srcW = asset.width ?? canvas.width;
  const srcH = asset.height ?? canvas.height;
  const durSec = window.endSec - window.startSec;
  const motion = titleSlide(one, srcW, srcH, canvas);
  const read = isImage ? reach : reachInFile(one);
  return {
    clipId: clip.id,
    path: asset.path,
    isImage,
    srcW,
    srcH,
    startSec: window.startSec,
    durSec,
    clipStartSec: clip.timelineStartSec,
    ...(isImage
      ? { sourceInSec: 0, sourceDurSec: durSec, speed: 1, leadSec: 0, ramp: null }
      : stretchOfFile(one, read)),
    padBeforeSec: reach.beforeSec - read.beforeSec,
    padAfterSec: reach.afterSec - read.afterSec,
    transform: clip.transform,
    events: clip.events,
    fades: window.fades,
    motion,
    backdrop: (motion && asset.title?.background) || null,
    grade: isDrawn ? null : grade,
    key: isDrawn ? null : activeKey(clip.key),
    ...(isDrawn && { drawn: true }),
    ...(!traitsOf(asset).fitsFrame && !asset.title?.background && { isOverlay: true }),
    ...(isImage && !isDrawn && !traitsOf(asset).isRemade && { ifMoving: stretchIfMoving(one) }),
  };
}

function titleSlide(
  { clip, asset: { title }, durSec }: PlannedClip,
  srcW: number,
  srcH: number,
  { width, height }: Canvas,
): LayerMotion | null {
  if (!isMovingTitle(title)) return null;
  const [from, to] = [0, 1].map((progress) => {
    const rect = titleMotionRect(title, srcW, srcH, width, height, clip.transform, progress);
    return { ...rect, x: rect.centerX - rect.width / 2, y: rect.centerY - rect.height / 2 };
  }) as [PlacedRect & Point, PlacedRect & Point];
  return {
    x0: from.x,
    y0: from.y,
    x1: to.x,
    y1: to.y,
    w: from.width,
    h: from.height,
    clipStartSec: clip.timelineStartSec,
    clipDurSec: durSec,
  };
}

interface Point {
  x: number;
  y: number;
}

/** A sound never holds its ends: where the file has no more, the item starts later or ends sooner. */
function soundItem(one: PlannedClip): SoundItem {
  const { clip, asset, durSec, window } = one;
  const read = reachInFile(one);
  const denoise = cleanSetting(clip);
  return {
    clipId: clip.id,
    trackId: clip.trackId,
    path: asset.path,
    startSec: clip.timelineStartSec - read.beforeSec,
    durSec: durSec + read.beforeSec + read.afterSec,
    ...stretchOfFile(one, read),
    volume: clip.volume,
    volumeLine: soundLineFrom(clip, 'volume', read.beforeSec),
    lowCutLine: soundLineFrom(clip, 'lowCutHz', read.beforeSec),
    highCutLine: soundLineFrom(clip, 'highCutHz', read.beforeSec),
    fades: window.fades,
    lowCutHz: clip.lowCutHz,
    highCutHz: clip.highCutHz,
    ...(denoise && { denoise }),
  };
}

/** A line of the clip, counted from a sound that starts this much earlier. */
function soundLineFrom(clip: Clip, key: SoundKey, leadSec: number): SoundPoint[] | null {
  return soundPoints(clip, key)?.map(({ atSec, value }) => ({ atSec: atSec + leadSec, value })) ?? null;
}

function cleanSetting(clip: Clip): Denoise | null {
  const denoise = liveDenoise(clip.denoise);
  return denoise && { ...denoise, print: denoise.print && { ...denoise.print } };
}

/** A picture that moves by itself never ends, but it has a beginning: before that its first frame stays. */
function stretchIfMoving(one: PlannedClip): FileStretch {
  const { clip, reach } = one;
  const beforeSec = Math.min(reach.beforeSec, clip.sourceInSec / clip.speed);
  return { ...stretchOfFile(one, { ...reach, beforeSec }), padBeforeSec: reach.beforeSec - beforeSec };
}

/** As much of the window's reach as the file can fill. */
function reachInFile({ clip, asset: { durationSec }, reach }: PlannedClip): Reach {
  return {
    beforeSec: Math.min(reach.beforeSec, clip.sourceInSec / clip.speed),
    afterSec: Math.min(reach.afterSec, fileAfterSec(clip, durationSec)),
  };
}

function stretchOfFile({ clip, durSec }: PlannedClip, { beforeSec, afterSec }: Reach) {
  const sourceBeforeSec = beforeSec * clip.speed;
  return {
    sourceInSec: clip.sourceInSec - sourceBeforeSec,
    sourceDurSec: sourceBeforeSec + sourceOffsetAt(clip, durSec + afterSec),
    speed: clip.speed,
    leadSec: beforeSec,
    ramp: layerRamp(clip, beforeSec),
  };
}
