// FFmpeg reads WebP pictures, but not those that move: their frames are pictures of their own, each for a part of a common
// canvas. Here they are put together as browsers do it.

import { readFile } from 'node:fs/promises';
import { Readable, Transform } from 'node:stream';
import { askDisk } from '#desktop/host/mediaDisks';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { type Step, stepExpr } from '../ffmpeg/stepExpr';
import { standIn, writeWithFfmpeg } from './standIn';

const HEAD_BYTES = 30;
/** In the flags of the file. */
const MOVES = 2;
const SEE_THROUGH = 0x10;
/** In the flags of a frame. */
const REPLACES = 2;
const IS_CLEARED = 1;
/** Browsers don't believe in shorter frames. */
const SHORTEST_MS = 11;
const USUAL_MS = 100;
/** FFmpeg sets up its filters anew for each of these pictures, and with several threads that takes longer than the rest. */
const ONE_THREAD = ['-filter_threads', '1', '-threads', '1'];

interface Size {
  readonly width: number;
  readonly height: number;
}

interface Frame extends Size {
  readonly x: number;
  readonly y: number;
  readonly ms: number;
  /** Whether it covers what was there, also where it is see-through. */
  readonly replaces: boolean;
  /** Whether its place is empty after it. */
  readonly isCleared: boolean;
  /** A WebP file with nothing but this frame. */
  readonly picture: Buffer;
}

/** A copy as an animated PNG, which all read; null for any other file. */
export async function animatedWebpAsPng(path: string, head: Buffer): Promise<string | null> {
  if (!isAnimatedWebp(head)) return null;
  const canvas = { width: head.readUIntLE(24, 3) + 1, height: head.readUIntLE(27, 3) + 1 };
  return await standIn(path, '.apng', async (part) => {
    const frames = readFrames(await askDisk(path, () => readFile(path)));
    const isInside = ({ x, y, width, height }: Frame) =>
      x + width <= canvas.width && y + height <= canvas.height;
    if (!frames.every(isInside)) throw new Error('A frame lies beside its canvas.');
    await writePng(canvas, frames, part);
  });
}

export function isAnimatedWebp(head: Buffer): boolean {
  const isWebp = /^RIFF.{4}WEBPVP8X$/s.test(head.toString('latin1', 0, 16));
  return isWebp && head.length >= HEAD_BYTES && ((head[20] ?? 0) & MOVES) > 0;
}

function readFrames(file: Buffer): Frame[] {
  return [...chunksIn(file.subarray(12))].flatMap(({ name, content }) => {
    if (name !== 'ANMF' || content.length < 16) return [];
    const [x = 0, y = 0, width = 0, height = 0, ms = 0] = [0, 3, 6, 9, 12].map((at) =>
      content.readUIntLE(at, 3),
    );
    const flags = content[15] ?? 0;
    return {
      ...{ x: 2 * x, y: 2 * y, width: width + 1, height: height + 1 },
      ms: ms < SHORTEST_MS ? USUAL_MS : ms,
      replaces: (flags & REPLACES) > 0,
      isCleared: (flags & IS_CLEARED) > 0,
      picture: asFile(content.subarray(6, 12), content.subarray(16)),
    };
  });
}

function* chunksIn(bytes: Buffer): Generator<{ name: string; content: Buffer }> {
  for (let at = 0; at + 8 <= bytes.length; ) {
    const size = bytes.readUInt32LE(at + 4);
    yield { name: bytes.toString('latin1', at, at + 4), content: bytes.subarray(at + 8, at + 8 + size) };
    at += 8 + size + (size % 2);
  }
}

/** Only with a head of its own a picture may have its see-through parts beside it. */
function asFile(size: Buffer, picture: Buffer): Buffer {
  const head = Buffer.concat([chunkHead('VP8X', 10), Buffer.of(SEE_THROUGH, 0, 0, 0), size]);
  const content = Buffer.concat([...(picture.toString('latin1', 0, 4) === 'ALPH' ? [head] : []), picture]);
  return Buffer.concat([chunkHead('RIFF', 4 + content.length), Buffer.from('WEBP'), content]);
}

