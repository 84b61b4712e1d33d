import { getFfmpegPath } from '../ffmpeg/programs';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { runProgram } from '../process/runProgram';
import { secondsIn, soundStream } from './streams';

const SILENCE = new Uint8Array(64 * 1024);

/**
 * Decodes a file's first sound stream into one channel of 16-bit samples, low byte first. The first sample stands
 * for the file's start: sound that begins later comes after silence.
 */
export async function decodeSound(
  path: string,
  sampleRate: number,
  take: (piece: Uint8Array) => void | Promise<void>,
): Promise<void> {
  const fail = (why: string) => new Error(`ffmpeg could not read audio from ${path}: ${why.trim()}`);
  const startSec = await soundStartSec(path).catch((error: Error) => {
    throw fail(error.message);
  });
  let silentBytes = 2 * Math.round(startSec * sampleRate);
  const { exitCode, errorText } = await runProgram(
    getFfmpegPath(),
    [
      ...['-v', 'error', '-i', path],
      ...['-map', '0:a:0', '-vn', '-ac', '1', '-ar', String(sampleRate), '-f', 's16le'],
      // In large pieces: handing over every few hundred bytes would take longer than the decoding.
      ...['-flush_packets', '0', 'pipe:1'],
    ],
    {
      urgency: 'later',
      onOutput: async (piece) => {
        for (; silentBytes > 0; silentBytes -= SILENCE.length) await take(SILENCE.subarray(0, silentBytes));
        await take(piece);
      },
    },
  );
  if (exitCode !== 0) throw fail(errorText);
}

/** How long after the file's start its sound begins: FFmpeg leaves that gap out. */
async function soundStartSec(path: string): Promise<number> {
  const { format, streams = [] } = await runFfprobe(path);
  return Math.max(0, secondsIn(soundStream(streams)?.start_time) - secondsIn(format?.start_time));
}
