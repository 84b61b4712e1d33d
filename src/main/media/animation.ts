import type { Animation } from '#shared/media/animation';
import { askedOnce } from '../ffmpeg/askedOnce';
import { readHead } from '../files/fileHead';
import { isAnimatedWebp } from '../standIns/animatedWebp';
import { findReadable } from '../standIns/readable';
import { measureFrames } from './measure';

/** What tells how often a picture runs stands before its first frame. */
const HEAD_BYTES = 64 * 1024;
/** So that all fields of a short file can be read. */
const PADDING = Buffer.alloc(16);
const GIF_LOOPS = 'NETSCAPE2.0\x03\x01';
const PNG_ANIMATION = 'acTL';
const WEBP_ANIMATION = 'ANIM';

/** How a picture moves by itself; null for one that stands still. */
export const findAnimation = askedOnce(async (path): Promise<Animation | null> => {
  const kind = kindOf(Buffer.concat([await readHead(path, HEAD_BYTES), PADDING]));
  if (!kind) return null;
  const { readPath } = await findReadable(path);
  const { startsSec, endSec } = await measureFrames(readPath);
  return startsSec.length > 1 ? { ...kind, startsSec, runSec: endSec } : null;
});

function kindOf(head: Buffer): Pick<Animation, 'format' | 'runs'> | null {
  if (head.toString('latin1', 0, 4) === 'GIF8') {
    const at = head.indexOf(GIF_LOOPS, 0, 'latin1');
    // It tells how often the first run is repeated.
    const repeats = at < 0 ? 0 : head.readUInt16LE(at + GIF_LOOPS.length);
    return { format: 'image/gif', runs: at >= 0 && repeats === 0 ? null : repeats + 1 };
  }
  if (isAnimatedWebp(head)) {
    const at = head.indexOf(WEBP_ANIMATION, 0, 'latin1');
    return { format: 'image/webp', runs: head.readUInt16LE(at + WEBP_ANIMATION.length + 8) || null };
  }
  const at = head.indexOf(PNG_ANIMATION, 0, 'latin1');
  if (head.toString('latin1', 1, 4) !== 'PNG' || at < 0) return null;
  return { format: 'image/png', runs: head.readUInt32BE(at + PNG_ANIMATION.length + 4) || null };
}
