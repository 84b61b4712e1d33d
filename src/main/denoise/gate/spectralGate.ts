import { Framer } from './framer';
import { FRAME, HOP, olaGain, TIME_KERNEL } from './gateMath';
import { WindowedFft } from './windowedFft';

/** Frames that are held, and how far the gate looks back and ahead among them. */
const RING = TIME_KERNEL.length;
const LOOK = (RING - 1) / 2;
/** Zeros before the first sample, so that it lies under as many frames as all others. */
const PAD = FRAME - HOP;

/**
 * A bin this many times above its threshold is sound whatever its neighbours hold: the overtones of a voice stand
 * alone above the rumble of a fan. Half of that begins to count.
 */
const CLEAR = 4;

/** Neighbouring bins that are summed up, and then their sums: a bin hears this many less one to both sides. */
const RUN = 5;
const SIDE_BINS = RUN - 1;
const MASK_MAX = RUN ** 2;

interface Slot {
  readonly re: Float64Array;
  readonly im: Float64Array;
  /** How much of each bin's neighbourhood rises above the noise, 0 to MASK_MAX. */
  readonly mask: Float64Array;
}

/**
 * Turns down whatever does not rise above the noise, bin by bin and frame by frame. The stream comes out as long as
 * it went in, with every sample in its place, but later: the gate also looks ahead.
 */
export class SpectralGate {
  readonly #thresholds: Float64Array;
  readonly #perThreshold: Float64Array;
  readonly #floor: number;
  readonly #fft = new WindowedFft(FRAME);
  readonly #frameScale = 1 / olaGain(this.#fft.window, HOP);

  readonly #input = new Framer(FRAME, HOP, (frame) => this.#analyse(frame), PAD);
  readonly #ring: readonly Slot[];
  /** 1 for each bin above its threshold, with room for the neighbours of the outermost ones. */
  readonly #decisions: Float64Array;
  readonly #sums: Float64Array;
  /** The mask of one frame with those of its neighbours. */
  readonly #around: Float64Array;
  readonly #frame = new Float64Array(FRAME);
  readonly #overlap = new Float64Array(FRAME);

  #analysed = 0;
  #finished = 0;
  #taken = 0;
  #given = 0;
  #dropped = 0;
  #output = new Float32Array(0);
  #outputFill = 0;

  /** `floor` is the factor for a bin that holds only noise. */
  constructor(thresholds: Float64Array, floor: number) {
    const { bins } = this.#fft;
    if (thresholds.length !== bins) throw new Error('SpectralGate: thresholds do not match the frame size');
    this.#thresholds = thresholds;
    this.#perThreshold = thresholds.map((threshold) => 1 / threshold);
    this.#floor = floor;
    const perBin = () => new Float64Array(bins);
    this.#ring = Array.from({ length: RING }, () => ({ re: perBin(), im: perBin(), mask: perBin() }));
    this.#decisions = new Float64Array(bins + 2 * SIDE_BINS);
    this.#sums = new Float64Array(bins + SIDE_BINS);
    this.#around = perBin();
  }

  /** Answers the samples that are final by now. */
  push(samples: Float32Array): Float32Array {
    this.#taken += samples.length;
    return this.#collect(() => this.#input.push(samples));
  }

  /** Ends the stream and answers all that is left of it. */
  flush(): Float32Array {
    return this.#collect(() => {
      // Until the last sample lies under as many frames as all others.
      while (this.#taken > 0 && this.#analysed * HOP < PAD + this.#taken) this.#input.fillUp();
      while (this.#finished < this.#analysed) this.#finishFrame();
    });
  }

