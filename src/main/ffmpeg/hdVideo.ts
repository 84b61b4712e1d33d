// What makes a written file say that it keeps its colours as HD video does. FFmpeg 7 and newer believe the pictures,
// older ones the options: files need both.

export const HD_PICTURES = 'setparams=range=tv:colorspace=bt709:color_primaries=bt709:color_trc=bt709';

export const HD_OPTIONS: readonly string[] = [
  ...['-color_range', 'tv', '-colorspace', 'bt709'],
  ...['-color_primaries', 'bt709', '-color_trc', 'bt709'],
];
