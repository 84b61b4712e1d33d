/** What FFmpeg may take for more than a name. */
const PATTERN = /%\d*d|[*?{]/;

/**
 * The arguments that open one media file. In the name of a picture FFmpeg takes "%20d" for the place of a number and looks
 * for a series. Told not to, it would go by the name's ending, and no longer open a picture with a wrong one. As the only
 * one of several files to be joined it is opened by its name alone, and known by its content.
 */
export function mediaInput(path: string): string[] {
  return ['-i', PATTERN.test(path) ? `concat:${path}|` : path];
}
