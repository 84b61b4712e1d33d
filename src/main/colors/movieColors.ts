// Video keeps its colours in several ways, and an export keeps them as HD video does. A movie that differs is
// converted to what the window shows of it: the one rule for exports, preview copies and filmstrips.

import { hasAlpha, videoOk } from '#shared/media/playability';
import type { FfprobeStream } from '../ffmpeg/askFfprobe';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { type FilmLight, isHdr, needsTable, tableName } from './lightTables';
import { screenFilter } from './screenValue';

/** Of movies that don't say how they keep their colours, those with fewer lines do it in the older way. */
const HD_LINES = 720;
/** Codecs of browsers: plain movies that say nothing keep their colours in the newer way, all others in the older. */
const WEB_CODECS = ['vp9', 'av1'];

/** Ways of keeping colours other than that of HD video, as FFmpeg names them. */
const OTHER_WAYS = ['smpte170m', 'bt470bg', 'fcc', 'smpte240m', 'bt2020nc'];

export interface ColorWish {
  /** Keeps more than 8 bits for each colour. */
  readonly isDeep?: boolean;
  /** Leaves the stored red, green and blue alone, for a camera's curve that is made for them. */
  readonly isStored?: boolean;
}

/** Whether a movie keeps more than 8 bits for each colour. */
export function hasDeepColors({ pix_fmt = '' }: FfprobeStream): boolean {
  return /(9|10|12|14|16|48|64)(le|be)$/.test(pix_fmt);
}

/** The light of a movie's colours where it differs from that of ordinary video, else null. */
export function otherLight(movie: FfprobeStream): FilmLight | null {
  const light = { transfer: movie.color_transfer, primaries: movie.color_primaries };
  return isHdr(light) || (saysAll(movie) && light.transfer && light.primaries && needsTable(light))
    ? light
    : null;
}

/**
 * Whether Chromium itself shows a movie in its colours. Without a graphics card it knows no other light, and takes plain
 * movies of browsers that say nothing for older ones. Even with one it converts those with more bits on the processor,
 * roughly: a key would take other greens out of them.
 */
export function isShownRight(movie: FfprobeStream, hasGraphicsCard: boolean): boolean {
  const isOfBrowsers = WEB_CODECS.includes(movie.codec_name ?? '');
  if (otherLight(movie)) return hasGraphicsCard && !(isOfBrowsers && hasDeepColors(movie));
  return hasGraphicsCard || !isOfBrowsers || movie.pix_fmt !== 'yuv420p' || saysAll(movie);
}

/**
 * The filter that a movie's pictures need; null for those of ordinary HD video. For another light its table has to lie
 * in the folder in which FFmpeg works.
 */
export function toHdColors(movie: FfprobeStream, { isDeep, isStored }: ColorWish = {}): string | null {
  const { pix_fmt = '', color_space, color_range } = movie;
  const { way, isFull } = shownColors(movie);
  const light = isStored ? null : otherLight(movie);
  if (light) return lightFilter(light, way, hasAlpha(pix_fmt));
  // The quicker filter knows neither these nor what shows through.
  if (/rgb|bgr|gbr|pal8|yuva/.test(pix_fmt)) {
    const format = isDeep ? 'yuva444p10le' : 'yuva444p';
    return `scale=in_color_matrix=${matrixOf(way)}:out_color_matrix=bt709:${EXACT_COLORS},format=${format}`;
  }
  const range = isFull ? 'pc' : 'tv';
  if (way !== 'bt709') {
    const plain = 'iprimaries=bt709:itrc=bt709';
    const format = isDeep ? 'yuv420p10' : 'yuv420p';
    return `colorspace=ispace=${way}:irange=${range}:${plain}:all=bt709:range=tv:format=${format}:fast=1`;
  }
  const saysSo = (color_space ?? way) === way && color_range !== 'pc';
  // The next filter converts the range by itself, once it is told the right one.
  return saysSo ? null : `setparams=range=${range}:colorspace=${way}`;
}

function lightFilter(light: FilmLight, way: string, isSeeThrough: boolean): string {
  const [planes, format] = isSeeThrough ? ['gbrap16le', 'yuva444p'] : ['gbrp16le', 'yuv420p'];
  return [
    ...[`scale=in_color_matrix=${matrixOf(way)}:${EXACT_COLORS}`, `format=${planes}`],
    ...[`lut3d=${tableName(light)}`, screenFilter()],
    ...[`scale=out_color_matrix=bt709:${EXACT_COLORS}`, `format=${format}`],
  ].join(',');
}

/** The name that the filter `scale` has for a way of keeping colours. */
function matrixOf(way: string): string {
  return way === 'bt2020nc' ? 'bt2020' : way;
}

/**
 * Players believe a movie that says all of it, and take the others for what is usual. One that they can't read is
 * copied for them by FFmpeg, which believes whatever it says.
 */
function shownColors(movie: FfprobeStream): { way: string; isFull: boolean } {
  const { codec_name = '', color_space = '', color_primaries, color_transfer, color_range } = movie;
  const { height = 0, pix_fmt } = movie;
  const isFull = color_range === 'pc';
  if (saysAll(movie)) return { way: OTHER_WAYS.includes(color_space) ? color_space : 'bt709', isFull };
  // HDR films are kept in one way only.
  if (isHdr({ transfer: color_transfer })) return { way: 'bt2020nc', isFull };
  // Only the range is known of pictures that are stored as photos are.
  if (codec_name === 'h264' && isFull && !color_space && !color_primaries && !color_transfer) {
    return { way: 'smpte170m', isFull };
  }
  const isOlder = WEB_CODECS.includes(codec_name) ? pix_fmt !== 'yuv420p' : height < HD_LINES;
  return { way: isOlder ? 'smpte170m' : 'bt709', isFull: isCopied(movie) && isFull };
}

function saysAll(movie: FfprobeStream): boolean {
  const { codec_name, color_space, color_primaries, color_transfer } = movie;
  const isBelieved = isCopied(movie) || codec_name === 'vp9' || (color_primaries && color_transfer);
  return Boolean(color_space && isBelieved);
}

function isCopied({ codec_name = '', pix_fmt = '' }: FfprobeStream): boolean {
  return !videoOk({ codec: codec_name, pixFmt: pix_fmt });
}
