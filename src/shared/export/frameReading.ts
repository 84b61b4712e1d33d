// Most of what the program draws repeats or rests. FFmpeg reads each stretch of it once and repeats that by itself.

/** Repeats frames that were just read, as FFmpeg's filter of that name does. */
export interface FrameLoop {
  /**
   * Counted in the frames that come out of the loops before this loop. The filter may number the first frame 0 or 1:
   * the loops serve either way.
   */
  start: number;
  size: number;
  /** How often the frames come again. */
  times: number;
}

export interface FrameReading {
  /** The frames that have to be read, in order. */
  read: number[];
  loops: FrameLoop[];
}

/** For fewer repeated frames a loop isn't worth its filter. */
const MIN_REPEATED = 8;
const MAX_PERIOD = 600;

/** `looks` tells a clip's frames apart. No more than `maxKept` different ones are kept to be repeated. */
export function frameReading(looks: readonly string[], maxKept: number): FrameReading {
  const period = longestRepeat(looks, maxKept);
  const firstEnd = period.start + period.size;
  const lastEnd = firstEnd + period.size * period.times;
  const once = [...looks.keys()].filter((frame) => frame < firstEnd || frame >= lastEnd);

  const read: number[] = [];
  const rests: FrameLoop[] = [];
  for (let first = 0, end = 0; first < once.length; first = end) {
    const isSame = (at: number) => looks[once[at] ?? -1] === looks[once[first] as number];
    for (end = first + 1; isSame(end); ) end += 1;
    const times = end - first - 2;
    const isRest = times >= MIN_REPEATED;
    if (isRest) rests.push({ start: first + 1, size: 1, times });
    read.push(...once.slice(first, isRest ? first + 2 : end));
  }
  return { read, loops: period.times > 0 ? [...rests, period] : rests };
}

/** The stretch that saves most frames by coming again right after itself. */
function longestRepeat(looks: readonly string[], maxKept: number): FrameLoop {
  const numbers = new Map<string, number>();
  const frames = looks.map((look) => {
    const number = numbers.get(look) ?? numbers.size;
    numbers.set(look, number);
    return number;
  });
  let best: FrameLoop = { start: 0, size: 0, times: 0 };
  for (let size = 1; size <= Math.min(MAX_PERIOD, frames.length / 2); size += 1) {
    let same = 0;
    for (let frame = size; frame <= frames.length; frame += 1) {
      if (frame < frames.length && frames[frame] === frames[frame - size]) {
        same += 1;
        continue;
      }
      // The frame before it and the one after it belong to the repetition too.
      const found = { start: frame - same - size + 1, size, times: Math.floor((same - 1) / size) };
      same = 0;
      const saves = found.size * found.times;
      if (saves < MIN_REPEATED || saves <= best.size * best.times) continue;
      if (new Set(frames.slice(found.start, found.start + size)).size <= maxKept) best = found;
    }
  }
  return best;
}
