// Very fast clips play one second of their source at its normal rate, skip ahead, and play the next one.

import { samplePeriodSec } from '#shared/speed/sampledSpeed';
import { SAMPLE_SEC } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';

/** A fade at both ends of every chunk, so that none begins or ends with a click. */
const EDGE_FADE_SEC = 0.005;
/** Chunks are cut out to a hundredth of a second. */
const AUDIO_FRAME_SAMPLES = 480;

/** Expressions over a source time; the chunks are counted from the clip's own start, `leadSec` after the layer's. */
export function grid(speed: number, leadSec: number) {
  const period = num(samplePeriodSec(speed));
  const chunk = num(SAMPLE_SEC);
  const d = (x: string) => `(${x}-${num(leadSec * speed)})`;
  const phase = (x: string) => `mod(${d(x)},${period})`;
  return {
    d,
    phase,
    keep: (x: string) => `lt(${phase(x)},${chunk})`,
    /** Where a kept moment plays. */
    place: (x: string) => `max(0,${num(leadSec)}+floor(${d(x)}/${period})*${chunk}+${phase(x)})`,
  };
}

export function sampledVideoFilters(speed: number, leadSec: number, contentSec: number): string[] {
  const { keep, place } = grid(speed, leadSec);
  // The picture that shows first began before the others. What is passed over at the end need not be read.
  return [
    `trim=end=${num(contentSec * speed)}`,
    `select='lt(t,0)+${keep('t')}'`,
    `setpts='if(lt(T,0),0,${place('T')})/TB'`,
    `trim=end=${num(contentSec)}`,
  ];
}

/** For stereo sound. */
export function sampledAudioFilters(
  speed: number,
  leadSec: number,
  durSec: number,
  sampleRate: number,
): string[] {
  const { keep, place, phase } = grid(speed, leadSec);
  const inside = phase('t');
  const edge = `min(1,min(${inside}/${EDGE_FADE_SEC},(${num(SAMPLE_SEC)}-${inside})/${EDGE_FADE_SEC}))`;
  return [
    `asetnsamples=n=${AUDIO_FRAME_SAMPLES}:p=0`,
    `aselect='${keep('t')}'`,
    `aeval='val(ch)*max(0,${edge})':c=stereo`,
    `asetpts='${place('T')}/TB'`,
    `aresample=${sampleRate}:async=1:first_pts=0`,
    `atrim=end=${num(durSec)}`,
    'asetpts=PTS-STARTPTS',
  ];
}
