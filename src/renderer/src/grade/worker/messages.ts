import type { CubeLut } from '#shared/grade/cubeLut';
import type { ColorGrade } from '#shared/types/grade';

/** A graded picture that the window wants. */
export interface PaintWish {
  /** Which of the pictures on screen it is for. */
  readonly surface: number;
  /** A film's picture or a photo's address; null for what was sent last, in the same size. */
  readonly picture: VideoFrame | string | null;
  readonly widthPx: number;
  readonly heightPx: number;
  readonly grade: ColorGrade;
  /** The name of the grade's table. */
  readonly tableKey: string;
  /** A colour that is graded with the picture. */
  readonly backdrop: string | null;
}

export type ToPainter =
  | { readonly kind: 'paint'; readonly id: number; readonly wish: PaintWish }
  /** Null when the file is of no use any more. */
  | { readonly kind: 'look'; readonly path: string; readonly lut: CubeLut | null }
  /** Nothing more is wanted for the surface. */
  | { readonly kind: 'forget'; readonly surface: number };

export type FromPainter =
  | {
      readonly kind: 'painted';
      readonly id: number;
      readonly picture: ImageBitmap;
      readonly backdrop: string | null;
    }
  | { readonly kind: 'failed'; readonly id: number }
  /** Pictures that were sent before are gone, and so may be those on screen. */
  | { readonly kind: 'lost' };
