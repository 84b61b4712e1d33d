import type { MediaAsset } from '#shared/types/project';
import { STORYBOARD_SEC, type StoryboardDoc } from '#shared/types/storyboard';
import { copyOf } from '../../copyOf';
import type { ProjectStore } from '../../projectStore';

type PageFile = Pick<MediaAsset, 'path' | 'width' | 'height'>;

/** Every page that is saved has a file of its own, so that an undo brings back the earlier one. */
export function saveStoryboard(
  store: ProjectStore,
  assetId: string,
  storyboard: StoryboardDoc,
  file: PageFile,
  newUndoStep = true,
): boolean {
  const asset = store.getAsset(assetId);
  if (!asset) return false;
  return store.edit(() => {
    Object.assign(asset, file, { storyboard: copyOf(storyboard), version: store.nowMs() });
    return true;
  }, newUndoStep);
}

/** Into the media bin, and then to the end of the timeline: each is a step. */
export function addStoryboard(store: ProjectStore, storyboard: StoryboardDoc, file: PageFile): void {
  const { id } = store.addAssetFromProbe({
    ...file,
    kind: 'image',
    durationSec: STORYBOARD_SEC,
    fps: null,
    hasVideo: true,
    hasAudio: false,
  });
  saveStoryboard(store, id, storyboard, file, false);
  store.appendAssetToTimeline(id);
}
