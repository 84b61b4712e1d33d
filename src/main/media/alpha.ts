// Movies that let others show through.

import type { FfprobeStream } from '../ffmpeg/askFfprobe';

/** FFmpeg's own decoders of these see no transparency. */
const ALPHA_DECODERS: Readonly<Record<string, string>> = { vp8: 'libvpx', vp9: 'libvpx-vp9' };

/** VP8 and VP9 keep what shows through in a second picture, of which only a tag tells, in either case. */
export function pixelFormat({ codec_name, pix_fmt = '', tags }: FfprobeStream): string {
  const isSeeThrough = /^vp[89]$/.test(codec_name ?? '') && (tags?.alpha_mode ?? tags?.ALPHA_MODE) === '1';
  return isSeeThrough && pix_fmt === 'yuv420p' ? 'yuva420p' : pix_fmt;
}

/** What FFmpeg has to be told before the input. */
export function alphaDecoder(codec = ''): string[] {
  const decoder = ALPHA_DECODERS[codec];
  return decoder ? ['-c:v', decoder] : [];
}
