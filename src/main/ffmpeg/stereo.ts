/** Before a sound becomes stereo: FFmpeg spreads one channel over two at less than its level, players give each all of it. */
export const KEEP_MONO_LEVEL = "volume='if(eq(nb_channels,1),sqrt(2),1)'";

/** In whole numbers FFmpeg would mix more channels at a lower level. */
export const STEREO = 'aformat=sample_fmts=fltp:channel_layouts=stereo';
