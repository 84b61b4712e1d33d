// What the drawn clips of an export have in common: a tutorial may point with the same ring a hundred times.

import type { SeenClip } from '#shared/compose/seenAndHeard';
import type { StripBox } from '#shared/types/exportLayer';
import type { FrameRead } from './clipFrames';

export interface FramePicture extends Pick<SeenClip, 'clip' | 'asset'> {
  readonly frame: number;
  readonly box: StripBox;
}

/** Frames that follow each other, as numbers of pictures. */
export type Strip = number[];

export class SharedFrames {
  /** Each different picture once. */
  readonly pictures: FramePicture[] = [];
  /** Each different strip once: clips that look alike throughout share a strip. */
  readonly strips: Strip[] = [];
  readonly #pictures = new Map<string, number>();
  readonly #strips = new Map<string, number>();

  /** Takes in the frames that are read of a clip, and answers the number of its strip. */
  add({ clip, asset }: Pick<SeenClip, 'clip' | 'asset'>, box: StripBox, reads: readonly FrameRead[]): number {
    const strip = reads.map(({ frame, look }) => {
      const key = `${asset.id} ${box.w} ${box.h} ${look}`;
      return numberIn(this.pictures, this.#pictures, key, { clip, asset, frame, box });
    });
    return numberIn(this.strips, this.#strips, strip.join(), strip);
  }
}

/** The number of the item with that key. A new item joins the others. */
function numberIn<Item>(items: Item[], numbers: Map<string, number>, key: string, item: Item): number {
  const known = numbers.get(key);
  if (known !== undefined) return known;
  numbers.set(key, items.length);
  return items.push(item) - 1;
}
