/*
 * Keeps the latest pixels for each surface until they are forgotten; `get` hands out the stored
 * object itself, so whoever changes it changes the shot.
 */
import type { Picture } from './grader';
import { shotPixels } from './shotPixels';

/** The pixels of each surface's shot. */
export class MemoryShots {
  readonly #shots = new Map<number, ImageData>();

  async take(surface: number, picture: Picture, widthPx: number, heightPx: number): Promise<void> {
    // Stored only once read: if reading fails, the earlier shot stays.
    this.#shots.set(surface, await shotPixels(picture, widthPx, heightPx));
  }

  get(surface: number): ImageData {
    const shot = this.#shots.get(surface);
    if (!shot) throw new Error('the picture was never taken');
    return shot;
  }

  forget(surface: number): void {
    this.#shots.delete(surface);
  }
}
