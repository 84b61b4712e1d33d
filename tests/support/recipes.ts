import { drawFrameNumber } from './frameNumber';
import { notePhotoTurn, noteVideoTurn } from './turned';

export interface ClipWish {
  readonly seconds: number;
  /** The size as it is shown, after any turn. */
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  /** "speech" is two seconds of talk-like sound, then one of silence, over and over. */
  readonly sound: 'beeps' | 'speech' | 'none';
  readonly soundStartSec: number;
  /** The number that the first frame carries; tells the pictures of several clips apart. */
  readonly firstFrame: number;
}

interface Recipe {
  readonly extension: string;
  readonly usual?: Partial<ClipWish>;
  readonly args: (wish: ClipWish) => string[];
  readonly finish?: (path: string, wish: ClipWish) => Promise<void>;
  /** A longer clip repeats one of this length, without encoding it again. */
  readonly repeatsAfterSec?: number;
}

const SOUNDS = {
  beeps: 'sine=frequency=330:beep_factor=4:sample_rate=48000',
  speech:
    "aevalsrc=d=3:s=48000:exprs='lt(t\\,2)*0.35*sin(2*PI*(170+30*sin(2*PI*0.9*t))*t)" +
    "*(0.35+0.65*abs(sin(2*PI*2.1*t)))+0.0006*(random(0)-0.5)',aloop=loop=-1:size=144000",
};

function pictures(wish: ClipWish, { alpha = 255, after = '' } = {}): string[] {
  const source = `testsrc2=size=${wish.width}x${wish.height}:rate=${wish.fps}:alpha=${alpha}`;
  return ['-f', 'lavfi', '-i', `${source},${drawFrameNumber(wish.firstFrame)}${after}`];
}

function sound({ sound, soundStartSec }: ClipWish): string[] {
  return sound === 'none' ? [] : ['-itsoffset', `${soundStartSec}`, '-f', 'lavfi', '-i', SOUNDS[sound]];
}

const H264 = '-c:v libx264 -preset ultrafast -pix_fmt yuv420p -g 30';
const VP9 = '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -row-mt 1 -c:a libopus';
const TURN_BACK = ',transpose=cclock';

function film(extension: string, codecs: string, usual: Partial<ClipWish> = {}): Recipe {
  return {
    extension,
    usual,
    args: (wish) => [...pictures(wish), ...sound(wish), ...codecs.split(' ')],
  };
}

function tone(extension: string, codec: string): Recipe {
  return { extension, args: (wish) => [...sound(wish), ...codec.split(' ')] };
}

function still(extension: string, codec: string): Recipe {
  return { extension, args: (wish) => [...pictures(wish), '-frames:v', '1', ...codec.split(' ')] };
}

export const RECIPES = {
  h264: { ...film('mp4', `${H264} -c:a aac`), repeatsAfterSec: 100 },
  /** An upright phone video: stored lying, with a note to turn it. */
  phone: {
    extension: 'mp4',
    usual: { width: 180, height: 320 },
    args: (wish) => [
      ...pictures(wish, { after: TURN_BACK }),
      ...sound(wish),
      ...`${H264} -c:a aac`.split(' '),
    ],
    finish: (path, wish) => noteVideoTurn(path, wish.width),
  },
  /** 80 megabits a second: the usual 300 seconds are 3 GB and take some 13 seconds to make. */
  large: film('mp4', `${H264} -b:v 80M -maxrate 80M -bufsize 80M -nal-hrd cbr`, {
    seconds: 300,
    width: 640,
    height: 360,
    sound: 'none',
  }),
  hevc: film('mp4', '-c:v libx265 -preset ultrafast -x265-params log-level=error -tag:v hvc1 -c:a aac'),
  prores: film('mov', '-c:v prores_ks -profile:v standard -c:a pcm_s16le'),
  vp9: film('webm', VP9),
  /** See-through but for the middle, which carries the frame's number. */
  vp9Alpha: {
    extension: 'webm',
    args: (wish) => [
      ...pictures(wish, { alpha: 0 }),
      ...sound(wish),
      ...`${VP9} -pix_fmt yuva420p -auto-alt-ref 0`.split(' '),
    ],
  },
  /** As a recorder writes it that cannot go back: without a length. */
  liveWebm: film('webm', `${VP9} -live 1`),
  transportStream: film('ts', `${H264} -c:a ac3`),
  avi: film('avi', '-c:v mpeg4 -vtag XVID -q:v 3 -c:a libmp3lame'),

  wav: tone('wav', '-c:a pcm_s16le'),
  aiff: tone('aiff', '-c:a pcm_s16be'),
  flac: tone('flac', '-c:a flac'),
  mp3: tone('mp3', '-c:a libmp3lame'),
  m4a: { ...tone('m4a', '-c:a aac'), repeatsAfterSec: 60 },
  mp3WithCover: {
    extension: 'mp3',
    args: (wish) => [
      ...sound(wish),
      ...pictures(wish),
      ...'-map 0:a -map 1:v -vf trim=end_frame=1 -c:a libmp3lame -c:v mjpeg -pix_fmt yuvj420p'.split(' '),
      ...'-disposition:v attached_pic -id3v2_version 3 -metadata title=Beeps'.split(' '),
    ],
  },

  png: still('png', '-c:v png'),
  jpeg: still('jpg', '-c:v mjpeg -pix_fmt yuvj420p -q:v 2'),
  /** An upright photo, stored lying, with a note to turn it. */
  turnedJpeg: {
    extension: 'jpg',
    usual: { width: 180, height: 320 },
    args: (wish) => [
      ...pictures(wish, { after: TURN_BACK }),
      ...'-frames:v 1 -c:v mjpeg -pix_fmt yuvj420p -q:v 2'.split(' '),
    ],
    finish: notePhotoTurn,
  },
} as const satisfies Record<string, Recipe>;

export type ClipKind = keyof typeof RECIPES;

export function recipeFor(kind: ClipKind): Recipe {
  return RECIPES[kind];
}
