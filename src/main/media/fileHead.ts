import { open } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';

/** The first bytes of a file, as many as it has. */
export async function readHead(path: string, byteCount: number): Promise<Buffer> {
  return await askDisk(path, async () => {
    await using file = await open(path);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(byteCount), 0, byteCount, 0);
    return buffer.subarray(0, bytesRead);
  });
}
