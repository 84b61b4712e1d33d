import { Framer } from './framer';
import { FRAME, HOP, LEAST_POWER, olaGain, TIME_KERNEL } from './gateMath';
import { SoundMeter } from './soundMeter';
import { WindowedFft } from './windowedFft';

/** Frames that are held, and how far the gate looks back and ahead among them. */
const RING = TIME_KERNEL.length;
const LOOK = (RING - 1) / 2;
/** Zeros before the first sample, so that it lies under as many frames as all others. */
const PAD = FRAME - HOP;

/** A bin this many times above its noise is sound whatever its neighbours hold. Half of that begins to count. */
const CLEAR = 16;

interface Slot {
  readonly re: Float64Array;
  readonly im: Float64Array;
  /** How much sound there is around each bin, 0 to 1 and beyond. */
  readonly sound: Float64Array;
}

/**
 * Turns down whatever does not rise above the noise, bin by bin and frame by frame. The stream comes out as long as
 * it went in, with every sample in its place, but later: the gate also looks ahead.
 */
export class SpectralGate {
  readonly #perNoise: Float64Array;
  readonly #floor: number;
  readonly #fft = new WindowedFft(FRAME);
  readonly #frameScale = 1 / olaGain(this.#fft.window, HOP);

  readonly #input = new Framer(FRAME, HOP, (frame) => this.#analyse(frame), PAD);
  readonly #ring: readonly Slot[];
  readonly #meter: SoundMeter;
  /** The sound in one frame and in its neighbours. */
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

  /** Takes the power of the noise in each bin; `floor` is the factor for a bin that holds nothing else. */
  constructor(noise: Float64Array, floor: number) {
    const { bins } = this.#fft;
    if (noise.length !== bins) throw new Error('SpectralGate: the noise does not match the frame size');
    this.#perNoise = noise.map((power) => 1 / Math.max(power, LEAST_POWER));
    this.#floor = floor;
    const perBin = () => new Float64Array(bins);
    this.#ring = Array.from({ length: RING }, () => ({ re: perBin(), im: perBin(), sound: perBin() }));
    this.#meter = new SoundMeter(this.#perNoise);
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
    const { re, im, sound } = this.#ring[this.#analysed % RING] as Slot;
    this.#fft.forward(frame, re, im);
    this.#meter.measure(re, im, sound);
    this.#analysed += 1;
    if (this.#analysed > LOOK) this.#finishFrame();
  }

  /** Puts the oldest unfinished frame back together. */
  #finishFrame(): void {
    const number = this.#finished;
    const { re, im } = this.#slot(number);
    const around = this.#around.fill(0);
    for (const [t, weight] of TIME_KERNEL.entries()) {
      addScaled(this.#slot(number + t - LOOK).sound, weight, around);
    }
    turnDown(re, im, around, this.#perNoise, this.#floor);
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

function addScaled(values: Float64Array, factor: number, sum: Float64Array): void {
  for (let i = 0; i < sum.length; i += 1) (sum[i] as number) += factor * (values[i] as number);
}

/** Gives every bin its gain, from how much there is around it and from its own height. */
function turnDown(
  re: Float64Array,
  im: Float64Array,
  around: Float64Array,
  perNoise: Float64Array,
  floor: number,
): void {
  for (let bin = 0; bin < re.length; bin += 1) {
    const rise = ((re[bin] as number) ** 2 + (im[bin] as number) ** 2) * (perNoise[bin] as number);
    const own = (2 * rise) / CLEAR - 1;
    const gain = floor + (1 - floor) * Math.min(1, Math.max(0, own, around[bin] as number));
    (re[bin] as number) *= gain;
    (im[bin] as number) *= gain;
  }
}

function addFrame(frame: Float64Array, window: Float64Array, scale: number, sum: Float64Array): void {
  for (let i = 0; i < frame.length; i += 1) {
    (sum[i] as number) += (frame[i] as number) * (window[i] as number) * scale;
  }
}
