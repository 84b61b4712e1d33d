import './pointer/pointer.css';
import type { Run } from '../../input/actions/dispatcher';
import type { ProjectStore } from '../../state/projectStore';
import { attachGuideDrag } from './guides/guideDrag';
import { buildGuidesSection } from './guides/guideKeys';
import { GuidesOverlay } from './guides/guidesOverlay';
import { buildPreviewOverlayKeys } from './overlayKeys';
import { attachHighlightResize } from './pointer/boxResize';
import { attachPreviewDrag } from './pointer/pictureDrag';
import type { PreviewSurface } from './pointer/previewSurface';
import { attachPreviewWheelScale } from './pointer/wheelScale';

/** What hands do in the preview: they move, scale and size pictures, and line them up on guides. */
export function attachPreviewEdits(
  root: HTMLElement,
  view: PreviewSurface,
  store: ProjectStore,
  run: Run,
): void {
  root.append(buildGuidesSection(store, run));
  buildPreviewOverlayKeys(root, store, run);
  const guides = new GuidesOverlay(view.frame, store);
  attachGuideDrag(guides.layer, store, guides);
  attachPreviewWheelScale(view, store);
  attachPreviewDrag(view, store, (guideIds) => guides.setLit(guideIds));
  attachHighlightResize(view, store);
}
