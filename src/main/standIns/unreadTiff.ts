import { TIFF_IS_UNREADABLE } from '#shared/media/importFaults';
import { tiffTagsOf } from './tiffTags';

const COMPRESSION = 259;
const AS_JPEG = 7;
const TILE_WIDTH = 322;
const CAMERA_RAW = 50706;

/** Fails on the TIFF pictures of which FFmpeg would make a black one without a word. */
export async function refuseUnreadTiff(path: string, head: Buffer): Promise<void> {
  const tags = await tiffTagsOf(path, head);
  if (!tags || tags.has(CAMERA_RAW)) return;
  if (tags.get(COMPRESSION) === AS_JPEG || tags.has(TILE_WIDTH)) throw new Error(TIFF_IS_UNREADABLE);
}
