// What an export will contain. The window tells the user from it what the file will hold, and the main process
// writes the file from it, so that the two agree.

import { traitsOf } from '../compose/clipKinds';
import { isDrawnClip } from '../compose/clipPicture';
import { fileStretch } from '../compose/fileStretch';
import { ownTimeOf } from '../compose/ownTime';
import type { PlacedRect } from '../compose/placeSource';
import { type SeenClip, seenClips } from '../compose/seenAndHeard';
import { activeKey } from '../key/activeKey';
import { ClipIndex } from '../project/clipIndex';
import { runningSounds } from '../sound/runningSounds';
import { activeTint } from '../tint/activeTint';
import { isMovingTitle, titleMotionRect } from '../titles/titleMotion';
import type { LayerMotion, PlannedLayer } from '../types/exportLayer';
import type { ExportPlan } from '../types/exportPlan';
import type { Canvas, Project } from '../types/project';
import type { TintTrack } from '../types/tint';
import type { TitleDoc } from '../types/title';

/**
 * Length, pictures and sounds are all read through one index of the project, so they describe the
 * same clips.
 */
export function buildExportPlan(project: Project): ExportPlan {
  const { width, height, fps, backgroundColor } = project.canvas;
  const index = new ClipIndex(project);
  return {
    width,
    height,
    fps,
    backgroundColor,
    durationSec: index.lastEndSec(),
    pictures: seenClips(index).map((seen) => plannedLayer(seen, project.canvas)),
    sounds: runningSounds(index),
    tint: tintForPlan(project),
  };
}

/**
 * The round trip through JSON makes a deep copy, so the plan shares no objects with the project;
 * null comes back as null.
 */
function tintForPlan(project: Project): TintTrack | null {
  return JSON.parse(JSON.stringify(activeTint(project)));
}

/**
 * The order of the cases matters: a drawn clip returns before its file is looked at, and a moving
 * title before films and stills.
 */
function plannedLayer(seen: SeenClip, canvas: Canvas): PlannedLayer {
  const { clip, asset, window, grade } = seen;
  const { title } = asset;
  const { fitsFrame, isRemade } = traitsOf(asset);
  // A window from 2 to 5 seconds gives startSec 2 and durSec 3. Where the asset fits the frame or
  // its title has a background, the isOverlay key is absent rather than false.
  const shown = {
    clipId: clip.id,
    startSec: window.startSec,
    durSec: window.endSec - window.startSec,
    ...(!fitsFrame && !title?.background && { isOverlay: true as const }),
  };
  // The frames stay null until withDrawnFrames puts them in; it drops the layer if none were
  // drawn.
  if (isDrawnClip(clip, asset)) return { ...shown, kind: 'strip', frames: null };

  // An asset without a known size counts as being as large as the canvas.
  const srcW = asset.width ?? canvas.width;
  const srcH = asset.height ?? canvas.height;
  const { transform, events, timelineStartSec: clipStartSec } = clip;
  const fromFile = { ...shown, path: asset.path, srcW, srcH, fades: window.fades };
  const look = { grade, key: activeKey(clip.key) };
  // The transform goes into the motion's rectangles, so only its opacity is handed on by itself.
  if (isMovingTitle(title)) {
    const motion = titleSlide(seen, title, srcW, srcH, canvas);
    const { opacity } = transform;
    return { ...fromFile, ...look, kind: 'movingTitle', motion, opacity, backdrop: title.background };
  }
  const placed = { ...fromFile, ...look, transform, events, clipStartSec };
  if (asset.kind !== 'image') return { ...placed, kind: 'film', stretch: fileStretch(seen) };
  return { ...placed, kind: 'still', ifMoving: isRemade ? null : fileStretch(seen, Infinity) };
}

function titleSlide(
  { clip }: SeenClip,
  title: TitleDoc,
  srcW: number,
  srcH: number,
  { width, height }: Canvas,
): LayerMotion {
  // Takes the rectangle at progress 0 and 1 and turns its centre into a top left corner: centre
  // 960 with width 400 gives x 760.
  const [from, to] = [0, 1].map((progress) => {
    const rect = titleMotionRect(title, srcW, srcH, width, height, clip.transform, progress);
    return { ...rect, x: rect.centerX - rect.width / 2, y: rect.centerY - rect.height / 2 };
  }) as [PlacedRect & Point, PlacedRect & Point];
  // The size is that of the start, so one width and height serve the whole slide.
  return {
    x0: from.x,
    y0: from.y,
    x1: to.x,
    y1: to.y,
    w: from.width,
    h: from.height,
    ...ownTimeOf(clip),
  };
}

interface Point {
  x: number;
  y: number;
}
