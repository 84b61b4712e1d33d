// What FFmpeg is told for the files of an export.

import type { SoundPlan } from '#shared/types/exportPlan';
import { ffColor, num } from '../ffmpeg/ffmpegFormat';
import { HD_OPTIONS, HD_PICTURES } from '../ffmpeg/hdVideo';
import { buildAudioGraph, finishFilters } from './audioGraph';
import { usesTables } from './looks';
import { layerInput } from './pictureInputs';
import { type PictureSlice, sliceSec } from './pictureSlice';
import { AUDIO_FORMATS, audioFormatOf } from './soundFormats';
import { AUDIO_RATE, pushSoundInputs } from './soundInputs';
import { tintFilters } from './tintFilters';
import { buildVideoGraph } from './videoGraph';

/** One run of FFmpeg. */
export interface FfmpegJob {
  /** The arguments before the one that names the graph's file. */
  readonly inputArgs: readonly string[];
  /** The lines of its filter graph, which is handed over in a file. */
  readonly graph?: readonly string[];
  readonly outputArgs: readonly string[];
}

/**
 * FFmpeg gives every decoder and every filter as many threads as there are cores. From so many pictures on, that
 * costs more time than it saves, and twice the memory.
 */
const CROWD = 4;

/** Where a film changes its size, FFmpeg makes all pictures up to there once more. It would write the last repeat. */
const NO_SECOND_TIME = ['-frame_drop_threshold', '-0.5'];
const START_ARGS = ['-y', '-hide_banner', '-v', 'error', '-nostats', ...NO_SECOND_TIME];
const PROGRESS_ARGS = ['-progress', 'pipe:1'];

/** FFmpeg reads the joined slices by what the first slice says of itself, so all of them say the same. */
const IS_HD_VIDEO = `setsar=1,${HD_PICTURES}`;
const RAW_SOUND = ['-f', 'f32le', '-ar', `${AUDIO_RATE}`, '-ac', '2'];
const MIX_INPUT = [...RAW_SOUND, '-i', 'pipe:0'];

/** The first pictures are stored before the second in which they show, and none may lie before 0. */
const LEAD_SEC = 1;

/** A slice of the video, as `buildFfmpegJob` reads them one after another. */
export function buildSliceJob(
  slice: PictureSlice,
  captionsList: string | null,
  crf: number,
  threads: number,
): FfmpegJob {
  return {
    inputArgs: [...START_ARGS, '-progress', 'pipe:3', ...pictureInputs(slice, captionsList)],
    graph: [
      ...buildVideoGraph(slice, { captionsInput: captionsInput(slice, captionsList) }),
      `[vout]${IS_HD_VIDEO}[video]`,
    ],
    outputArgs: [
      ...['-map', '[video]', '-r', num(slice.fps), '-frames:v', `${slice.end - slice.first}`],
      ...['-c:v', 'libx264', '-preset', 'medium', '-crf', `${Math.round(crf)}`],
      ...['-x264-params', 'stitchable=1', '-threads', `${threads}`, '-pix_fmt', 'yuv420p', ...HD_OPTIONS],
      ...['-output_ts_offset', num(slice.startSec + LEAD_SEC), '-f', 'nut', 'pipe:1'],
    ],
  };
}

/** The sounds of a plan, mixed and raw, as the jobs below read them. */
export function buildSoundJob(plan: SoundPlan): FfmpegJob {
  const args: string[] = [];
  pushSoundInputs(plan, args);
  return {
    inputArgs: [...START_ARGS, ...args],
    graph: buildAudioGraph(plan),
    outputArgs: ['-map', '[aout]', ...RAW_SOUND, 'pipe:1'],
  };
}

/** Writes the video. Reads its slices, joined, and the mix. */
export function buildFfmpegJob(plan: SoundPlan, loudnorm: string | null, outPath: string): FfmpegJob {
  return {
    inputArgs: [
      // FFmpeg finds out by itself where a stream begins, but not from one or two pictures.
      ...[...START_ARGS, '-copyts', '-itsoffset', `${-LEAD_SEC}`, '-f', 'nut', '-i', 'pipe:0'],
      ...[...RAW_SOUND, '-i', 'pipe:3'],
    ],
    outputArgs: [
      ...['-map', '0:v', '-map', '1:a', '-c:v', 'copy'],
      ...['-af', finishFilters(loudnorm), ...AUDIO_FORMATS.m4a.codec],
      ...['-t', num(plan.durationSec), outPath],
    ],
  };
}

