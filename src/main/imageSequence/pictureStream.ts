import { readFile } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';
import { readProfile } from '../colors/photoProfile';

const FILE_HEADER_BYTES = 32;
const PICTURE_HEADER_BYTES = 12;

/**
 * The pictures one after another in the plainest container there is, IVF. FFmpeg would decode each twice if it had to
 * open file by file, and take some names for patterns.
 */
export async function* pictureStream(paths: readonly string[]): AsyncGenerator<Uint8Array> {
  yield fileHeader();
  for (const [number, path] of paths.entries()) {
    // FFprobe has looked at the first one only.
    await readProfile(path);
    const picture = await askDisk(path, () => readFile(path));
    const header = Buffer.alloc(PICTURE_HEADER_BYTES);
    header.writeUInt32LE(picture.length, 0);
    header.writeUInt32LE(number, 4);
    yield header;
    yield picture;
  }
}

/** Leaves size and kind to the pictures, and how long they last to whoever reads them. */
function fileHeader(): Buffer {
  const header = Buffer.alloc(FILE_HEADER_BYTES);
  header.write('DKIF');
  header.writeUInt16LE(FILE_HEADER_BYTES, 6);
  // Under any other name a PNG picture would be added to the one before it.
  header.write('MPNG', 8);
  const [ticksPerSec, tickSec] = [16, 20];
  header.writeUInt32LE(1, ticksPerSec);
  header.writeUInt32LE(1, tickSec);
  return header;
}
