import { FRAME } from './gateMath';

const BINS = FRAME / 2 + 1;

/** Where each band of a frame's bins begins, and the last one ends: an octave each, but for the lowest two. */
const EDGES = [0, 16, 32, 64, 128, 256, 512, BINS] as const;
export const BANDS = EDGES.length - 1;

const widthOf = (band: number) => (EDGES[band + 1] as number) - (EDGES[band] as number);
const middleOf = (band: number) => ((EDGES[band + 1] as number) + (EDGES[band] as number)) / 2;

/** How far the mean level of a band with noise strays within a tenth of a second, at most, in dB. */
export const STRAY_DB = Array.from({ length: BANDS }, (_, band) => 0.2 + 12 / Math.sqrt(widthOf(band)));

/** The mean of the bins' values in each band. */
export function bandMeans(values: Float64Array): Float64Array {
  return new Float64Array(BANDS).map((_, band) => {
    let sum = 0;
    for (let bin = EDGES[band] as number; bin < (EDGES[band + 1] as number); bin += 1)
      sum += values[bin] as number;
    return sum / widthOf(band);
  });
}

/** The bands' values for each bin, without a step between two bands. */
export function overBins(values: Float64Array): Float64Array {
  let band = 0;
  return new Float64Array(BINS).map((_, bin) => {
    if (band < BANDS - 2 && bin > middleOf(band + 1)) band += 1;
    const share = (bin - middleOf(band)) / (middleOf(band + 1) - middleOf(band));
    const [value, next] = [values[band] as number, values[band + 1] as number];
    return value + Math.min(1, Math.max(0, share)) * (next - value);
  });
}
