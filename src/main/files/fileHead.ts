import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';

/** The first bytes of a file, as many as it has. */
export function readHead(path: string, byteCount: number): Promise<Buffer> {
  return readPart(path, 0, byteCount);
}

/** As many bytes as the file has from there on. */
export async function readPart(path: string, at: number, byteCount: number): Promise<Buffer> {
  return await askDisk(path, async () => {
    // A pipe would keep it waiting for somebody to write.
    await using file = await open(path, constants.O_NONBLOCK);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(byteCount), 0, byteCount, Math.max(0, at));
    return buffer.subarray(0, bytesRead);
  });
}
