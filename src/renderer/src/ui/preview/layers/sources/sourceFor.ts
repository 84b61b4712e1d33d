/*
 * Picks the source that shows an asset, by its kind and by what the image holds.
 */
import { animationOf } from '../../../../playback/animations';
import { AnimationSource } from './animationSource';
import { FilmSource } from './filmSource';
import { PhotoSource } from './photoSource';
import type { PictureSource, Shown, SourceEvents } from './pictureSource';
import { TitleSource } from './titleSource';

export function sourceFor(shown: Shown, events: SourceEvents): PictureSource {
  const { asset } = shown;
  if (asset.kind !== 'image') return new FilmSource(shown, events);
  // Titles are images too: further down they would get a source that can't draw their words before
  // the file is there.
  if (asset.title) return new TitleSource(shown, events);
  const animation = animationOf(asset);
  return animation ? new AnimationSource(animation, asset.path, events) : new PhotoSource(shown, events);
}