/** Reads the mix. */
export function buildAudioOnlyJob(plan: SoundPlan, outPath: string, loudnorm: string | null): FfmpegJob {
  return {
    inputArgs: [...START_ARGS, ...PROGRESS_ARGS, ...MIX_INPUT],
    outputArgs: [
      ...['-af', finishFilters(loudnorm), ...AUDIO_FORMATS[audioFormatOf(outPath)].codec],
      ...['-t', num(plan.durationSec), outPath],
    ],
  };
}

/** Reads the mix and writes nothing: the loudness filter reports on the error output, at the level "info". */
export function buildLoudnessJob(measureFilter: string): FfmpegJob {
  return {
    inputArgs: [...START_ARGS, '-v', 'info', ...PROGRESS_ARGS, ...MIX_INPUT],
    outputArgs: ['-af', finishFilters(measureFilter), '-f', 'null', '-'],
  };
}

/** PNG frames for `pattern`, numbered from 1 on in the whole edit. */
export function buildFramesJob(
  slice: PictureSlice,
  captionsList: string | null,
  pattern: string,
  threads: number,
): FfmpegJob {
  return {
    inputArgs: [...START_ARGS, ...PROGRESS_ARGS, ...pictureInputs(slice, captionsList)],
    graph: buildVideoGraph(slice, {
      captionsInput: captionsInput(slice, captionsList),
      withAlpha: true,
    }),
    outputArgs: [
      ...['-map', '[vout]', '-an', '-c:v', 'png', '-threads', `${threads}`, '-pix_fmt', 'rgba'],
      ...['-r', num(slice.fps), '-t', num(sliceSec(slice))],
      ...['-f', 'image2', '-start_number', `${slice.first + 1}`, pattern],
    ],
  };
}

/** The first frame of a slice, over the canvas's colour, as a PNG picture that is quick to make. */
export function buildOneFrameJob(slice: PictureSlice): FfmpegJob {
  const { width, height, fps, backgroundColor } = slice;
  const canvas = `color=c=${ffColor(backgroundColor)}:s=${width}x${height}:r=${num(fps)}`;
  // Sharing out so little work takes longer than doing it.
  const threads = isGraded(slice) ? [] : ['-filter_complex_threads', '1'];
  return {
    inputArgs: [...START_ARGS, ...threads, ...pictureInputs(slice, null)],
    graph: [
      ...buildVideoGraph({ ...slice, tint: null }, { withAlpha: true }),
      `${canvas},format=gbrp[canvas]`,
      `[canvas][vout]${['overlay=format=gbrp', ...tintFilters(slice).filters].join(',')}[frame]`,
    ],
    outputArgs: [
      ...['-map', '[frame]', '-frames:v', '1', '-c:v', 'png', '-threads', '1', '-pix_fmt', 'rgb24'],
      ...['-compression_level', '1', '-pred', 'up', '-f', 'image2pipe', 'pipe:1'],
    ],
  };
}

/** Grading and keying are work for all cores. */
function isGraded({ pictures }: PictureSlice): boolean {
  return pictures.some(usesTables);
}

/** The layers come first, then the captions to burn in. */
function pictureInputs(slice: PictureSlice, captionsList: string | null): string[] {
  const isCrowded = slice.pictures.length >= CROWD;
  return [
    ...(isCrowded && !isGraded(slice) ? ['-filter_complex_threads', '1'] : []),
    ...slice.pictures.flatMap((layer) => [
      ...(isCrowded ? ['-threads', '1'] : []),
      ...layerInput(layer, slice),
    ]),
    ...(captionsList ? ['-f', 'concat', '-safe', '0', '-i', captionsList] : []),
  ];
}

function captionsInput({ pictures }: PictureSlice, captionsList: string | null): number | null {
  return captionsList ? pictures.length : null;
}
