// The lists from which FFmpeg reads burned captions: one picture after another.

import { writeFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { frameFrom } from '#shared/project/frameSpan';
import type { TimeRange } from '#shared/project/time';
import type { BurnedCaptions } from '#shared/types/exportJob';
import { TIME_EPS } from '#shared/types/project';
import { num } from '../ffmpeg/ffmpegFormat';
import { listsTakeOptions } from '../ffmpeg/programs';
import { drawnFrameName } from './frameFolders';
import { type PictureSlice, sliceSec } from './pictureSlice';

/** The step in which times are written, and so the shortest stretch. */
const MIN_SEC = 0.001;

export interface TimedPicture extends TimeRange {
  /** A bare name: the pictures lie beside the list. */
  readonly file: string;
}

/** The blank picture stands wherever no caption does. */
export function buildCaptionConcat(
  frames: readonly TimedPicture[],
  blankFile: string,
  totalSec: number,
): string {
  const lines = ['ffconcat version 1.0'];
  let atSec = 0;
  const show = (file: string, untilSec: number) => {
    // Not the lengths are rounded: over thousands of captions they would add up to another time.
    const durMs = Math.round(1000 * untilSec) - Math.round(1000 * atSec);
    if (durMs < 1) return;
    lines.push(`file '${file}'`, `duration ${durMs / 1000}`);
    atSec = untilSec;
  };
  for (const { file, startSec, endSec } of frames.toSorted((a, b) => a.startSec - b.startSec)) {
    const fromSec = Math.max(atSec, Math.min(startSec, totalSec));
    const untilSec = Math.min(endSec, totalSec);
    if (untilSec - fromSec < MIN_SEC) continue;
    show(blankFile, fromSec);
    show(file, untilSec);
  }
  show(blankFile, totalSec);
  return [...lines, `file '${blankFile}'`, ''].join('\n');
}

/**
 * Writes the list for a slice beside the pictures, and answers its path as seen from `folder`, where FFmpeg works: in the
 * names of folders above FFmpeg may find numbers.
 */
export async function writeCaptionsList(
  captions: BurnedCaptions | undefined,
  slice: PictureSlice,
  folder: string,
): Promise<string | null> {
  if (!captions) return null;
  const { startSec, fps } = slice;
  // Each caption comes and goes with the very frame at which it does so in the preview.
  const inSlice = (sec: number) => frameFrom(sec - TIME_EPS, fps) / fps - startSec;
  const frames = captions.times.map((time, at) => ({
    file: drawnFrameName(0, at + 1),
    startSec: inSlice(time.startSec),
    endSec: inSlice(time.endSec),
  }));
  const list = buildCaptionConcat(frames, drawnFrameName(0, 0), sliceSec(slice));
  const path = join(captions.dir, `${slice.first}.ffconcat`);
  await writeFile(path, (await listsTakeOptions()) ? atFrameRate(list, fps) : list);
  return relative(folder, path);
}

/** FFmpeg takes a picture file for a film of 25 frames a second: the next picture could only begin on one of those. */
function atFrameRate(list: string, fps: number): string {
  return list.replace(/^file .*$/gm, `$&\noption framerate ${num(fps)}`);
}
