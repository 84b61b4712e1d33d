/** Said of whatever needs FFmpeg or its FFprobe, which are looked for each time. */
export const NO_FFMPEG = 'FFmpeg is missing. Install it and try again.';
