import type { ProjectStore } from '../../../state/projectStore';
import { typeWords } from '../../title/typeWords';
import { grabTargetAt } from './grabTarget';
import type { PreviewSurface } from './previewSurface';

/** A new storyboard asks for a double click, and is largest in the preview. A title is rewritten in the same way. */
export function attachDoubleClicks(
  { stage }: PreviewSurface,
  store: ProjectStore,
  openStoryboard: (assetId: string) => void,
): void {
  stage.addEventListener('dblclick', (event) => {
    if (event.altKey) return;
    const clip = grabTargetAt(store.project, store.selectedClipIds, store.playheadSec, store.index());
    const asset = clip && store.getAsset(clip.assetId);
    if (!clip || !(asset?.storyboard || asset?.title)) return;
    store.selectClip(clip.id);
    if (asset.storyboard) openStoryboard(asset.id);
    else typeWords();
  });
}
