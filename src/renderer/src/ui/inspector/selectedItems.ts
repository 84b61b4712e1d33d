import type { Clip } from '#shared/types/project';
import type { ProjectStore } from '../../state/projectStore';

/** The selected clips; of a movie only the picture, which may begin and end otherwise than its sound. */
export function selectedItems(store: ProjectStore): Clip[] {
  const index = store.index();
  const clips = store.selectedClips();
  const isPicture = ({ trackId }: Clip) => index.track(trackId)?.kind === 'video';
  const withPicture = new Set(clips.filter(isPicture).map(({ linkGroupId }) => linkGroupId));
  return clips.filter(
    (clip) => isPicture(clip) || clip.linkGroupId === null || !withPicture.has(clip.linkGroupId),
  );
}