function chunkHead(name: string, size: number): Buffer {
  const head = Buffer.from(`${name}    `);
  head.writeUInt32LE(size, 4);
  return head;
}

async function writePng(canvas: Size, frames: readonly Frame[], part: string): Promise<void> {
  const { width, height } = canvas;
  const together = putTogether(canvas, frames);
  const raw = ['-f', 'rawvideo', '-pix_fmt', 'rgba'];
  const decoded = `scale=${EXACT_COLORS},format=rgba,pad=${width}:${height}:0:0:color=black@0`;
  let startMs = 0;
  const starts = frames.map(({ ms }, index): Step => {
    startMs += ms;
    return { below: `${index + 1}`, text: `${startMs - ms}` };
  });
  const onTime = `setpts='${stepExpr('N', starts, `${startMs}`)}/1000/TB'`;
  const lastMs = frames.at(-1)?.ms ?? USUAL_MS;
  const ends = await Promise.allSettled([
    writeWithFfmpeg(
      [
        ...[...ONE_THREAD, '-f', 'webp_pipe', '-i', 'pipe:0'],
        ...['-vf', decoded, '-fps_mode', 'passthrough', ...raw, 'pipe:1'],
      ],
      { inputs: [Readable.from(frames.map(({ picture }) => picture))], onOutput: together },
    ),
    writeWithFfmpeg(
      [
        ...[...raw, '-s', `${width}x${height}`, '-framerate', '1000', '-i', 'pipe:0', '-vf', onTime],
        ...['-fps_mode', 'passthrough', '-compression_level', '1', '-pred', 'up'],
        ...['-plays', '0', '-final_delay', `${lastMs}/1000`, part],
      ],
      { inputs: [together] },
    ),
  ]);
  const faults = ends.flatMap((end) => (end.status === 'rejected' ? [end.reason as Error] : []));
  // Whichever fails cuts off the other one, which has nothing to tell.
  const fault = faults.find(({ name }) => name !== 'AbortError') ?? faults[0];
  if (fault) throw fault;
}

/** Takes the frames one after another, each in the corner of an empty canvas, and gives what is seen at its time. */
function putTogether({ width, height }: Size, frames: readonly Frame[]): Transform {
  const canvas = Buffer.alloc(width * height * 4);
  const decoded = Buffer.alloc(canvas.length);
  let filled = 0;
  let next = 0;
  return new Transform({
    transform(piece: Buffer, _encoding, done) {
      for (let at = 0; at < piece.length; ) {
        const copied = piece.copy(decoded, filled, at);
        at += copied;
        filled += copied;
        const frame = frames[next];
        if (filled < decoded.length || !frame) continue;
        lay(frame, decoded, canvas, width);
        this.push(Buffer.from(canvas));
        if (frame.isCleared) clear(frame, canvas, width);
        filled = 0;
        next += 1;
      }
      done();
    },
  });
}

function lay(
  { x, y, width, height, replaces }: Frame,
  from: Buffer,
  canvas: Buffer,
  canvasWidth: number,
): void {
  for (let row = 0; row < height; row++) {
    const source = row * canvasWidth * 4;
    const target = ((y + row) * canvasWidth + x) * 4;
    if (replaces) from.copy(canvas, target, source, source + width * 4);
    else for (let at = 0; at < width * 4; at += 4) blend(from, source + at, canvas, target + at);
  }
}

/** One pixel over another, where both may be see-through. */
function blend(from: Buffer, source: number, canvas: Buffer, target: number): void {
  const over = (from[source + 3] as number) / 255;
  const below = ((canvas[target + 3] as number) / 255) * (1 - over);
  const alpha = over + below;
  if (alpha === 0) return;
  for (let color = 0; color < 3; color++) {
    const mixed = (from[source + color] as number) * over + (canvas[target + color] as number) * below;
    canvas[target + color] = Math.round(mixed / alpha);
  }
  canvas[target + 3] = Math.round(alpha * 255);
}

function clear({ x, y, width, height }: Frame, canvas: Buffer, canvasWidth: number): void {
  for (let row = y; row < y + height; row++) {
    canvas.fill(0, (row * canvasWidth + x) * 4, (row * canvasWidth + x + width) * 4);
  }
}
