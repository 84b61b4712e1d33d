// Video keeps its colours in several ways, and an export keeps them as HD video does. A movie that differs is
// converted to what the window's player shows of it.

import { videoOk } from '#shared/media/playability';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import type { FfprobeStream } from '../ffmpeg/runFfprobe';
import { hdrFilter, hdrKind } from './hdrColors';

/** Of movies that don't say how they keep their colours, those with fewer lines do it in the older way, as does VP9. */
const HD_LINES = 720;

/** As FFmpeg names them. */
const OTHER_WAYS = ['smpte170m', 'bt470bg', 'fcc', 'smpte240m', 'bt2020nc'];

/** Whether a movie keeps more than 8 bits for each colour. */
export function hasDeepColors({ pix_fmt = '' }: FfprobeStream): boolean {
  return /(9|10|12|14|16|48|64)(le|be)$/.test(pix_fmt);
}

/** The filter that a movie's pictures need; null for those of ordinary HD video. Deep keeps more than 8 bits. */
export function toHdColors(movie: FfprobeStream, isDeep = false): string | null {
  const { pix_fmt = '', color_space, color_range } = movie;
  const hdr = hdrKind(movie);
  if (hdr) return hdrFilter(hdr);
  const { way, isFull } = shownColors(movie);
  // The quicker filter knows neither these nor what shows through.
  if (/rgb|bgr|gbr|pal8|yuva/.test(pix_fmt)) {
    const format = isDeep ? 'yuva444p10le' : 'yuva444p';
    return `scale=in_color_matrix=${way}:out_color_matrix=bt709:${EXACT_COLORS},format=${format}`;
  }
  const range = isFull ? 'pc' : 'tv';
  if (way !== 'bt709') {
    const light = 'iprimaries=bt709:itrc=bt709';
    const format = isDeep ? 'yuv420p10' : 'yuv420p';
    return `colorspace=ispace=${way}:irange=${range}:${light}:all=bt709:range=tv:format=${format}:fast=1`;
  }
  const saysSo = (color_space ?? way) === way && color_range !== 'pc';
  // The next filter converts the range by itself, once it is told the right one.
  return saysSo ? null : `setparams=range=${range}:colorspace=${way}`;
}

/**
 * Players believe a movie that says all of it, and take the others for what is usual. One that they can't read is
 * copied for them by FFmpeg, which believes whatever it says.
 */
function shownColors(movie: FfprobeStream): { way: string; isFull: boolean } {
  const { codec_name = '', pix_fmt = '', color_space, color_primaries, color_transfer, color_range } = movie;
  const { height = 0 } = movie;
  const isFull = color_range === 'pc';
  const isCopied = !videoOk({ codec: codec_name, pixFmt: pix_fmt });
  const saysAll = color_space && (isCopied || codec_name === 'vp9' || (color_primaries && color_transfer));
  if (saysAll) return { way: OTHER_WAYS.includes(color_space) ? color_space : 'bt709', isFull };
  // Only the range is known of pictures that are stored as photos are.
  if (codec_name === 'h264' && isFull && !color_space && !color_primaries && !color_transfer) {
    return { way: 'smpte170m', isFull };
  }
  const isOlder = height < HD_LINES || codec_name === 'vp9';
  return { way: isOlder ? 'smpte170m' : 'bt709', isFull: isCopied && isFull };
}
