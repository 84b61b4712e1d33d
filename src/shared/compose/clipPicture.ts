// Where a clip's picture sits on the canvas, and which clips the program draws itself instead of showing
// their file.

import { cleanMotion } from '../drawn/cleanMotion';
import { DRAWN_RULES } from '../drawn/drawnKinds';
import { docAtOffset } from '../drawnParams';
import { introSec } from '../motion/motionPose';
import type { Drawn, DrawnDocs, DrawnKind, DrawnMotion } from '../types/drawn';
import type { MotionDoc } from '../types/motion';
import type { Clip, ClipTransform, MediaAsset } from '../types/project';
import { traitsOf } from './clipKinds';
import { ownTimeOf } from './ownTime';
import { type PlacedRect, placeSource } from './placeSource';

type Asset = MediaAsset | null | undefined;

/** The document of a drawn clip of this kind; with an offset from the clip's start, as its events make it then. */
export function drawnDoc<Kind extends DrawnKind>(
  kind: Kind,
  clip: Clip,
  asset: Asset,
  canvasW: number,
  canvasH: number,
  offsetSec?: number,
): DrawnDocs[Kind] | null {
  if (traitsOf(asset).drawnFrom !== kind) return null;
  const stored: Partial<DrawnDocs> = clip;
  const { clean, eventKeys } = DRAWN_RULES[kind];
  const doc = clean(stored[kind], canvasW, canvasH);
  return offsetSec === undefined ? doc : docAtOffset(doc, clip, eventKeys, offsetSec);
}

export function motionOf(clip: Clip, asset: Asset): MotionDoc | null {
  return traitsOf(asset).canMove ? cleanMotion(clip.motion) : null;
}

/** What a clip's picture is drawn from at an offset from its start; null for one that is shown from its file. */
export function drawnAt(
  clip: Clip,
  asset: Asset,
  canvasW: number,
  canvasH: number,
  offsetSec: number,
): Drawn | DrawnMotion | null {
  const { drawnFrom } = traitsOf(asset);
  if (drawnFrom) {
    return { kind: drawnFrom, doc: drawnDoc(drawnFrom, clip, asset, canvasW, canvasH, offsetSec) } as Drawn;
  }
  const motion = motionOf(clip, asset);
  return motion && { kind: 'motion', doc: motion };
}

/** Whether the program draws a clip's picture. What is drawn takes neither a grade nor a key. */
export function isDrawnClip(clip: Clip, asset: Asset): boolean {
  return traitsOf(asset).drawnFrom !== null || motionOf(clip, asset) !== null;
}

/** When a drawn clip or a moving still has appeared by itself, without a transition. */
export function appearedSec(clip: Clip, asset: Asset): number {
  const { startSec, durSec } = ownTimeOf(clip);
  const { drawnFrom } = traitsOf(asset);
  if (drawnFrom) return startSec + DRAWN_RULES[drawnFrom].entranceSec(durSec);
  const motion = motionOf(clip, asset);
  return motion ? startSec + introSec(motion) : startSec;
}

/** With an offset from the clip's start, a drawn clip's box is the one that its events give it then. */
export function placeClipPicture(
  clip: Clip,
  asset: Asset,
  canvasW: number,
  canvasH: number,
  transform: ClipTransform,
  offsetSec?: number,
): PlacedRect {
  const { drawnFrom } = traitsOf(asset);
  const box = drawnFrom && drawnDoc(drawnFrom, clip, asset, canvasW, canvasH, offsetSec);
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
