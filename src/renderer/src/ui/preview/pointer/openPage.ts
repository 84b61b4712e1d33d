import type { ProjectStore } from '../../../state/projectStore';
import { grabTargetAt } from './grabTarget';
import type { PreviewSurface } from './previewSurface';

/** A new storyboard asks for a double click, and is largest in the preview. */
export function attachPageOpening(
  { stage }: PreviewSurface,
  store: ProjectStore,
  open: (assetId: string) => void,
): void {
  stage.addEventListener('dblclick', (event) => {
    if (event.altKey) return;
    const clip = grabTargetAt(store.project, store.selectedClipIds, store.playheadSec, store.index());
    const asset = clip && store.getAsset(clip.assetId);
    if (!clip || !asset?.storyboard) return;
    store.selectClip(clip.id);
    open(asset.id);
  });
}
