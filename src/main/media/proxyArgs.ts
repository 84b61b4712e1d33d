import type { CopyPlan, VideoFacts } from '#shared/media/playability';

/** The longer side at most 1920 pixels, never enlarged, both sides even. */
const FIT = "scale='trunc(min(1,1920/max(iw,ih))*iw/2)*2':'trunc(min(1,1920/max(iw,ih))*ih/2)*2'";

const SEE_THROUGH =
  '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -row-mt 1 -b:v 0 -crf 30 -g 15 -auto-alt-ref 0';
const SOLID = '-c:v libx264 -preset veryfast -crf 20 -g 15 -pix_fmt yuv420p';

/** FFmpeg's own decoders of these see no transparency. */
const ALPHA_DECODERS: Readonly<Record<string, string>> = { vp8: 'libvpx', vp9: 'libvpx-vp9' };

const HD_COLORS = '-colorspace bt709 -color_primaries bt709 -color_trc bt709 -color_range tv';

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
): string[] {
  const decoder = plan.mode === 'av' && plan.alpha ? ALPHA_DECODERS[video?.codec ?? ''] : undefined;
  return [
    ...'-y -hide_banner -v error -nostats -progress pipe:1'.split(' '),
    ...(decoder ? ['-c:v', decoder] : []),
    ...['-i', source],
    ...(plan.mode === 'audio' ? '-map 0:a:0 -vn -c:a flac'.split(' ') : pictureArgs(plan, colorFilter)),
    out,
  ];
}

function pictureArgs(
  { videoCopy, alpha }: CopyPlan & { mode: 'av' },
  colorFilter: string | null | undefined,
): string[] {
  // A capital V leaves cover art out.
  const map = '-map 0:V:0 -map 0:a:0?'.split(' ');
  const toFormat = (format: string) => [
    '-vf',
    [FIT, ...(colorFilter ? [colorFilter, 'scale=out_range=tv'] : []), `format=${format}`].join(','),
    ...(colorFilter ? HD_COLORS.split(' ') : []),
  ];
  if (alpha) {
    const codecs = `${SEE_THROUGH} -c:a libopus -b:a 160k -ac 2`.split(' ');
    return [...map, ...toFormat('yuva420p'), ...codecs];
  }
  const picture = videoCopy ? ['-c:v', 'copy'] : [...toFormat('yuv420p'), ...SOLID.split(' ')];
  return [...map, ...picture, ...'-c:a aac -b:a 192k -ac 2 -movflags +faststart'.split(' ')];
}