  #collect(work: () => void): Float32Array {
    this.#output = new Float32Array(this.#taken - this.#given);
    this.#outputFill = 0;
    work();
    return this.#output.subarray(0, this.#outputFill);
  }

  #analyse(frame: Float64Array): void {
    const { re, im, mask } = this.#ring[this.#analysed % RING] as Slot;
    this.#fft.forward(frame, re, im);
    decide(re, im, this.#thresholds, this.#decisions);
    sumOfRuns(this.#decisions, this.#sums);
    sumOfRuns(this.#sums, mask);
    this.#analysed += 1;
    if (this.#analysed > LOOK) this.#finishFrame();
  }

  /** Puts the oldest unfinished frame back together. */
  #finishFrame(): void {
    const number = this.#finished;
    const { re, im } = this.#slot(number);
    const around = this.#around.fill(0);
    for (const [t, weight] of TIME_KERNEL.entries()) {
      addScaled(this.#slot(number + t - LOOK).mask, weight / MASK_MAX, around);
    }
    turnDown(re, im, around, this.#perThreshold, this.#floor);
    this.#fft.inverse(re, im, this.#frame);
    addFrame(this.#frame, this.#fft.window, this.#frameScale, this.#overlap);
    this.#finished += 1;
    this.#giveOut();
    this.#overlap.copyWithin(0, HOP);
    this.#overlap.fill(0, PAD);
  }

  /** Before the first frame and after the last, these go on. */
  #slot(number: number): Slot {
    return this.#ring[Math.min(this.#analysed - 1, Math.max(0, number)) % RING] as Slot;
  }

  /** The overlap's first samples lie under no frame that is still to come. */
  #giveOut(): void {
    if (this.#dropped < PAD) {
      this.#dropped += HOP;
      return;
    }
    const count = Math.min(HOP, this.#taken - this.#given);
    this.#output.set(this.#overlap.subarray(0, count), this.#outputFill);
    this.#outputFill += count;
    this.#given += count;
  }
}

/** Writes 1 for each bin above its threshold, else 0. Beyond both ends the outermost bins go on. */
function decide(re: Float64Array, im: Float64Array, thresholds: Float64Array, decisions: Float64Array): void {
  for (let bin = 0; bin < thresholds.length; bin += 1) {
    const power = (re[bin] as number) ** 2 + (im[bin] as number) ** 2;
    decisions[SIDE_BINS + bin] = power > (thresholds[bin] as number) ? 1 : 0;
  }
  const end = SIDE_BINS + thresholds.length;
  decisions.fill(decisions[SIDE_BINS] as number, 0, SIDE_BINS);
  decisions.fill(decisions[end - 1] as number, end);
}

/** Of each RUN values in a row. Done twice, it weighs a bin's neighbours the less the further off they are. */
function sumOfRuns(values: Float64Array, sums: Float64Array): void {
  let sum = 0;
  for (let i = 0; i < RUN - 1; i += 1) sum += values[i] as number;
  for (let i = 0; i < sums.length; i += 1) {
    sum += values[i + RUN - 1] as number;
    sums[i] = sum;
    sum -= values[i] as number;
  }
}

function addScaled(values: Float64Array, factor: number, sum: Float64Array): void {
  for (let i = 0; i < sum.length; i += 1) (sum[i] as number) += factor * (values[i] as number);
}

/** Gives every bin its gain, from how much there is around it and from its own height. */
function turnDown(
  re: Float64Array,
  im: Float64Array,
  around: Float64Array,
  perThreshold: Float64Array,
  floor: number,
): void {
  for (let bin = 0; bin < re.length; bin += 1) {
    const rise = ((re[bin] as number) ** 2 + (im[bin] as number) ** 2) * (perThreshold[bin] as number);
    const own = Math.min(1, (2 * rise) / CLEAR - 1);
    const gain = floor + (1 - floor) * Math.max(around[bin] as number, own);
    (re[bin] as number) *= gain;
    (im[bin] as number) *= gain;
  }
}

function addFrame(frame: Float64Array, window: Float64Array, scale: number, sum: Float64Array): void {
  for (let i = 0; i < frame.length; i += 1) {
    (sum[i] as number) += (frame[i] as number) * (window[i] as number) * scale;
  }
}
