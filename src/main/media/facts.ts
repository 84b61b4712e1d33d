import type { MediaFacts } from '#shared/media/playability';
import { type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { pictureStream, secondsIn, soundStream } from './streams';

/** What decides how a file plays, and its length as far as it is stored. */
export async function factsOf(path: string): Promise<{ facts: MediaFacts; durationSec: number }> {
  const { format, streams = [] } = await runFfprobe(path);
  const video = pictureStream(streams);
  const audio = soundStream(streams);
  return {
    facts: {
      container: format?.format_name ?? '',
      ...(video && { video: { codec: video.codec_name ?? '', pixFmt: pixelFormat(video) } }),
      ...(audio && { audio: { codec: audio.codec_name ?? '' } }),
    },
    durationSec: secondsIn(format?.duration),
  };
}

/** VP8 and VP9 keep what shows through in a second picture, of which only a tag tells, in either case. */
function pixelFormat({ codec_name, pix_fmt = '', tags }: FfprobeStream): string {
  const isSeeThrough = /^vp[89]$/.test(codec_name ?? '') && (tags?.alpha_mode ?? tags?.ALPHA_MODE) === '1';
  return isSeeThrough && pix_fmt === 'yuv420p' ? 'yuva420p' : pix_fmt;
}
