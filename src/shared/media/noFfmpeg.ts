/** Said of whatever needs FFmpeg or its FFprobe, which are looked for each time. */
export const NO_FFMPEG = 'FFmpeg is missing. Install it and try again.';

/** Some systems have an FFmpeg without the encoder that all videos need. */
export const NO_H264 =
  'This FFmpeg cannot write H.264 video. Install one that has libx264 (on Fedora that of RPM Fusion) and try again.';
