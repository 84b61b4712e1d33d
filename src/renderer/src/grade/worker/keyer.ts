import type { KeyEdge } from '#shared/key/keyEdge';
import type { Picture } from './grader';
import type { Table } from './recentTables';

/** One way of keying pictures. Like a grader it keeps a shot for each surface. */
export interface Keyer {
  /** Leaves the picture open. */
  take(surface: number, picture: Picture, widthPx: number, heightPx: number): Promise<void>;
  /** What the key leaves of the shot; good until the next one is drawn. */
  draw(surface: number, table: Table, edge: KeyEdge | null, showsMatte: boolean): OffscreenCanvas;
  forget(surface: number): void;
  forgetTable?(table: Table): void;
}
