import { type FileHandle, open } from 'node:fs/promises';
import { inflateSync } from 'node:zlib';
import { askDisk } from '#desktop/host/mediaDisks';
import type { Matrix } from '#shared/grade/rgb';
import { fileNameOf } from '#shared/paths';

/** What a photo's stored values stand for. */
export interface Profile {
  /** From stored values to light. */
  readonly curves: readonly ((stored: number) => number)[];
  /** From the photo's light to that of an sRGB screen. */
  readonly toSrgb: Matrix;
}

const MAX_PROFILE_BYTES = 4 * 1024 * 1024;
const MAX_UNPACKED_BYTES = 64 * 1024 * 1024;

/**
 * The profile in a JPEG, PNG or WebP file; null when there is none. Fails on a PNG whose profile would fill the memory,
 * which FFmpeg would let it do.
 */
export async function readProfile(path: string): Promise<Buffer | null> {
  const file = await askDisk(path, () => open(path));
  try {
    const start = (await read(file, 0, 12)).toString('latin1');
    if (start.startsWith('\xff\xd8')) return await jpegProfile(file);
    if (start.startsWith('\x89PNG')) return await pngProfile(file, fileNameOf(path));
    return /^RIFF.{4}WEBP$/s.test(start) ? await webpProfile(file) : null;
  } finally {
    await file.close();
  }
}

/** A long profile is spread over several segments, in order. */
async function jpegProfile(file: FileHandle): Promise<Buffer | null> {
  const mark = 'ICC_PROFILE\0';
  const pieces: Buffer[] = [];
  for (let at = 2; ; ) {
    const head = await read(file, at, 4 + mark.length);
    const isPicture = head[1] === 0xda;
    if (head.length < 4 || head[0] !== 0xff || isPicture) break;
    const size = head.readUInt16BE(2);
    if (head[1] === 0xe2 && head.toString('latin1', 4) === mark) {
      pieces.push(await read(file, at + 18, size - 16));
    }
    at += 2 + size;
  }
  return pieces.length > 0 ? Buffer.concat(pieces) : null;
}

async function pngProfile(file: FileHandle, fileName: string): Promise<Buffer | null> {
  for (let at = 8; ; ) {
    const head = await read(file, at, 8);
    const name = head.toString('latin1', 4);
    if (head.length < 8 || name === 'IDAT') return null;
    const size = head.readUInt32BE(0);
    if (name === 'iCCP') {
      const chunk = await read(file, at + 8, size);
      try {
        return inflateSync(chunk.subarray(chunk.indexOf(0) + 2), { maxOutputLength: MAX_UNPACKED_BYTES });
      } catch (error) {
        const isTooLong =
          size > MAX_PROFILE_BYTES || (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE';
        if (isTooLong) throw new Error(`${fileName} is damaged: its colour profile is too long.`);
        return null;
      }
    }
    at += 12 + size;
  }
}

/** The profile always follows the file's first, short part. */
async function webpProfile(file: FileHandle): Promise<Buffer | null> {
  const head = await read(file, 30, 8);
  return head.toString('latin1', 0, 4) === 'ICCP' ? await read(file, 38, head.readUInt32LE(4)) : null;
}

/** Less at the file's end. */
async function read(file: FileHandle, at: number, size: number): Promise<Buffer> {
  const wanted = Math.max(0, Math.min(size, MAX_PROFILE_BYTES));
  const { buffer, bytesRead } = await file.read(Buffer.alloc(wanted), 0, wanted, at);
  return buffer.subarray(0, bytesRead);
}
