import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { lutPixels } from '#shared/grade/lutPixels';
import type { Grader } from './grader';
import type { GradeTable } from './gradeTables';
import { shotPixels } from './shotPixels';

/** Looks colours up in memory: without a graphics card that is faster than to have one emulated. */
export class MemoryGrader implements Grader {
  readonly #shots = new Map<number, ImageData>();
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #context = this.#canvas.getContext('2d', { willReadFrequently: true });

  async take(
    surface: number,
    picture: VideoFrame | ImageBitmap,
    widthPx: number,
    heightPx: number,
  ): Promise<void> {
    this.#shots.set(surface, await shotPixels(picture, widthPx, heightPx));
  }

  draw(surface: number, table: GradeTable): ImageBitmap {
    const shot = this.#shots.get(surface);
    if (!shot) throw new Error('the picture was never taken');
    const { width, height } = shot;
    const pixels = new Uint8ClampedArray(shot.data);
    lutPixels(table, GRADE_LUT_SIZE, pixels);
    Object.assign(this.#canvas, { width, height });
    this.#context?.putImageData(new ImageData(pixels, width), 0, 0);
    return this.#canvas.transferToImageBitmap();
  }

  forget(surface: number): void {
    this.#shots.delete(surface);
  }
}
