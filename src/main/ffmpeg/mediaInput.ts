/**
 * The arguments that open one media file. In the name of a picture FFmpeg takes "%20d" for the place of a number
 * and looks for a series. Only then is it told not to, for it then goes by the name's ending and no longer opens
 * a picture with a wrong one.
 */
export function mediaInput(path: string): string[] {
  return [...(looksNumbered(path) ? ['-f', 'image2', '-pattern_type', 'none'] : []), '-i', path];
}

function looksNumbered(path: string): boolean {
  return /%\d*d.*\.(png|jpe?g|webp|bmp|tiff?|tga|exr|dpx)$/is.test(path);
}
