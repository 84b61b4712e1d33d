// What FFmpeg is told for the files of an export.

import { AUDIO_FORMATS, type AudioFormat, type ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { buildAudioGraph } from './audioGraph';
import { num } from './ffmpegFormat';
import { DRAWN_COLORS, pushPictureInputs } from './pictureInputs';
import { pushSoundInputs } from './soundInputs';
import { buildVideoGraph } from './videoGraph';

/** One run of FFmpeg with a filter graph, which is handed over in a file. */
export interface FfmpegJob {
  /** The arguments before the one that names the graph's file. */
  readonly inputArgs: readonly string[];
  /** The graph's lines. */
  readonly graph: readonly string[];
  readonly outputArgs: readonly string[];
}

/**
 * FFmpeg gives every decoder and every filter as many threads as there are cores. From so many pictures on, that
 * costs more time than it saves, and a third more memory.
 */
const CROWD = 4;
const FEW_THREADS = '2';

const AUDIO_CODEC: Readonly<Record<AudioFormat, readonly string[]>> = {
  mp3: ['-c:a', 'libmp3lame', '-b:a', '192k'],
  wav: ['-c:a', 'pcm_s16le'],
  m4a: ['-c:a', 'aac', '-b:a', '192k', '-movflags', '+faststart'],
};

export function buildFfmpegJob(
  plan: ExportPlan,
  settings: ExportSettings,
  outPath: string,
  loudnorm: string | null,
): FfmpegJob {
  const { args, picture, sound, captions } = planInputs(plan, settings.captionsList);
  return {
    inputArgs: [...startArgs('error'), ...args],
    graph: [...buildVideoGraph(plan, picture, captions), ...buildAudioGraph(plan, sound, loudnorm)],
    outputArgs: [
      ...['-map', '[vout]', '-map', '[aout]', ...pictureCodec(plan, settings), '-c:a', 'aac', '-b:a', '192k'],
      ...['-movflags', '+faststart', '-t', num(plan.durationSec), outPath],
    ],
  };
}

/** The pictures of a video alone, with the very settings of the whole one. */
export function buildPictureJob(plan: ExportPlan, settings: ExportSettings, outPath: string): FfmpegJob {
  const { args, picture, captions } = planInputs({ ...plan, sounds: [] }, settings.captionsList);
  return {
    inputArgs: [...startArgs('error'), ...args],
    graph: buildVideoGraph(plan, picture, captions),
    outputArgs: ['-map', '[vout]', ...pictureCodec(plan, settings), '-t', num(plan.durationSec), outPath],
  };
}

export function buildAudioOnlyJob(plan: ExportPlan, outPath: string, loudnorm: string | null): FfmpegJob {
  const { args, sound } = planInputs({ ...plan, pictures: [] });
  const codec = AUDIO_CODEC[audioFormatOf(outPath)];
  return {
    inputArgs: [...startArgs('error'), ...args],
    graph: buildAudioGraph(plan, sound, loudnorm),
    outputArgs: ['-map', '[aout]', ...codec, '-t', num(plan.durationSec), outPath],
  };
}

/** Writes nothing: the loudness filter reports on the error output, at the level "info". */
export function buildLoudnessJob(plan: ExportPlan, measureFilter: string): FfmpegJob {
  const { args, sound } = planInputs({ ...plan, pictures: [] });
  return {
    inputArgs: [...startArgs('info'), ...args],
    graph: buildAudioGraph(plan, sound, measureFilter),
    outputArgs: ['-map', '[aout]', '-t', num(plan.durationSec), '-f', 'null', '-'],
  };
}

/** PNG frames for `pattern`, numbered from `firstNumber`. */
export function buildFramesJob(
  plan: ExportPlan,
  settings: ExportSettings,
  pattern: string,
  firstNumber: number,
): FfmpegJob {
  const { args, picture, captions } = planInputs({ ...plan, sounds: [] }, settings.captionsList);
  return {
    inputArgs: [...startArgs('error'), ...args],
    graph: buildVideoGraph(plan, picture, captions, true),
    outputArgs: [
      ...['-map', '[vout]', '-an', '-c:v', 'png', '-pix_fmt', 'rgba', '-r', num(plan.fps)],
      ...['-start_number', `${firstNumber}`, '-f', 'image2', '-t', num(plan.durationSec), pattern],
    ],
  };
}

/** Puts pieces of picture, named in a list, and a sound into one file as they are. */
export function joinArgs(listPath: string, soundPath: string, outPath: string): string[] {
  return [
    ...[...startArgs('error'), '-f', 'concat', '-safe', '0', '-i', listPath, '-i', soundPath],
    ...['-map', '0:v', '-map', '1:a', '-c', 'copy', '-movflags', '+faststart', outPath],
  ];
}

export function audioFormatOf(path: string): AudioFormat {
  const ending = path.split('.').at(-1)?.toLowerCase();
  return AUDIO_FORMATS.find((format) => format === ending) ?? 'mp3';
}

function startArgs(logLevel: 'error' | 'info'): string[] {
  return ['-y', '-hide_banner', '-v', logLevel, '-nostats', '-progress', 'pipe:1'];
}

/** The pictures come first, then the sounds, then the captions to burn in. */
function planInputs(plan: ExportPlan, captionsList?: string) {
  const { pictures, sounds } = plan;
  const isCrowded = pictures.length >= CROWD;
  const args = isCrowded ? ['-filter_complex_threads', FEW_THREADS] : [];
  const pictureInputs: number[] = [];
  let next = 0;
  for (const layer of pictures) {
    if (isCrowded) args.push('-threads', FEW_THREADS);
    const pushed = pushPictureInputs({ ...plan, pictures: [layer] }, args, next);
    pictureInputs.push(...pushed.inputs);
    next = pushed.next;
  }
  pushSoundInputs(plan, args);
  if (captionsList) args.push(...DRAWN_COLORS, '-f', 'concat', '-safe', '0', '-i', captionsList);
  return {
    args,
    picture: (layer: number) => pictureInputs[layer] as number,
    sound: (sound: number) => next + sound,
    captions: captionsList ? next + sounds.length : null,
  };
}

function pictureCodec({ fps }: ExportPlan, { crf }: ExportSettings): string[] {
  return [
    ...['-c:v', 'libx264', '-preset', 'medium', '-crf', `${Math.round(crf)}`, '-pix_fmt', 'yuv420p'],
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-r', num(fps)],
  ];
}
