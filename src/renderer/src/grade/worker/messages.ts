import type { ColorGrade } from '#shared/types/grade';
import type { ChromaKey } from '#shared/types/key';

/** What a grade's table is made from. */
export interface TableWish {
  /** The table's name: the same name is the same table. */
  readonly key: string;
  readonly grade: ColorGrade;
  /** The table shows what counts as skin in place of the grade. */
  readonly showsSkin: boolean;
}

/** A film's picture or a photo's address. */
export type ShotPicture = VideoFrame | string;

/** A graded picture that the window wants. */
export interface PaintWish {
  /** Which of the pictures on screen it is for. */
  readonly surface: number;
  /** Null for the picture that was sent last, in the same size. */
  readonly picture: ShotPicture | null;
  readonly widthPx: number;
  readonly heightPx: number;
  /** What comes before the grade; null for a picture that is not keyed. */
  readonly key: KeyWish | null;
  readonly table: TableWish;
  /** A colour that is graded with the picture. */
  readonly backdrop: string | null;
}

export interface KeyWish {
  readonly key: ChromaKey;
  /** Shows white where the key leaves the picture, else black. */
  readonly showsMatte: boolean;
  /** The size in which the picture is keyed, and how large that is beside the file's. */
  readonly widthPx: number;
  readonly heightPx: number;
  readonly scale: number;
}

/** Part of a picture, in its own pixels. */
export interface PicturePart {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** Pixels that the window wants to know. */
export interface ReadWish {
  readonly picture: ShotPicture;
  /** Null for all of the picture. */
  readonly part: PicturePart | null;
  /** The width in which the pixels are wanted. */
  readonly widthPx: number;
  readonly heightPx: number;
  /** Null for the picture as shot. */
  readonly table: TableWish | null;
}

export type ScopeKind = 'wave' | 'vector' | 'hist';

/** A scope of such pixels. */
export interface ScopeWish {
  readonly kind: ScopeKind;
  /** In layout pixels. */
  readonly width: number;
  readonly height: number;
  /** Device pixels for each layout pixel. */
  readonly scale: number;
}

export interface Painted {
  readonly picture: ImageBitmap;
  /** The wish's backdrop, graded. */
  readonly backdrop: string | null;
}
