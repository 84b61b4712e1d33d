import type { CopyPlan, VideoFacts } from '#shared/media/playability';
import type { FileClock } from '#shared/types/media';
import { WITH_SCREEN_COLORS } from '../colors/pngColors';
import { HD_OPTIONS, HD_PICTURES } from '../ffmpeg/hdVideo';
import { mediaInput } from '../ffmpeg/mediaInput';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { KEEP_MONO_LEVEL, STEREO } from '../ffmpeg/stereo';
import { HALF_THE_CORES } from '../process/turns';
import { alphaDecoder } from './alpha';
import { movieInput } from './movieInput';

/** The longer side at most 1920 pixels, never enlarged, both sides even. */
const FIT = "scale='trunc(min(1,1920/max(iw,ih))*iw/2)*2':'trunc(min(1,1920/max(iw,ih))*ih/2)*2'";

const SEE_THROUGH =
  '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -row-mt 1 -b:v 0 -crf 30 -g 15 -auto-alt-ref 0';
/** Each thread that reads or writes large pictures holds some of them in memory. */
const THREADS = ['-threads', `${HALF_THE_CORES}`];
const SOLID = [...'-c:v libx264 -preset veryfast -crf 20 -g 15 -pix_fmt yuv420p'.split(' '), ...THREADS];

/** FFmpeg would else move pictures to the nearest full frame, as if a film began with one. */
const OWN_TIMES = ['-fps_mode', 'vfr', '-enc_time_base:v', '1:90000'];

const NEW_SOUND = ['-af', [KEEP_MONO_LEVEL, soundOnTime(), STEREO].join()];
const AAC = [...'-c:a aac -b:a 192k'.split(' '), ...NEW_SOUND];
/** A capital V leaves cover art out. */
const STREAMS = '-map 0:V:0? -map 0:a:0?'.split(' ');
const SOUND = ['-map', '0:a:0', '-vn'];
/** A moment of silence. A player begins where the first of all tracks does, and counts a file's length from there. */
const START_TRACK = [
  ...['-filter_complex', 'aevalsrc=0:d=0.02:s=48000[start]', '-map', '[start]'],
  ...'-c:a:1 flac -strict experimental'.split(' '),
];

/**
 * FFmpeg's arguments for a copy that is quick to make and quick to seek: a key frame every 15 frames.
 * `colorFilter` gives the pictures the colours of HD video, where they have others.
 */
export function proxyArgs(
  source: string,
  plan: CopyPlan,
  out: string,
  video?: VideoFacts,
  colorFilter?: string | null,
  clock?: FileClock,
): string[] {
  const isTakenOver = plan.mode === 'remux';
  return [
    ...'-y -hide_banner -v error -nostats -progress pipe:1'.split(' '),
    ...(plan.mode === 'av' && plan.alpha ? alphaDecoder(video?.codec) : []),
    ...(plan.mode === 'av' ? THREADS : []),
    // Discs and cameras leave out times that follow from others, which not every container takes.
    ...(isTakenOver ? ['-fflags', '+genpts'] : []),
    ...(plan.mode === 'still'
      ? mediaInput(source)
      : movieInput(source, 0, clock && isTakenOver ? { ...clock, startSec: 0 } : clock)),
    ...outputArgs(plan, video !== undefined, colorFilter),
    out,
  ];
}

function outputArgs(plan: CopyPlan, isFilm: boolean, colorFilter: string | null | undefined): string[] {
  if (plan.mode === 'still') {
    return ['-frames:v', '1', '-update', '1', '-vf', `format=rgb24|rgba,${WITH_SCREEN_COLORS}`];
  }
  const isMixed = plan.mode === 'audio' && plan.isMixed;
  const lossless = ['-af', [soundOnTime(), ...(isMixed ? [STEREO] : [])].join(), '-c:a', 'flac'];
  if (plan.mode === 'audio') return [...SOUND, ...lossless];
  if (plan.mode === 'remux') {
    if (isFilm) return [...STREAMS, '-c', 'copy', ...(plan.soundCopy ? [] : lossless)];
    return plan.soundCopy ? [...SOUND, '-c', 'copy', ...START_TRACK] : [...SOUND, ...lossless];
  }

  const toFormat = (format: string) => [
    ...OWN_TIMES,
    '-vf',
    [FIT, ...(colorFilter ? [colorFilter, 'scale=out_range=tv'] : []), `format=${format}`, HD_PICTURES].join(
      ',',
    ),
    ...HD_OPTIONS,
  ];
  if (plan.alpha) {
    const codecs = `${SEE_THROUGH} -c:a libopus -b:a 160k`.split(' ');
    return [...STREAMS, ...toFormat('yuva420p'), ...codecs, ...NEW_SOUND];
  }
  const picture = plan.videoCopy ? ['-c:v', 'copy'] : [...toFormat('yuv420p'), ...SOLID];
  return [...STREAMS, ...picture, ...AAC, '-movflags', '+faststart'];
}
