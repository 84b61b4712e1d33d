import { PassThrough } from 'node:stream';
import type { NoisePrint } from '#shared/types/denoise';
import type { FileClock } from '#shared/types/media';
import { num } from '../../ffmpeg/ffmpegFormat';
import { requireWritten } from '../../ffmpeg/hasWritten';
import { soundOnTime } from '../../ffmpeg/soundOnTime';
import { movieInput } from '../../media/movieInput';
import { runProgram } from '../../process/runProgram';
import { SAMPLE_RATE } from './gateMath';
import { OPENING_SAMPLES } from './notchBank';

// Sound as FFmpeg hands it over and takes it: 32-bit floats at 48 kHz, the channels' samples in turn.

const FORMAT = ['-f', 'f32le'];
const RATE = ['-ar', String(SAMPLE_RATE)];
const KEPT_ERROR_CHARS = 4000;

export interface DecodeOptions {
  readonly clock: FileClock;
  readonly channels: number;
  /** Only this part of the file. All before it is read, too: in some files FFmpeg finds a second only by estimate. */
  readonly stretch?: NoisePrint;
  readonly declick?: boolean;
}

/** The first sample stands for the file's start, or that of the stretch. */
export function decodeArgs(path: string, { clock, channels, stretch, declick }: DecodeOptions): string[] {
  const filters = [
    soundOnTime(SAMPLE_RATE),
    ...(stretch ? [`atrim=${num(stretch.startSec)}:${num(stretch.endSec)}`] : []),
    ...(declick ? ['adeclick'] : []),
  ];
  return [
    ...['-v', 'error', '-nostdin'],
    ...(stretch ? ['-t', num(stretch.endSec)] : []),
    ...[...movieInput(path, 0, clock), '-map', '0:a:0', '-vn', '-af', filters.join(',')],
    ...['-ac', String(channels), ...RATE, ...FORMAT, '-acodec', 'pcm_f32le', 'pipe:1'],
  ];
}

export function encodeArgs(channels: number, outPath: string): string[] {
  const input = [...FORMAT, ...RATE, '-ac', String(channels), '-i', 'pipe:0'];
  return ['-v', 'error', '-y', ...input, '-c:a', 'flac', '-sample_fmt', 's32', outPath];
}

/**
 * Runs a decoder and hands on its sound in blocks of whole frames; while a promise is pending the decoder waits.
 * Only the last block may be shorter than `OPENING_SAMPLES` frames.
 */
export async function readPcm(
  ffmpeg: string,
  args: readonly string[],
  channels: number,
  onChunk: (samples: Float32Array) => void | Promise<void>,
  signal: AbortSignal,
): Promise<void> {
  const frameBytes = Float32Array.BYTES_PER_ELEMENT * channels;
  let pieces: Uint8Array[] = [];
  let waitingBytes = 0;
  const handOn = () => {
    const bytes = new Uint8Array(waitingBytes);
    let at = 0;
    for (const piece of pieces) {
      bytes.set(piece, at);
      at += piece.length;
    }
    const wholeBytes = at - (at % frameBytes);
    pieces = [bytes.slice(wholeBytes)];
    waitingBytes -= wholeBytes;
    return onChunk(new Float32Array(bytes.buffer, 0, wholeBytes / Float32Array.BYTES_PER_ELEMENT));
  };
  const end = await runProgram(ffmpeg, args, {
    keptErrorChars: KEPT_ERROR_CHARS,
    signal,
    onOutput: (piece) => {
      pieces.push(piece);
      waitingBytes += piece.length;
      if (waitingBytes >= OPENING_SAMPLES * frameBytes) return handOn();
    },
  });
  requireWritten(end);
  await handOn();
}

export interface Encoder {
  /** Answers when there is room for more. */
  write(samples: Float32Array): Promise<void>;
  /** Answers when the file is complete. */
  end(): Promise<void>;
  /** Leaves half a file. */
  giveUp(): Promise<void>;
}

export function startEncoder(ffmpeg: string, args: readonly string[], signal: AbortSignal): Encoder {
  const input = new PassThrough();
  const ended = runProgram(ffmpeg, args, { inputs: [input], keptErrorChars: KEPT_ERROR_CHARS, signal }).then(
    requireWritten,
  );
  // Whoever writes next, or ends it, hears of a failure: the program knows better than the pipe what went wrong.
  ended.catch(() => {});
  input.on('error', () => {});
  return {
    write: async ({ buffer, byteOffset, byteLength }) => {
      if (byteLength === 0) return;
      if (!input.write(new Uint8Array(buffer, byteOffset, byteLength)) && !input.destroyed) {
        await roomIn(input);
      }
      if (input.destroyed) await ended;
    },
    end: () => {
      input.end();
      return ended;
    },
    giveUp: () => {
      input.destroy();
      return ended.catch(() => {});
    },
  };
}

function roomIn(stream: PassThrough): Promise<void> {
  return new Promise((resolve) => {
    const settle = () => {
      stream.off('drain', settle).off('close', settle);
      resolve();
    };
    stream.on('drain', settle).on('close', settle);
  });
}
