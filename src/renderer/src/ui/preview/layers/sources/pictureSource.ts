import type { PictureAt } from '#shared/compose/pictureLayers';
import type { PreviewMedia } from '../../../../grade/previewMedia';
import type { Display, PictureMoment } from '../moment';

export type Shown = Pick<PictureAt, 'asset' | 'grade'>;

/** Shows media of one kind in an element of its own. */
export interface PictureSource {
  /** Shows the picture as shot. */
  readonly media: PreviewMedia;
  /** Whether its player looks for another moment. */
  readonly isSeeking?: boolean;
  /** Whether it can show a medium, another one than before or not, without going black. */
  fits(shown: Shown): boolean;
  show(picture: PictureAt, display: Display, moment: PictureMoment): void;
  /** Leaves the picture as it is. */
  pause?(): void;
  dispose?(): void;
}

/** What a source tells its layer. */
export interface SourceEvents {
  /** There is something to show. */
  readonly onPicture: () => void;
  /** There is nothing to show until another file is loaded. */
  readonly onFailure: () => void;
  /** The player has found the moment that was asked for last. */
  readonly onSettled: () => void;
}
