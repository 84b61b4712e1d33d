import { getFfmpegPath } from '../ffmpeg/programs';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { runProgram } from '../process/runProgram';
import { clockOf, movieInput } from './movieInput';

/**
 * Decodes a file's first sound stream into one channel of 16-bit samples, low byte first. The first sample stands
 * for the file's start.
 */
export async function decodeSound(
  path: string,
  sampleRate: number,
  take: (piece: Uint8Array) => void | Promise<void>,
): Promise<void> {
  const fail = (why: string) => new Error(`ffmpeg could not read audio from ${path}: ${why.trim()}`);
  const answer = await runFfprobe(path).catch((error: Error) => {
    throw fail(error.message);
  });
  const { exitCode, errorText } = await runProgram(
    getFfmpegPath(),
    [
      ...['-v', 'error', ...movieInput(path, 0, clockOf(answer))],
      ...['-map', '0:a:0', '-vn', '-ac', '1', '-af', soundOnTime(sampleRate), '-f', 's16le'],
      // In large pieces: handing over every few hundred bytes would take longer than the decoding.
      ...['-flush_packets', '0', 'pipe:1'],
    ],
    { urgency: 'later', onOutput: take },
  );
  if (exitCode !== 0) throw fail(errorText);
}
