import { traitsOf } from '#shared/compose/clipKinds';
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { MediaAsset } from '#shared/types/project';
import { animationOf } from '../../../../playback/animations';
import { mediaSrc } from '../../../../playback/mediaUrls';
import { reportUnplayable } from '../../../../playback/playableCopies';
import type { Display, PictureMoment } from '../moment';
import type { PictureSource, Shown, SourceEvents } from './pictureSource';

/** A photo, or a picture that the program makes. It stays until the next one is there. */
export class PhotoSource implements PictureSource {
  readonly media = new Image();
  #asset: MediaAsset;

  constructor({ asset }: Shown, { onPicture, onFailure }: SourceEvents) {
    this.#asset = asset;
    const image = this.media;
    image.addEventListener('load', async () => {
      // A large photo that is first read when it comes into sight stops the window for that long.
      await image.decode().catch(() => {});
      onPicture();
    });
    image.addEventListener('error', () => {
      // Of a picture that the program makes, a copy would soon be out of date.
      if (!traitsOf(this.#asset).isRemade) reportUnplayable(this.#asset.path);
      onFailure();
    });
  }

  fits({ asset }: Shown): boolean {
    return asset.id === this.#asset.id && asset.kind === 'image' && !animationOf(asset);
  }

  show({ asset }: PictureAt, _display: Display, _moment: PictureMoment): void {
    this.#asset = asset;
    const src = mediaSrc(asset);
    if (this.media.getAttribute('src') !== src) this.media.src = src;
  }
}
