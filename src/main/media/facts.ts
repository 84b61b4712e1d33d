import type { MediaFacts } from '#shared/media/playability';
import { type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { pictureStream, secondsIn, soundStream } from './streams';

export interface FileFacts {
  /** What decides how the file plays. */
  facts: MediaFacts;
  movie: FfprobeStream | undefined;
  /** As far as it is stored. */
  durationSec: number;
}

export async function factsOf(path: string): Promise<FileFacts> {
  const { format, streams = [] } = await runFfprobe(path);
  const stored = pictureStream(streams);
  const video = stored && { ...stored, pix_fmt: pixelFormat(stored) };
  const audio = soundStream(streams);
  return {
    facts: {
      container: format?.format_name ?? '',
      ...(video && { video: { codec: video.codec_name ?? '', pixFmt: video.pix_fmt } }),
      ...(audio && { audio: { codec: audio.codec_name ?? '' } }),
    },
    movie: video,
    durationSec: secondsIn(format?.duration),
  };
}

/** VP8 and VP9 keep what shows through in a second picture, of which only a tag tells, in either case. */
function pixelFormat({ codec_name, pix_fmt = '', tags }: FfprobeStream): string {
  const isSeeThrough = /^vp[89]$/.test(codec_name ?? '') && (tags?.alpha_mode ?? tags?.ALPHA_MODE) === '1';
  return isSeeThrough && pix_fmt === 'yuv420p' ? 'yuva420p' : pix_fmt;
}
