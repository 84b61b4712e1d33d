/** An option of FFmpeg's `scale`, whose quick way of converting colours is a few steps off. */
export const EXACT_COLORS = 'flags=accurate_rnd+full_chroma_int';
