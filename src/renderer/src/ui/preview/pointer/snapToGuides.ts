import { placeClipPicture } from '#shared/compose/clipPicture';
import { type PictureBox, screenBox } from '#shared/compose/screenBox';
import type { Clip, Guide } from '#shared/types/project';
import { appSetting } from '../../../state/appSettingsStore';
import { guidePx } from '../../../state/ops/picture/guides';
import type { ProjectStore } from '../../../state/projectStore';

interface Line {
  readonly id: string;
  readonly at: number;
}

export interface GuideSnap {
  readonly dx: number;
  readonly dy: number;
  readonly guideIds: readonly string[];
}

/** The shortest way from one of the points to one of the lines; of equal ones the first guide's, and its first point's. */
function bestOnAxis(
  points: readonly number[],
  lines: readonly Line[],
  threshold: number,
): { delta: number; id: string } | null {
  let best: { delta: number; id: string } | null = null;
  for (const { id, at } of lines) {
    for (const point of points) {
      const delta = at - point;
      const isInReach = Math.abs(delta) <= threshold;
      if (isInReach && (!best || Math.abs(delta) < Math.abs(best.delta))) best = { delta, id };
    }
  }
  return best;
}

/** Brings a picture's edges or middle onto the guides within reach. All lengths are canvas pixels. */
export function snapToGuides(
  { left, top, width, height }: PictureBox,
  guides: readonly Guide[],
  canvasW: number,
  canvasH: number,
  threshold: number,
): GuideSnap {
  const linesOn = (axis: Guide['axis']) =>
    guides
      .filter((guide) => guide.axis === axis)
      .map((guide) => ({ id: guide.id, at: guidePx(guide, canvasW, canvasH) }));
  const across = bestOnAxis([left, left + width / 2, left + width], linesOn('v'), threshold);
  const down = bestOnAxis([top, top + height / 2, top + height], linesOn('h'), threshold);
  return {
    dx: across?.delta ?? 0,
    dy: down?.delta ?? 0,
    guideIds: [across, down].flatMap((snap) => snap?.id ?? []),
  };
}

/** How far a clip's picture, dragged to this position, moves on to meet the guides. */
export function snapPicture(
  store: ProjectStore,
  clip: Clip,
  x: number,
  y: number,
  displayScale: number,
): { x: number; y: number; guideIds: readonly string[] } {
  const { canvas, guides } = store.project;
  if (!store.view.showsGuides || guides.length === 0) return { x, y, guideIds: [] };
  const transform = { ...clip.transform, ...store.editValuesFor(clip), x, y };
  const { width, height } = canvas;
  const rect = placeClipPicture(clip, store.getAsset(clip.assetId), width, height, transform);
  const reach = appSetting('guideSnapPx') / displayScale;
  const { dx, dy, guideIds } = snapToGuides(screenBox(rect), guides, width, height, reach);
  return { x: x + dx, y: y + dy, guideIds };
}
