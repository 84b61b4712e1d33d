import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { voiceMix } from '#shared/denoise/denoiseAmount';
import { fileNameOf } from '#shared/paths';
import type { Denoise } from '#shared/types/denoise';
import type { FileClock } from '#shared/types/media';
import { num } from '../ffmpeg/ffmpegFormat';
import { hasWritten } from '../ffmpeg/hasWritten';
import { runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { resourcesFolder } from '../folders';
import { movieInput } from '../media/movieInput';
import { lastLine } from '../process/lastLines';

/** A model is named inside a filter, where most other characters mean something. */
const MODEL_NAME = /^[A-Za-z0-9._-]+\.rnnn$/;

/** The model gives its sound this much late. */
export const MODEL_DELAY_SEC = 0.01;

/** The user's own models come before the program's. */
export function noiseModelFolders(dataFolder: string): [own: string, ...others: string[]] {
  return [join(dataFolder, 'noise-models'), join(resourcesFolder, 'noise-models')];
}

/** The first model in the first folder that has one. */
export async function findNoiseModel(folders: readonly string[]): Promise<string | null> {
  for (const folder of folders) {
    const names = await readdir(folder).catch(() => []);
    const [first] = names.filter((name) => MODEL_NAME.test(name)).sort();
    if (first) return join(folder, first);
  }
  return null;
}

/** Takes clicks out, and with a model whatever is no speech. Sample 0 falls on the file's start. */
function cleanGraph({ declick, amount }: Denoise, modelName: string | null): string {
  const filters = [
    soundOnTime(),
    // What the model still holds back at the end.
    'apad=pad_dur=1',
    ...(declick ? ['adeclick'] : []),
    ...(modelName ? [`arnndn=m=${modelName}:mix=${num(voiceMix(amount))}`] : []),
  ];
  return `[0:a:0]${filters.join(',')}[out]`;
}

function cleanArgs(
  path: string,
  clock: FileClock,
  graph: string,
  delaySec: number,
  outPath: string,
): string[] {
  return [
    ...['-y', '-hide_banner', '-v', 'error', '-nostats', '-progress', 'pipe:1'],
    ...movieInput(path, 0, clock),
    ...['-filter_complex', graph, '-map', '[out]', '-c:a', 'flac', '-sample_fmt', 's32'],
    ...(delaySec > 0 ? ['-ss', String(delaySec)] : []),
    outPath,
  ];
}

export interface VoiceJob {
  readonly path: string;
  readonly clock: FileClock;
  readonly denoise: Denoise;
  /** Not needed while only clicks are taken out. */
  readonly modelPath: string | null;
  readonly outPath: string;
  /** 0 when it isn't known. */
  readonly durationSec: number;
}

export async function cleanVoice(
  { path, clock, denoise, modelPath, outPath, durationSec }: VoiceJob,
  signal: AbortSignal,
  tell: (fraction: number) => void,
): Promise<void> {
  const graph = cleanGraph(denoise, modelPath && fileNameOf(modelPath));
  const args = cleanArgs(path, clock, graph, modelPath ? MODEL_DELAY_SEC : 0, outPath);
  const end = await runFfmpegPass(args, {
    signal,
    ...(modelPath && { folder: dirname(modelPath) }),
    onOutSec: (outSec) => {
      if (durationSec > 0) tell(Math.min(0.99, outSec / durationSec));
    },
  });
  if (hasWritten(end)) return;
  throw new Error(
    `ffmpeg could not clean ${fileNameOf(path)}: ${lastLine(end.errorText) || 'ffmpeg failed'}`,
  );
}
