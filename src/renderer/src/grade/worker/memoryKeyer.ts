/*
 * Keys on the processor what `take` stored in the base class, and puts the result on one canvas
 * that all surfaces share, so each draw replaces the last.
 */
import type { KeyEdge } from '#shared/key/keyEdge';
import { keyPixels } from '#shared/key/keyPixels';
import type { Keyer } from './keyer';
import { MemoryShots } from './memoryShots';
import type { Table } from './recentTables';

/** Keys in memory, where there is no graphics card. */
export class MemoryKeyer extends MemoryShots implements Keyer {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #context = this.#canvas.getContext('2d', { willReadFrequently: true });

  draw(surface: number, table: Table, edge: KeyEdge | null, showsMatte: boolean): OffscreenCanvas {
    const shot = this.get(surface);
    const { width, height } = shot;
    // Comes before the pixels are put in, as a new size clears the canvas.
    Object.assign(this.#canvas, { width, height });
    this.#context?.putImageData(new ImageData(keyPixels(table, edge, shot, showsMatte), width), 0, 0);
    return this.#canvas;
  }
}
