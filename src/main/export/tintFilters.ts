// The tint track over the finished picture: one mixer of colours, whose numbers are changed from frame to frame.

import { frameFrom } from '#shared/project/frameSpan';
import { tintEventEnd } from '#shared/tint/cleanTintTrack';
import { isIdentityTint, isSameTint, type TintMatrix, tintMatrix } from '#shared/tint/tintMath';
import { tintLookAt } from '#shared/tint/tintTimeline';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { TintTrack } from '#shared/types/tint';
import { num } from '../ffmpeg/ffmpegFormat';

const MIXER = 'colorchannelmixer@tint';
/** The mixer takes no factor above 2, and a tint has up to 8.2. */
const SHARE = 1 / 8;
/** What is added to a colour is taken of its alpha, which has to be full. */
const INPUTS = ['r', 'g', 'b', 'a'];

export interface TintStep {
  /** Of the edit. */
  readonly frame: number;
  readonly matrix: TintMatrix;
}

/** For a picture in RGB that is nowhere see-through; it stays so. None while nothing is tinted. */
export function tintFilters({ tint, fps, durationSec }: ExportPlan): string[] {
  const steps = tint ? tintSteps(tint, fps, durationSec) : [];
  const [first, ...later] = steps;
  if (!first || steps.every(({ matrix }) => isIdentityTint(matrix))) return [];
  const commands = later.map(({ frame, matrix }, at) => {
    const before = valuesOf((steps[at] as TintStep).matrix);
    const changed = [...valuesOf(matrix)].filter(([name, value]) => before.get(name) !== value);
    // Between two frames, so that rounded times don't matter.
    const time = num((frame - 0.5) / fps);
    return `${time} ${changed.map(([name, value]) => `${MIXER} ${name} ${value}`).join(',')}`;
  });
  const values = [...valuesOf(first.matrix)].map(([name, value]) => `${name}=${value}`);
  const enlarged = `'clip(val*${num(1 / SHARE)},0,65535)'`;
  return [
    'format=gbrap16le',
    ...(commands.length > 0 ? [`sendcmd=c='${commands.join(';')}'`] : []),
    `${MIXER}=${values.join(':')}`,
    `lutrgb=r=${enlarged}:g=${enlarged}:b=${enlarged}`,
  ];
}

/** The first frame, and every one that is tinted otherwise than the one before it. */
export function tintSteps(track: TintTrack, fps: number, durationSec: number): TintStep[] {
  const end = frameFrom(durationSec, fps);
  const matrixAt = (frame: number) => tintMatrix(tintLookAt(track, frame / fps));
  const steps: TintStep[] = [{ frame: 0, matrix: matrixAt(0) }];
  for (const event of track.events) {
    const last = Math.min(end - 1, frameFrom(tintEventEnd(event), fps));
    for (let frame = Math.max(1, frameFrom(event.atSec, fps)); frame <= last; frame++) {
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
