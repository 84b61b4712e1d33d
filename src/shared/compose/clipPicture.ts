// Where a clip's picture sits on the canvas, and which clips the program draws itself instead of showing
// their file.

import { cleanHighlight } from '#shared/drawn/cleanHighlight';
import { cleanMotion } from '#shared/drawn/cleanMotion';
import { cleanShape } from '#shared/drawn/cleanShape';
import { docAtOffset } from '#shared/drawnParams';
import { HIGHLIGHT_EVENT_KEYS, type HighlightDoc } from '#shared/types/highlight';
import type { MotionDoc } from '#shared/types/motion';
import type { Clip, ClipTransform, MediaAsset } from '#shared/types/project';
import { SHAPE_EVENT_KEYS, type ShapeDoc } from '#shared/types/shape';
import { type PlacedRect, placeSource } from './placeSource';

type Asset = MediaAsset | null | undefined;

export function isHighlightAsset(asset: Asset): boolean {
  return Boolean(asset?.highlight);
}

export function isShapeAsset(asset: Asset): boolean {
  return Boolean(asset?.shape);
}

export function isDrawnAsset(asset: Asset): boolean {
  return isHighlightAsset(asset) || isShapeAsset(asset);
}

/** Still pictures from files can move; an animated one moves by itself. */
export function canHaveMotion(asset: Asset): boolean {
  return (
    asset?.kind === 'image' &&
    !asset.title &&
    !isDrawnAsset(asset) &&
    !asset.path.toLowerCase().endsWith('.gif')
  );
}

export function highlightOf(clip: Clip, asset: Asset, canvasW = 1080, canvasH = 1920): HighlightDoc | null {
  return isHighlightAsset(asset) ? cleanHighlight(clip.highlight, canvasW, canvasH) : null;
}

export function shapeOf(clip: Clip, asset: Asset, canvasW = 1080, canvasH = 1920): ShapeDoc | null {
  return isShapeAsset(asset) ? cleanShape(clip.shape, canvasW, canvasH) : null;
}

export function motionOf(clip: Clip, asset: Asset): MotionDoc | null {
  return canHaveMotion(asset) ? cleanMotion(clip.motion) : null;
}

export function isDrawnClip(clip: Clip, asset: Asset): boolean {
  return isDrawnAsset(asset) || motionOf(clip, asset) !== null;
}

/** With an offset from the clip's start, a highlight's or a shape's box is the one that its events give it then. */
export function placeClipPicture(
  clip: Clip,
  asset: Asset,
  canvasW: number,
  canvasH: number,
  transform: ClipTransform,
  offsetSec?: number,
): PlacedRect {
  const box = drawnBox(clip, asset, canvasW, canvasH, offsetSec);
  if (!box) {
    return placeSource(asset?.width ?? canvasW, asset?.height ?? canvasH, canvasW, canvasH, transform);
  }
  return {
    width: box.boxW * transform.scale,
    height: box.boxH * transform.scale,
    centerX: canvasW / 2 + transform.x,
    centerY: canvasH / 2 + transform.y,
  };
}

function drawnBox(
  clip: Clip,
  asset: Asset,
  canvasW: number,
  canvasH: number,
  offsetSec: number | undefined,
): Pick<HighlightDoc | ShapeDoc, 'boxW' | 'boxH'> | null {
  const highlight = highlightOf(clip, asset, canvasW, canvasH);
  if (highlight) {
    return offsetSec === undefined
      ? highlight
      : docAtOffset(highlight, clip, HIGHLIGHT_EVENT_KEYS, offsetSec);
  }
  const shape = shapeOf(clip, asset, canvasW, canvasH);
  if (!shape || offsetSec === undefined) return shape;
  return docAtOffset(shape, clip, SHAPE_EVENT_KEYS, offsetSec);
}
