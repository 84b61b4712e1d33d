/** FFmpeg takes such names for those of a series, or of pictures of the kind that the ending tells. */
const PATTERN = /(%\d*d|[*?{]).*\.(png|jpe?g|webp|bmp|tiff?|jp2|exr|dpx)$/is;
/** What only the ending tells of. */
const TARGA_PATTERN = /%\d*d.*\.tga$/is;

/**
 * The arguments that open one media file, whatever it is called. As the only one of several files to be joined, a picture
 * is opened by its name alone and known by its content.
 */
export function mediaInput(path: string): string[] {
  const isPattern = PATTERN.test(path);
  // A "|" would end the name.
  if (TARGA_PATTERN.test(path) || (isPattern && path.includes('|'))) {
    return ['-f', 'image2', '-pattern_type', 'none', '-i', path];
  }
  return ['-i', isPattern ? `concat:${path}|` : path];
}
