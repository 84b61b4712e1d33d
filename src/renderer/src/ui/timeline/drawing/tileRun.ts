import type { Tile, TileRow } from '../clipRows';
import type { Picture } from './picture';

/** Tiles of one row that lie beside each other, so that they can be drawn layer by layer, many at a time. */
export interface TileRun {
  readonly row: TileRow;
  readonly tiles: readonly Tile[];
  /** Among the runs of its row. */
  readonly order: number;
  /** All selected clips, by id. */
  readonly selected: ReadonlySet<string>;
}

/** Draws one thing on all tiles of a run. */
export type TileLayer = (picture: Picture, run: TileRun) => void;
