import type { Table } from './recentTables';

/**
 * One way of drawing graded pictures. It keeps a shot for each surface: the last picture as it was filmed, in the size
 * in which it shows. That is made first, as fewer colours have to be looked up then.
 */
export interface Grader {
  /** Leaves the picture open. */
  take(surface: number, picture: Picture, widthPx: number, heightPx: number): Promise<void>;
  draw(surface: number, table: Table): ImageBitmap;
  forget(surface: number): void;
  forgetTable?(table: Table): void;
}

export type Picture = VideoFrame | ImageBitmap | OffscreenCanvas;
