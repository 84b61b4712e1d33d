import type { Levels } from '#shared/sound/noiseOverTime';
import { LevelGroups, QUIET_SHARE } from './levelGroups';
import { Noise } from './noise';
import { BANDS, bandMeans, overBins } from './noiseBands';
import { MOMENT_FRAMES, noiseLevels } from './noiseLevels';
import { NoiseStats } from './noiseStats';

/** There is no voice in the highest one. */
const VOICE_BANDS = BANDS - 1;

/** The bins of any noise sway by 5 dB within two moments, or by 6 where it was packed. Those of a voice sway more. */
const MAX_SWAY_DB = 6;
/** The noise of one file sways alike all the time: by a quarter of a dB more or less. */
const GROUPS_PER_DB = 8;
/** A band with a tone sways less, which makes up for no voice in another one. */
const MIN_SWAY_DB = 4.5;
const TONE_SWAY_DB = 3.5;
/** Tones that are hardly ever missing are part of the noise. */
const MIN_SHARE_WITHOUT_TONES = 0.25;

/** What is heard more seldom is a long "s" of a voice without noise. */
const MIN_PAUSES = 4;
const MIN_PAUSE_SHARE = 0.02;

/** Noise keeps its sound: in all pauses together its bins sway hardly more. Those of music do, with every chord. */
const MAX_CHANGE_DB = 6.7;

/** Pauses in which the noise sways alike. */
class PauseGroup {
  /** The levels of their bands, by moments. */
  readonly levels = new Map<number, Levels>();
  /** Their bins, beside how loud the bands are. */
  readonly noise: NoiseStats;

  constructor(bins: number) {
    this.noise = new NoiseStats(bins);
  }

  get count(): number {
    return this.levels.size;
  }
}

/**
 * Learns the noise of a whole file from its pauses, however short and loud they are: noise is told by how it sways.
 */
export class PauseProfile {
  readonly #even: LevelGroups<PauseGroup>;
  readonly #withTones: LevelGroups<PauseGroup>;
  /** How loud each band is from one moment to the next, where there is no silence. */
  readonly #heard: (Levels | undefined)[] = [];
  #frames = 0;
  #before: NoiseStats;
  #now: NoiseStats;

  constructor(bins: number) {
    this.#even = new LevelGroups(() => new PauseGroup(bins));
    this.#withTones = new LevelGroups(() => new PauseGroup(bins));
    this.#before = new NoiseStats(bins);
    this.#now = new NoiseStats(bins);
  }

  /** Takes the levels of the next frame's bins, or null where it holds silence. */
  add(levels: Float64Array | null): void {
    if (levels) this.#now.add(levels);
    this.#frames += 1;
    if (this.#frames % MOMENT_FRAMES > 0) return;
    const [before, now] = [this.#before, this.#now];
    this.#heard.push(now.count > 0 ? bandMeans(now.levels()) : undefined);
    this.#before = now;
    this.#now = new NoiseStats(now.sum.length);
    if (before.count + now.count < 2 * MOMENT_FRAMES) return;
    before.merge(now);
    this.#judge(before);
  }

  noise(): Noise {
    const isHum = this.#even.total < MIN_SHARE_WITHOUT_TONES * this.#withTones.total;
    const noise = new NoiseStats(this.#now.sum.length);
    const alone = new Array<Levels | undefined>(this.#heard.length).fill(undefined);
    let count = 0;
    for (const group of (isHum ? this.#withTones : this.#even).lowest(QUIET_SHARE)) {
      noise.merge(group.noise);
      for (const [moment, levels] of group.levels) alone[moment] = levels;
      count += group.count;
    }
    const isSeldom = count < Math.max(MIN_PAUSES, MIN_PAUSE_SHARE * this.#heard.length);
    return isSeldom || meanOf(voiceSways(noise)) > MAX_CHANGE_DB
      ? new Noise(new Float64Array(noise.sum.length))
      : new Noise(noise.noise(), noiseLevels(alone, this.#heard));
  }

  /** Takes two moments as one. */
  #judge(heard: NoiseStats): void {
    const sways = voiceSways(heard);
    const swayDb = meanOf(sways.map((db) => Math.max(db, MIN_SWAY_DB)));
    if (swayDb > MAX_SWAY_DB) return;
    const groups = sways.some((db) => db < TONE_SWAY_DB) ? this.#withTones : this.#even;
    const group = groups.groupFor(swayDb * GROUPS_PER_DB);
    const levels = bandMeans(heard.levels());
    group.levels.set(this.#heard.length - 1, levels);
    group.noise.merge(heard, overBins(levels));
  }
}

/** By how much the bins of each band sway in which there may be a voice. */
function voiceSways(stats: NoiseStats): Float64Array {
  return bandMeans(stats.sways()).subarray(0, VOICE_BANDS);
}

function meanOf(values: Float64Array): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}
