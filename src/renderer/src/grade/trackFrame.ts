import { isDrawnClip } from '#shared/compose/clipPicture';
import { type PictureAt, pictureLayersAt } from '#shared/compose/pictureLayers';
import type { ProjectStore } from '../state/projectStore';
import { pictureSize } from './mediaPicture';
import { type PreviewMedia, previewMedia } from './previewMedia';

/** A track's picture under the playhead, with the element that shows it as shot. */
export interface TrackFrame {
  readonly picture: PictureAt;
  readonly media: PreviewMedia;
  /** In the media's own pixels. */
  readonly width: number;
  readonly height: number;
}

/** Of several pictures on the track the top one. What the program draws itself takes no grade, so it is none. */
export function trackPictureAt(store: ProjectStore, trackId: string): PictureAt | undefined {
  const pictures = pictureLayersAt(store.project, store.playheadSec, store.index());
  return pictures.findLast(({ clip, asset }) => clip.trackId === trackId && !isDrawnClip(clip, asset));
}

/** Null while no picture can be read. */
export function trackFrameAt(store: ProjectStore, trackId: string): TrackFrame | null {
  const picture = trackPictureAt(store, trackId);
  const media = picture && previewMedia(picture.clip.id);
  const size = media && pictureSize(media);
  return size ? { picture, media, ...size } : null;
}
