// FFmpeg's loudness filter works in two passes: it measures the whole mix first, then moves it to the target.

import { f2 } from '../ffmpeg/ffmpegFormat';

/** What the measuring pass reports. */
export interface LoudnessMeasure {
  /** LUFS. */
  inputI: number;
  /** dBTP. */
  inputTp: number;
  /** LU. */
  inputLra: number;
  /** LUFS. */
  inputThresh: number;
  /** LU. */
  targetOffset: number;
}

/** dBTP. */
const LOUDNESS_TRUE_PEAK = -1.5;
/** LU. */
const LOUDNESS_RANGE = 11;

/** Below this, in LUFS, an edit counts as silent. */
const QUIETEST = -70;

export function loudnormMeasureFilter(targetLufs: number): string {
  return `${towards(targetLufs)}:print_format=json`;
}

/** FFmpeg's filter makes a shorter mix practically silent. */
const SHORTEST_SEC = 3.1;

export function loudnormApplyFilter(
  targetLufs: number,
  measure: LoudnessMeasure,
  durationSec: number,
): string {
  if (durationSec < SHORTEST_SEC) {
    const gain = Math.min(targetLufs - measure.inputI, LOUDNESS_TRUE_PEAK - measure.inputTp);
    return `volume=${f2(gain)}dB`;
  }
  return [
    towards(targetLufs),
    `measured_I=${f2(measure.inputI)}`,
    `measured_TP=${f2(measure.inputTp)}`,
    `measured_LRA=${f2(measure.inputLra)}`,
    `measured_thresh=${f2(measure.inputThresh)}`,
    `offset=${f2(measure.targetOffset)}`,
    'linear=true',
    'print_format=none',
  ].join(':');
}

function towards(targetLufs: number): string {
  return `loudnorm=I=${f2(targetLufs)}:TP=${f2(LOUDNESS_TRUE_PEAK)}:LRA=${f2(LOUDNESS_RANGE)}`;
}

/** Reads the end of FFmpeg's error output. Null without a usable report, as for a silent edit. */
export function parseLoudnormReport(errorText: string): LoudnessMeasure | null {
  let report: Record<string, unknown>;
  try {
    report = JSON.parse(errorText.slice(errorText.lastIndexOf('{'), errorText.lastIndexOf('}') + 1));
  } catch {
    return null;
  }
  const measure: LoudnessMeasure = {
    inputI: Number(report.input_i),
    inputTp: Number(report.input_tp),
    inputLra: Number(report.input_lra),
    inputThresh: Number(report.input_thresh),
    targetOffset: Number(report.target_offset),
  };
  return Object.values(measure).every(Number.isFinite) && measure.inputI >= QUIETEST ? measure : null;
}
