const AUDIO_BPS = 192_000;
const BITS_PER_PIXEL = 0.2;
const MIN_VIDEO_BPS = 1_500_000;
const MAX_VIDEO_BPS = 40_000_000;

const VOICE_MIMES = ['audio/webm;codecs=opus', 'audio/webm'];
const H264 = 'video/webm;codecs=h264';
/** H.264 encoders refuse larger pictures. */
const MOST_H264_PIXELS = 4096 * 2304;
/** What costs the machine least comes first: on a busy one VP8 keeps hardly a picture. */
const VIDEO_ONLY_MIMES = [H264, 'video/webm;codecs=vp9', 'video/webm;codecs=vp8', 'video/webm'];

export function recorderOptions(track: MediaStreamTrack): MediaRecorderOptions {
  if (track.kind === 'audio') return { ...pickMime(VOICE_MIMES), audioBitsPerSecond: AUDIO_BPS };
  const { width = 0, height = 0, frameRate } = track.getSettings();
  const isHuge = width * height > MOST_H264_PIXELS;
  return {
    ...pickMime(VIDEO_ONLY_MIMES.filter((mime) => mime !== H264 || !isHuge)),
    videoBitsPerSecond: videoBitsPerSecond(width, height, frameRate),
  };
}

/** What the platform does not tell counts as 1920 x 1080 at 30 frames a second. */
export function videoBitsPerSecond(width = 0, height = 0, fps = 0): number {
  const pixels = (width > 0 ? width : 1920) * (height > 0 ? height : 1080);
  const bps = Math.round(pixels * (fps > 45 ? 60 : 30) * BITS_PER_PIXEL);
  return Math.min(MAX_VIDEO_BPS, Math.max(MIN_VIDEO_BPS, bps));
}

function pickMime(candidates: readonly string[]): Pick<MediaRecorderOptions, 'mimeType'> {
  const mimeType = candidates.find((candidate) => MediaRecorder.isTypeSupported(candidate));
  return mimeType === undefined ? {} : { mimeType };
}
