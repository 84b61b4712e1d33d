/*
 * Puts the overlays over the preview's pictures, then attaches the wheel scaling and the pointer
 * tools. The guides overlay is the one kept in a variable, because the pointer tools are handed
 * it, so it has to be made before them. The other overlays are made for what their constructors
 * do, and no reference to them stays here.
 */
import './pointer/pointer.css';
import type { ActionRunner } from '../../input/dispatcher';
import type { ProjectStore } from '../../state/projectStore';
import { GhostOverlay } from '../ghost/ghostOverlay';
import { CaptionOverlay } from './captionOverlay';
import { GuidesOverlay } from './guides/guidesOverlay';
import { OnionSkinLayer } from './onionSkin/onionSkinLayer';
import { buildPreviewOverlayKeys } from './overlayKeys';
import type { PreviewSurface } from './pointer/previewSurface';
import { attachPreviewTools } from './pointer/previewTools';
import { attachPreviewWheelScale } from './pointer/wheelScale';

/** What lies over the pictures, each with one line, and what hands do there. */
export function attachPreviewEdits(
  root: HTMLElement,
  view: PreviewSurface,
  store: ProjectStore,
  run: ActionRunner,
): void {
  buildPreviewOverlayKeys(root, store, run);
  new OnionSkinLayer(view, store);
  new GhostOverlay(view.frame, store);
  new CaptionOverlay(view.frame, store);
  const guides = new GuidesOverlay(view.frame, store);
  attachPreviewWheelScale(view, store);
  attachPreviewTools({ view, store, guides });
}
