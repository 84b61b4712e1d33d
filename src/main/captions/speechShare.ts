// How much of a sound is speech. The model that takes noise out of voices leaves speech as it is, and little else. Of
// music it may leave some tones, but those don't pause as talk does from word to word.

import { dirname } from 'node:path';
import { fileNameOf } from '#shared/paths';
import type { TimeRange } from '#shared/project/time';
import { percentile, toDb } from '#shared/sound/peakMath';
import { getFfmpegPath } from '../ffmpeg/programs';
import { findReadable } from '../ffmpeg/runFfprobe';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { clockOf, movieInput } from '../media/movieInput';
import { soundStream } from '../media/streams';
import { runProgram } from '../process/runProgram';

/** The only rate that the model knows. */
const RATE = 48_000;
const FRAME_SEC = 0.05;
/** A moment this far below the loud ones is a pause, and talk has this share of them at least. */
const PAUSE_DB = 15;
const PAUSES_IN_TALK = 0.05;

/** Listens to these stretches of a file; answers the share of their sound that is speech, 0 to 1. */
export async function speechShare(
  path: string,
  ranges: readonly TimeRange[],
  modelPath: string,
): Promise<number> {
  const answer = await findReadable(path);
  const clock = await clockOf(answer, soundStream(answer.streams ?? []));
  const inputs = ranges.flatMap(({ startSec, endSec }) => [
    ...['-t', (endSec - startSec).toFixed(3)],
    ...movieInput(answer.readPath, startSec, clock),
  ]);
  const heard = ranges.map(
    (_, at) => `[${at}:a:0]${soundOnTime(RATE)},aformat=channel_layouts=mono[in${at}]`,
  );
  const all = `${ranges.map((_, at) => `[in${at}]`).join('')}concat=n=${ranges.length}:v=0:a=1`;
  const cleaned = `[cleaned]arnndn=m=${fileNameOf(modelPath)}[speech]`;
  const graph = [...heard, `${all},asplit[plain][cleaned]`, cleaned, '[plain][speech]join=inputs=2[out]'];
  const pieces: Buffer[] = [];
  const { exitCode, errorText } = await runProgram(
    getFfmpegPath(),
    ['-v', 'error', ...inputs, '-filter_complex', graph.join(';'), '-map', '[out]', '-f', 'f32le', 'pipe:1'],
    { folder: dirname(modelPath), onOutput: (piece) => void pieces.push(piece) },
  );
  if (exitCode !== 0) throw new Error(`ffmpeg could not listen to ${path}: ${errorText.trim()}`);
  return shareOf(new Float32Array(new Uint8Array(Buffer.concat(pieces)).buffer));
}

/** Of samples that lie beside what the model has left of them. */
function shareOf(samples: Float32Array): number {
  const length = 2 * RATE * FRAME_SEC;
  const powers = { plain: 0, speech: 0 };
  const levels: number[] = [];
  for (let from = 0; from + length <= samples.length; from += length) {
    let speech = 0;
    for (let at = from; at < from + length; at += 2) {
      powers.plain += (samples[at] as number) ** 2;
      speech += (samples[at + 1] as number) ** 2;
    }
    powers.speech += speech;
    levels.push(toDb(Math.sqrt((2 * speech) / length)));
  }
  const loudDb =
    percentile(
      levels.toSorted((a, b) => a - b),
      0.9,
    ) ?? 0;
  const pauses = levels.filter((level) => level < loudDb - PAUSE_DB).length;
  if (powers.plain === 0 || pauses < PAUSES_IN_TALK * levels.length) return 0;
  return Math.min(1, powers.speech / powers.plain);
}
