// The tint track over the finished picture: one mixer of colours, whose numbers are changed from frame to frame.

import { type FrameSpan, frameFrom } from '#shared/project/frameSpan';
import { tintEventEnd } from '#shared/tint/cleanTintTrack';
import { isIdentityTint, isSameTint, type TintMatrix, tintMatrix } from '#shared/tint/tintMath';
import { tintLookAt } from '#shared/tint/tintTimeline';
import type { TintTrack } from '#shared/types/tint';
import { num } from '../ffmpeg/ffmpegFormat';
import { ColorSteps } from './colorSteps';
import { ffmpegSec, type PictureSlice } from './pictureSlice';

const MIXER = 'colorchannelmixer@tint';
/** The mixer takes no factor above 2, and a tint has up to 8.2. */
const SHARE = 1 / 8;
/** The mixer adds nothing fixed to a colour: that part is taken of the alpha, which has to be full. */
const INPUTS = ['r', 'g', 'b', 'a'];

export interface TintStep {
  /** The frame of the edit from which on the tint holds. */
  readonly frame: number;
  readonly matrix: TintMatrix;
}

/** For a picture that is nowhere see-through. No filters while nothing is tinted. */
export function tintFilters(slice: PictureSlice): ColorSteps<'rgb'> {
  const { tint, fps } = slice;
  const steps = tint ? tintSteps(tint, fps, slice) : [];
  const [first, ...later] = steps;
  if (!first || steps.every(({ matrix }) => isIdentityTint(matrix))) return new ColorSteps();
  const commands = later.map(({ frame, matrix }, at) => {
    const before = valuesOf((steps[at] as TintStep).matrix);
    const changed = [...valuesOf(matrix)].filter(([name, value]) => before.get(name) !== value);
    // Between two frames, so that rounded times don't matter.
    const time = num(ffmpegSec((frame - 0.5) / fps, slice.startSec));
    return `${time} ${changed.map(([name, value]) => `${MIXER} ${name} ${value}`).join(',')}`;
  });
  const values = [...valuesOf(first.matrix)].map(([name, value]) => `${name}=${value}`);
  const enlarged = `'clip(val*${num(1 / SHARE)},0,65535)'`;
  return new ColorSteps(
    'format=gbrap16le',
    ...(commands.length > 0 ? [`sendcmd=c='${commands.join(';')}'`] : []),
    `${MIXER}=${values.join(':')}`,
    `lutrgb=r=${enlarged}:g=${enlarged}:b=${enlarged}`,
  );
}

/** The first frame, and every one that is tinted otherwise than the one before it. */
export function tintSteps(track: TintTrack, fps: number, { first, end }: FrameSpan): TintStep[] {
  const matrixAt = (frame: number) => tintMatrix(tintLookAt(track, frame / fps));
  const steps: TintStep[] = [{ frame: first, matrix: matrixAt(first) }];
  for (const event of track.events) {
    const last = Math.min(end - 1, frameFrom(tintEventEnd(event), fps));
    for (let frame = Math.max(first + 1, frameFrom(event.atSec, fps)); frame <= last; frame++) {
      const matrix = matrixAt(frame);
      if (!isSameTint(matrix, (steps.at(-1) as TintStep).matrix)) steps.push({ frame, matrix });
    }
  }
  return steps;
}

function valuesOf(matrix: TintMatrix): Map<string, string> {
  return new Map(
    matrix.flatMap((row, to) =>
      row.map((factor, from): [string, string] => [`${'rgb'[to]}${INPUTS[from]}`, num(factor * SHARE)]),
    ),
  );
}
