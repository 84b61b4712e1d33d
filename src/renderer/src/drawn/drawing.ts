import type { PictureAt } from '#shared/compose/pictureLayers';
import type { PlacedRect } from '#shared/compose/placeSource';
import type { PictureBox } from '#shared/compose/screenBox';
import type { MediaAsset } from '#shared/types/project';
import type { Surface } from './surface';

/** A clip's picture at one moment, ready to be drawn. */
export interface Drawing {
  /**
   * All that the drawing depends on but the clip's picture file: drawings with the same look are the same picture,
   * and where only the middle of `rect` differs, the same picture in another place.
   */
  readonly look: { readonly rect: PlacedRect };
  /** The part of the canvas that the drawing can paint. */
  readonly bounds: PictureBox;
  /** The medium whose picture file has to be given to `draw`; null when no file is needed. */
  readonly file: MediaAsset | null;
  /** On a surface laid out in canvas pixels; `pxScale` is device pixels for each. Without its file nothing is drawn. */
  draw(surface: Surface, pxScale: number, image: ImageBitmap | null): void;
}

/** How the clips of a kind are drawn. */
export interface KindDrawing<Doc> {
  drawingOf(picture: PictureAt, doc: Doc, sec: number): Drawing;
  /** Draws the kind's picture in the media bin, on a dark square with sides of ENTRY_PX. */
  drawEntry(surface: Surface): void;
}
