// Video keeps its colours in several ways, and an export keeps them as HD video does. A movie that differs is
// converted to what the window's player shows of it.

import { videoOk } from '#shared/media/playability';
import type { FfprobeStream } from '../ffmpeg/runFfprobe';
import { hdrFilter, hdrKind } from './hdrColors';

/** Of movies that don't say how they keep their colours, those with fewer lines do it in the older way. */
const HD_LINES = 720;

/** As FFmpeg names them. */
const OTHER_WAYS = ['smpte170m', 'bt470bg', 'fcc', 'smpte240m', 'bt2020nc'];

/** The filter that a movie's pictures need; null for those of ordinary HD video. */
export function toHdColors(movie: FfprobeStream): string | null {
  const { pix_fmt = '', color_space, color_range } = movie;
  const hdr = hdrKind(movie);
  if (hdr) return hdrFilter(hdr);
  const { way, isFull } = shownColors(movie);
  // The quicker filter knows neither these nor what shows through.
  if (/rgb|bgr|gbr|pal8|yuva/.test(pix_fmt)) {
    const exact = 'flags=accurate_rnd+full_chroma_int';
    return `scale=in_color_matrix=${way}:out_color_matrix=bt709:${exact},format=yuva444p`;
  }
  const range = isFull ? 'pc' : 'tv';
  if (way !== 'bt709') {
    const light = 'iprimaries=bt709:itrc=bt709';
    return `colorspace=ispace=${way}:irange=${range}:${light}:all=bt709:range=tv:format=yuv420p:fast=1`;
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
  return { way: height < HD_LINES ? 'smpte170m' : 'bt709', isFull: isCopied && isFull };
}
