import { availableParallelism } from 'node:os';
import { type PictureSlice, sliceSec } from './pictureSlice';
import { layerWeight } from './slices';

/** For all slices together that are made at once. */
const MAX_MB = 2300;
/** x264 holds this many frames before it writes the first one. */
const HELD_FRAMES = 60;
/**
 * The more threads x264 has, the less far up and down it looks for what has moved: with 24, pictures that scroll take more
 * than twice the room.
 */
const MAX_THREADS = 12;

/** How a slice is to be made. */
export interface Making {
  readonly index: number;
  readonly threads: number;
  readonly signal: AbortSignal;
  /** Wants to know how many seconds of the slice are done. */
  readonly tell: (outSec: number) => void;
}

/**
 * Has slices made in their order, as many at once as there is memory for. `tell` hears how many seconds of all are done.
 * When one fails, the others are given up.
 */
export async function makeSideBySide<Slice extends PictureSlice>(
  slices: readonly Slice[],
  signal: AbortSignal,
  tell: (outSec: number) => void,
  make: (slice: Slice, making: Making) => Promise<void>,
): Promise<void> {
  const failed = new AbortController();
  const either = AbortSignal.any([signal, failed.signal]);
  const doneSecs = slices.map(() => 0);
  const totalSec = slices.reduce((sum, slice) => sum + sliceSec(slice), 0);
  const atOnce = Math.max(1, Math.floor(MAX_MB / Math.max(...slices.map(neededMb))));
  const toMake = slices.entries();
  const makeInTurn = async () => {
    for (const [index, slice] of toMake) {
      const lengthSec = sliceSec(slice);
      const beside = Math.min(atOnce, index < atOnce ? slices.length : slices.length - index);
      const threads = threadsOf(Math.max(1 / beside, lengthSec / totalSec));
      const tellSlice = (outSec: number) => {
        doneSecs[index] = Math.min(outSec, lengthSec);
        tell(doneSecs.reduce((sum, sec) => sum + sec, 0));
      };
      await make(slice, { index, threads, signal: either, tell: tellSlice });
      tellSlice(lengthSec);
    }
  };
  try {
    await Promise.all(Array.from({ length: atOnce }, makeInTurn));
  } catch (error) {
    failed.abort();
    throw error;
  }
}

/** For a run that may have this share of the cores. It gets more: while it begins and ends it keeps few of them busy. */
function threadsOf(share: number): number {
  const cores = availableParallelism();
  return Math.min(MAX_THREADS, Math.ceil(Math.min(1.5, 2 * share) * cores));
}

/** An estimate that holds for a canvas of full HD. */
function neededMb({ pictures, first, end }: PictureSlice): number {
  return 170 + 7 * Math.min(HELD_FRAMES, end - first) + 25 * layerWeight(pictures);
}
