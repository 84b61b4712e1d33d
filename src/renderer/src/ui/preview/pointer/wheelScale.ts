import { pointIn } from '#desktop/page/zoom';
import type { Point } from '#shared/compose/screenBox';
import { wheelZoom } from '../../../parts/wheelTurn';
import { appSetting } from '../../../state/appSettingsStore';
import { editValuesAt, pictureClips, setValuesAt } from '../../../state/ops/picture/placement';
import type { ProjectStore } from '../../../state/projectStore';
import { grabTargetAt } from './grabTarget';
import type { PreviewSurface } from './previewSurface';

/** Notches closer together than this are one undo step. */
const WHEEL_REST_MS = 400;

/** The wheel scales the picture about the pointer. */
export function attachPreviewWheelScale(view: PreviewSurface, store: ProjectStore): void {
  const onWheel = (event: WheelEvent) => {
    // A sideways swipe, or a wheel turned with Shift held, has no up or down.
    if (event.altKey || event.deltaY === 0) return;
    const target = grabTargetAt(store.project, store.selectedClipIds, store.playheadSec, store.index());
    if (!target) return;
    event.preventDefault();
    if (!store.selectedClipIds.includes(target.id)) {
      store.gesture.end();
      store.selectClip(target.id);
    }
    const factor = wheelZoom(event, 1 + appSetting('scaleStep') / 100);
    const point = fromMiddle(view, event);
    store.gesture.edit('wheel scale', () => scaleSelected(store, factor, point), WHEEL_REST_MS);
  };
  view.stage.addEventListener('wheel', onWheel, { passive: false });
}

/** The pointer's place, in canvas pixels from the canvas's middle. */
function fromMiddle({ frame, displayScale }: PreviewSurface, event: WheelEvent): Point {
  const { x, y } = pointIn(frame, event);
  return { x: (x - frame.clientWidth / 2) / displayScale, y: (y - frame.clientHeight / 2) / displayScale };
}

/** All selected pictures get one scale; one alone keeps the place under the pointer where it is. */
function scaleSelected(store: ProjectStore, factor: number, point: Point): boolean {
  const { project, selectedClipIds, playheadSec } = store;
  const eps = store.markEps();
  const [first, ...others] = pictureClips(project, selectedClipIds);
  if (!first) return false;
  const before = editValuesAt(first, playheadSec, eps);
  const changed = setValuesAt(project, selectedClipIds, playheadSec, eps, { scale: before.scale * factor });
  const { scale } = editValuesAt(first, playheadSec, eps);
  if (others.length === 0 && Math.abs(scale - before.scale) >= 1e-9) {
    const centre = offsetAfterZoom(before, point, before.scale, scale);
    setValuesAt(project, selectedClipIds, playheadSec, eps, centre);
  }
  return changed;
}

/** Where a picture's centre goes when it is scaled about a point. */
export function offsetAfterZoom(centre: Point, point: Point, oldScale: number, newScale: number): Point {
  if (oldScale <= 0 || newScale <= 0) return { x: centre.x, y: centre.y };
  const factor = newScale / oldScale;
  return { x: point.x - (point.x - centre.x) * factor, y: point.y - (point.y - centre.y) * factor };
}
