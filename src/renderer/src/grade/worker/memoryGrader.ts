import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { lutPixels } from '#shared/grade/lutPixels';
import type { Grader } from './grader';
import { MemoryShots } from './memoryShots';
import type { Table } from './recentTables';

/** Looks colours up in memory: without a graphics card that is faster than to have one emulated. */
export class MemoryGrader extends MemoryShots implements Grader {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #context = this.#canvas.getContext('2d', { willReadFrequently: true });

  draw(surface: number, table: Table): ImageBitmap {
    const { data, width, height } = this.get(surface);
    const pixels = new Uint8ClampedArray(data);
    lutPixels(table, GRADE_LUT_SIZE, pixels);
    Object.assign(this.#canvas, { width, height });
    this.#context?.putImageData(new ImageData(pixels, width), 0, 0);
    return this.#canvas.transferToImageBitmap();
  }
}
