import { splitExt } from '../paths';

/** The files beside a video that hold its texts for publishing. */
export function publishPaths(videoPath: string) {
  const { base } = splitExt(videoPath);
  return {
    youtube: `${base}-yt.txt`,
    facebook: `${base}-fb.txt`,
    hooks: `${base}-hooks.txt`,
    tags: `${base}-tags.txt`,
  };
}
