import { getFfmpegPath } from '../ffmpeg/programs';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { soundStream } from '../ffmpeg/streams';
import { runProgram } from '../process/runProgram';
import { findReadable } from '../standIns/readable';
import { clockOf, movieInput } from './movieInput';

/**
 * Decodes a file's first sound stream into one channel of 16-bit samples, low byte first. The first sample stands
 * for the file's start. `alonePath` is a copy of a film's sound, which is read in its place.
 */
export async function decodeSound(
  path: string,
  sampleRate: number,
  take: (piece: Uint8Array) => void | Promise<void>,
  alonePath?: string,
): Promise<void> {
  const fail = (why: string) => new Error(`ffmpeg could not read audio from ${path}: ${why.trim()}`);
  const input = await monoSoundArgs(alonePath ?? path, sampleRate).catch((error: Error) => {
    throw fail(error.message);
  });
  // In large pieces: handing over every few hundred bytes would take longer than the decoding.
  const output = ['-f', 's16le', '-flush_packets', '0', 'pipe:1'];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), ['-v', 'error', ...input, ...output], {
    urgency: 'later',
    onOutput: take,
  });
  if (exitCode !== 0) throw fail(errorText);
}

/** FFmpeg's arguments for the first sound stream as one channel that begins at the file's start. */
export async function monoSoundArgs(path: string, sampleRate: number): Promise<string[]> {
  const answer = await findReadable(path);
  const clock = await clockOf(answer, soundStream(answer.streams ?? []));
  return [
    ...[...movieInput(answer.readPath, 0, clock), '-map', '0:a:0', '-vn', '-ac', '1'],
    ...['-af', soundOnTime(sampleRate)],
  ];
}
