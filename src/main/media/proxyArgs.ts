import type { CopyPlan, VideoFacts } from '#shared/media/playability';

/** The longer side at most 1920 pixels, never enlarged, both sides even. */
const FIT = "scale='trunc(min(1,1920/max(iw,ih))*iw/2)*2':'trunc(min(1,1920/max(iw,ih))*ih/2)*2'";

const SEE_THROUGH =
  '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -row-mt 1 -b:v 0 -crf 30 -g 15 -auto-alt-ref 0';
const SOLID = '-c:v libx264 -preset veryfast -crf 20 -g 15 -pix_fmt yuv420p';

/** FFmpeg's own decoders of these see no transparency. */
const ALPHA_DECODERS: Readonly<Record<string, string>> = { vp8: 'libvpx', vp9: 'libvpx-vp9' };

/** FFmpeg's arguments for a copy that is quick to make and quick to seek: a key frame every 15 frames. */
export function proxyArgs(source: string, plan: CopyPlan, out: string, video?: VideoFacts): string[] {
  const decoder = plan.mode === 'av' && plan.alpha ? ALPHA_DECODERS[video?.codec ?? ''] : undefined;
  return [
    ...'-y -hide_banner -v error -nostats -progress pipe:1'.split(' '),
    ...(decoder ? ['-c:v', decoder] : []),
    ...['-i', source],
    ...(plan.mode === 'audio' ? '-map 0:a:0 -vn -c:a flac'.split(' ') : pictureArgs(plan)),
    out,
  ];
}

function pictureArgs({ videoCopy, alpha }: CopyPlan & { mode: 'av' }): string[] {
  // A capital V leaves cover art out.
  const map = '-map 0:V:0 -map 0:a:0?'.split(' ');
  if (alpha) {
    const codecs = `${SEE_THROUGH} -c:a libopus -b:a 160k -ac 2`.split(' ');
    return [...map, '-vf', `${FIT},format=yuva420p`, ...codecs];
  }
  const picture = videoCopy ? ['-c:v', 'copy'] : ['-vf', `${FIT},format=yuv420p`, ...SOLID.split(' ')];
  return [...map, ...picture, ...'-c:a aac -b:a 192k -ac 2 -movflags +faststart'.split(' ')];
}
