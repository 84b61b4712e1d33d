// How far a layer lets through what lies below it.

import { clampOpacity, opacityOnLine, opacityPoints } from '#shared/lines/placementLines';
import { frameSpan } from '#shared/project/frameSpan';
import type { PictureLayer } from '#shared/types/exportPlan';
import { num } from '../ffmpeg/ffmpegFormat';

/** None for an opaque layer. `id` tells the filters of several layers apart, which their commands name. */
export function opacityFilters(layer: PictureLayer, id: number, fps: number): string[] {
  // Events leave moving titles alone.
  const line = layer.motion ? null : opacityPoints(layer);
  if (!line) {
    const opacity = clampOpacity(layer.transform.opacity);
    return opacity < 1 ? [thinned('lutyuv', opacity)] : [];
  }
  const filter = `lutyuv@opacity${id}`;
  const { first, end } = frameSpan(layer, fps);
  const shownFirst = Math.max(0, first);
  const at = (frame: number) => opacityOnLine(line, frame / fps - layer.clipStartSec);
  const commands: string[] = [];
  for (let frame = shownFirst + 1; frame < end; frame += 1) {
    if (at(frame) === at(frame - 1)) continue;
    // Between two frames, so that rounded times don't matter.
    commands.push(`${num((frame - first - 0.5) / fps)} ${filter} a ${share(at(frame))}`);
  }
  const own = thinned(filter, at(shownFirst));
  return commands.length > 0 ? [`sendcmd=c='${commands.join(';')}'`, own] : [own];
}

function thinned(filter: string, opacity: number): string {
  return `${filter}=y=val:u=val:v=val:a=${share(opacity)}`;
}

function share(opacity: number): string {
  return `val*${num(opacity)}`;
}
