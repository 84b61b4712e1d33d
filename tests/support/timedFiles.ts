import { madeOnce } from './clips';
import { drawFrameNumber } from './frameNumber';

// Eight seconds of film in many kinds of files. Each frame carries its number, and the loudness of the sound changes
// in a pattern that tells every moment from every other.

export const FILM_SEC = 8;
/** The pattern is loud or soft for this long at a time. */
const SLOT_SEC = 0.04;

export interface TimedFile {
  readonly name: string;
  readonly hasPictures: boolean;
  /** The second of the film with which the file begins. */
  readonly startSec: number;
  /** The seconds of the film in which it has sound. */
  readonly heard: readonly (readonly [fromSec: number, toSec: number])[];
  readonly path: () => Promise<string>;
}

/** The height of the sound's waves at a second of the film. */
export function levelAt(sec: number): number {
  const slot = Math.floor(sec / SLOT_SEC + 0.001);
  return ((slot + 3) ** 3 * 7919 + slot * 104729) % 9973 < 4987 ? 0.5 : 0.125;
}

const SLOT = `floor(t/${SLOT_SEC}+0.001)`;
const LEVEL = `(0.125+0.375*lt(mod(pow(${SLOT}+3,3)*7919+${SLOT}*104729,9973),4987))`;

const H264 = '-c:v libx264 -preset veryfast -pix_fmt yuv420p -g 30';
const VP8 = '-c:v libvpx -deadline realtime -cpu-used 8 -b:v 1M';
const PIECES = '-movflags frag_keyframe+empty_moov+delay_moov+default_base_moof';

interface Wish {
  readonly fps?: number | string;
  readonly heard?: TimedFile['heard'];
  readonly sampleRate?: number;
  /** Filters that leave some of the pictures or of the sound out. */
  readonly pictures?: string;
  readonly sound?: string;
}

function film(name: string, codecs: string, wish: Wish = {}): TimedFile {
  const { fps = 30, pictures = 'null' } = wish;
  const source = `testsrc2=size=160x96:rate=${fps}:duration=${FILM_SEC},${drawFrameNumber(0)}`;
  return file(name, true, wish, [
    ...['-f', 'lavfi', '-i', source],
    ...soundSource(wish),
    ...['-vf', pictures, '-fps_mode', 'vfr', ...codecs.split(' ')],
  ]);
}

function song(name: string, codecs: string, wish: Wish = {}): TimedFile {
  return file(name, false, wish, [...soundSource(wish), ...codecs.split(' ')]);
}

function soundSource({ sampleRate = 48000, sound = 'anull' }: Wish): string[] {
  const source = `aevalsrc=d=${FILM_SEC}:s=${sampleRate}:exprs='${LEVEL}*sin(2*PI*1000*t)'`;
  return ['-f', 'lavfi', '-i', source, '-af', sound];
}

function file(
  name: string,
  hasPictures: boolean,
  { heard = [[0, FILM_SEC]] }: Wish,
  args: readonly string[],
): TimedFile {
  return { name, hasPictures, startSec: 0, heard, path: () => madeOnce(name, args) };
}

/** The streams of `from` in another file. */
function remade(name: string, from: TimedFile, options: string, startSec = 0): TimedFile {
  const path = async () => {
    const source = ['-ss', `${startSec}`, '-i', await from.path()];
    const args = [...source, '-c', 'copy', ...options.split(' ').filter(Boolean)];
    return await madeOnce(name, args);
  };
  return { ...from, name, startSec, path };
}

const UNEVEN = "select='gt(mod(n*7919\\,11)\\,3)+eq(n\\,0)'";
const RARE = "select='lt(mod(t\\,3)\\,1)+eq(mod(n\\,27)\\,0)'";
const GAP: Wish = {
  sound: "aselect='lt(t\\,3)+gte(t\\,4.5)'",
  heard: [
    [0, 3],
    [4.5, FILM_SEC],
  ],
};

const ordinary = film('ordinary.mp4', `${H264} -c:a aac`);
const webm = film('recording.webm', `${VP8} -c:a libopus`);

export const TIMED_FILES: readonly TimedFile[] = [
  ordinary,
  film('uneven frames of a phone.mp4', `${H264} -bf 0 -c:a aac`, { pictures: UNEVEN, sampleRate: 44100 }),
  film('screen recording.mp4', `${H264} -c:a aac`, { pictures: RARE }),
  film('screen recording.webm', `${VP8} -c:a libopus`, { pictures: RARE }),
  remade('cut by an edit list.mp4', ordinary, '', 1.3),
  film('cinema.mp4', `${H264} -c:a aac`, { fps: '24000/1001' }),
  film('phone.mp4', `${H264} -c:a aac`, { fps: '30000/1001' }),
  film('television.mp4', `${H264} -c:a aac`, { fps: 50 }),
  film('sound longer.mp4', `${H264} -c:a aac`, { pictures: 'trim=end=5' }),
  film('sound shorter.mp4', `${H264} -c:a aac`, { sound: 'atrim=end=5', heard: [[0, 5]] }),
  film('sound later.mp4', `${H264} -c:a aac`, { sound: 'atrim=start=2', heard: [[2, FILM_SEC]] }),
  film('picture later.mp4', `${H264} -c:a aac`, { pictures: 'trim=start=1' }),
  film('gap in the sound.mp4', `${H264} -c:a aac`, GAP),
  remade('gap in a live recording.webm', film('gap.webm', `${VP8} -c:a libopus`, GAP), '-live 1'),
  remade('in fragments.mp4', ordinary, PIECES),
  remade('late clock.mkv', ordinary, '-output_ts_offset 20'),
  remade('late clock.webm', webm, '-output_ts_offset 20'),
  film('camcorder.m2ts', `${H264} -c:a ac3`, { fps: 25 }),
  film('stream.ts', `${H264} -c:a aac`),
  film('stream.flv', `${H264} -c:a aac`, { sampleRate: 44100 }),
  film('disc.mpg', '-c:v mpeg2video -q:v 3 -bf 2 -c:a mp2', {
    sound: 'atrim=start=0.04',
    heard: [[0.04, FILM_SEC]],
  }),
  film('old.avi', '-c:v mpeg4 -vtag XVID -q:v 3 -c:a libmp3lame'),
  film('studio.mov', '-c:v prores_ks -profile:v proxy -c:a pcm_s16le'),
  // Its pictures begin some milliseconds after 0, and it plays from a copy.
  film('studio.webm', '-c:v libvpx-vp9 -pix_fmt yuv444p -deadline realtime -cpu-used 8 -c:a libopus'),
  film('film.mkv', `${H264} -c:a libvorbis`),
  song('song.mp3', '-c:a libmp3lame -q:a 0', { sampleRate: 44100 }),
  song('podcast without a head.mp3', '-c:a libmp3lame -q:a 0 -write_xing 0', { sampleRate: 44100 }),
  song('even.mp3', '-c:a libmp3lame -b:a 192k'),
  song('raw.aac', '-c:a aac', { sampleRate: 44100 }),
  song('phone.m4a', '-c:a aac', { sampleRate: 44100 }),
  song('song.ogg', '-c:a libvorbis -q:a 6', { sampleRate: 44100 }),
  song('voice.opus', '-c:a libopus'),
  song('studio.flac', '-c:a flac', { sampleRate: 96000 }),
  song('studio.wav', '-c:a pcm_s24le', { sampleRate: 96000 }),
];
